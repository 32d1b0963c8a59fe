using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using SkiaSharp;

namespace Vessel;

/// <summary>A colour with its opacity (A); each component ranges from 0 to 1.</summary>
public readonly record struct Color(float R, float G, float B, float A = 1)
{
    public static readonly Color White = new(1, 1, 1);
    public static readonly Color Black = new(0, 0, 0);
    public static readonly Color Clear = new(1, 1, 1, 0);

    public Color WithAlpha(float alpha) => this with { A = alpha };

    public static Color Lerp(Color from, Color to, float t) =>
        new(from.R + (to.R - from.R) * t, from.G + (to.G - from.G) * t, from.B + (to.B - from.B) * t, from.A + (to.A - from.A) * t);

    /// <summary>Whether the difference between two colours is too small to be seen.</summary>
    public static bool Near(Color a, Color b) =>
        Math.Abs(a.R - b.R) + Math.Abs(a.G - b.G) + Math.Abs(a.B - b.B) + Math.Abs(a.A - b.A) < .02f;

    public static Color operator *(Color a, Color b) => new(a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A);

    public static implicit operator SKColor(Color c) => new(Part(c.R), Part(c.G), Part(c.B), Part(c.A));

    public static implicit operator Color(SKColor c) => new(c.Red / 255f, c.Green / 255f, c.Blue / 255f, c.Alpha / 255f);

    /// <summary>Reads a colour: "#" with 3, 4, 6 or 8 hexadecimal digits (opacity last), or an HTML colour name. Returns false for other texts.</summary>
    public static bool TryParse([NotNullWhen(true)] string? text, out Color color)
    {
        color = White;
        if (string.IsNullOrEmpty(text)) return false;
        if (text[0] != '#') return ColorNames.TryFind(text, out color);

        var digits = text.AsSpan(1);
        if (!uint.TryParse(digits, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var value)) return false;
        switch (digits.Length)
        {
            case 3: color = new(Nibble(8), Nibble(4), Nibble(0)); return true;
            case 4: color = new(Nibble(12), Nibble(8), Nibble(4), Nibble(0)); return true;
            case 6: color = new(Byte(16), Byte(8), Byte(0)); return true;
            case 8: color = new(Byte(24), Byte(16), Byte(8), Byte(0)); return true;
            default: return false;
        }

        float Nibble(int shift) => ((value >> shift) & 15) / 15f;
        float Byte(int shift) => ((value >> shift) & 255) / 255f;
    }

    /// <summary>Reads a colour that is written in code, like <see cref="TryParse"/>, but throws an exception if the text is malformed.</summary>
    public static Color Hex(string text) =>
        TryParse(text, out var color) ? color : throw new FormatException($"'{text}' is no colour.");

    static byte Part(float share) => (byte)(Math.Clamp(share, 0, 1) * 255 + .5f);
}

/// <summary>The colour names of HTML.</summary>
static class ColorNames
{
    static readonly Dictionary<string, Color> names = typeof(SKColors).GetFields()
        .Where(f => f.FieldType == typeof(SKColor))
        .ToDictionary(f => f.Name, f => (Color)(SKColor)f.GetValue(null)!, StringComparer.OrdinalIgnoreCase);

    public static bool TryFind(string name, out Color color) => names.TryGetValue(name, out color);
}
