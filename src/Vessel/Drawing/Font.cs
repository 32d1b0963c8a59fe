using System.Globalization;
using SkiaSharp;
using SkiaSharp.HarfBuzz;

namespace Vessel.Drawing;

/// <summary>
/// A family of typefaces: some weights, each in one or more files that share out the signs. Its folder holds them as
/// "700.ttf", "700-cyrillic.ttf" and so on.
/// </summary>
public sealed class Font
{
    static Font? standard;
    readonly SortedList<int, List<Face>> weights = [];

    Font() { }

    /// <summary>The font of texts that name none; it also lends other fonts the signs that they lack.</summary>
    public static Font? Standard
    {
        get => standard ??= Content.Font("Fonts/Nunito");
        set => standard = value;
    }

    /// <summary>Whether the system's fonts lend the signs that the program's own lack. A window sets it; tests look the same on every machine.</summary>
    public static bool UsesSystem { get; set; }

    /// <summary>Reads a family from its folder, or gives null when no file there can be read as a typeface.</summary>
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

    /// <summary>The main face in a size, for art that code draws.</summary>
    public SKFont At(float size, int weight) => MainFace(weight).At(size);

    /// <summary>The face that has a sign, in the weight that is nearest, or one of the system's; the main face when none has it.</summary>
    internal Face FaceFor(int codepoint, int weight)
    {
        var own = Nearest(weight);
        return Having(own) ?? (Standard is { } other && other != this ? Having(other.Nearest(weight)) : null) ?? (UsesSystem ? SystemFonts.FaceFor(codepoint) : null) ?? own[0];

        Face? Having(List<Face> faces)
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

/// <summary>One typeface, and what turns text into its signs.</summary>
sealed class Face(SKTypeface typeface)
{
    readonly SKShaper shaper = new(typeface);
    readonly SKFont probe = new(typeface);

    public bool Has(int codepoint) => probe.ContainsGlyph(codepoint);

    /// <summary>The typeface in a size, set up so that moving and growing text glides.</summary>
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
