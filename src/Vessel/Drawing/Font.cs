using System.Globalization;
using SkiaSharp;
using SkiaSharp.HarfBuzz;

namespace Vessel.Drawing;

/// <summary>
/// A font family: several weights, each in one or more files that contain different characters. The files in its folder are named "700.ttf",
/// "700-cyrillic.ttf" and so on.
/// </summary>
public sealed class Font
{
    static Font? standard;
    readonly SortedList<int, List<Face>> weights = [];

    Font() { }

    /// <summary>The font of texts that specify none. It is also used for characters that other fonts lack.</summary>
    public static Font? Standard
    {
        get => standard ??= Content.Font("Fonts/Nunito");
        set => standard = value;
    }

    /// <summary>
    /// Whether the system's fonts are used for characters that the program's own fonts lack. A window sets it; tests do not, so that texts look the
    /// same on every computer.
    /// </summary>
    public static bool UsesSystem { get; set; }

    /// <summary>Loads a font family from its folder. Returns null if no file there can be read as a typeface.</summary>
    internal static Font? Load(string folder)
    {
        var font = new Font();
        foreach (var file in Directory.EnumerateFiles(folder, "*.ttf").OrderBy(Path.GetFileNameWithoutExtension, StringComparer.Ordinal))
        {
            var name = Path.GetFileNameWithoutExtension(file).Split('-')[0];
            if (!int.TryParse(name, NumberStyles.None, CultureInfo.InvariantCulture, out var weight)) continue;
            if (SKTypeface.FromFile(file) is not { } typeface) continue;
            if (!font.weights.TryGetValue(weight, out var faces)) font.weights[weight] = faces = [];
            faces.Add(new(typeface));
        }
        return font.weights.Count > 0 ? font : null;
    }

    /// <summary>Returns the main typeface of a weight in a size, for art that is drawn by code.</summary>
    public SKFont At(float size, int weight) => MainFace(weight).At(size);

    /// <summary>
    /// Returns a typeface that has a character, in the nearest weight: from this font, the standard one or the system. If none has it, returns the
    /// main typeface.
    /// </summary>
    internal Face FaceFor(int codepoint, int weight)
    {
        var own = Nearest(weight);
        return WithCharacter(own) ?? (Standard is { } other && other != this ? WithCharacter(other.Nearest(weight)) : null) ?? (UsesSystem ? SystemFonts.FaceFor(codepoint) : null) ?? own[0];

        Face? WithCharacter(List<Face> faces)
        {
            foreach (var face in faces)
                if (face.Has(codepoint)) return face;
            return null;
        }
    }

    internal Face MainFace(int weight) => Nearest(weight)[0];

    List<Face> Nearest(int weight)
    {
        var best = 0;
        for (var i = 1; i < weights.Count; i++)
            if (Math.Abs(weights.Keys[i] - weight) < Math.Abs(weights.Keys[best] - weight)) best = i;
        return weights.Values[best];
    }
}

/// <summary>A typeface, and the shaper that converts text to its glyphs.</summary>
sealed class Face(SKTypeface typeface)
{
    readonly SKShaper shaper = new(typeface);
    readonly SKFont probe = new(typeface);

    public bool Has(int codepoint) => probe.ContainsGlyph(codepoint);

    /// <summary>Returns the typeface in a size. Glyphs are not aligned to pixels, so that text moves and grows smoothly.</summary>
    public SKFont At(float size) => new(typeface, size)
    {
        Subpixel = true,
        LinearMetrics = true,
        BaselineSnap = false,
        Edging = SKFontEdging.Antialias,
        Hinting = SKFontHinting.None,
    };

    public SKShaper.Result Shape(string text, SKFont font) => shaper.Shape(text, font);
}
