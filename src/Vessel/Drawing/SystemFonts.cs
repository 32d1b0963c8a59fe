using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>Finds typefaces of the system for characters that the program's own fonts lack, such as emoji or Chinese letters.</summary>
static class SystemFonts
{
    const int FirstEmoji = 0x1F000;

    /// <summary>The extensions of font files.</summary>
    static readonly string[] extensions = [".ttf", ".otf", ".ttc"];

    /// <summary>Words in the names of font files whose typefaces are not upright or not of normal weight and width.</summary>
    static readonly string[] special = ["Bold", "Italic", "Oblique", "Light", "Thin", "Mono", "Condensed"];

    static readonly Dictionary<int, Task<Face?>> searches = [];
    static readonly List<Face> usedFaces = [];
    static volatile int found;

    /// <summary>Folders with font files. Skia finds the fonts of Windows and macOS by itself, but not those of Linux.</summary>
    internal static string[] Folders { get; set; } = !OperatingSystem.IsLinux() ? [] :
    [
        "/usr/share/fonts", "/usr/local/share/fonts",
        Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), "fonts"),
    ];

    /// <summary>The number of characters for which a typeface was found. When it changes, texts have to be laid out again.</summary>
    public static int Found => found;

    /// <summary>Returns a typeface that has a character. Null while the search is running on another thread, and if no font has it.</summary>
    public static Face? FaceFor(int codepoint) => Search(codepoint) is { IsCompletedSuccessfully: true } search ? search.Result : null;

    /// <summary>Searches for a typeface that has a character, once for each character. The result is null if there is none.</summary>
    internal static Task<Face?> Search(int codepoint)
    {
        lock (searches) return searches.TryGetValue(codepoint, out var known) ? known : searches[codepoint] = Task.Run(() => Find(codepoint));
    }

    static Face? Find(int codepoint)
    {
        lock (usedFaces)
        {
            // Typefaces that were used before come first, so that words and combined emoji are in one font.
            var face = usedFaces.Find(known => known.Has(codepoint));
            if (face is null && Typeface(codepoint) is { } typeface) usedFaces.Add(face = new(typeface));
            if (face is not null) found++;
            return face;
        }
    }

    static SKTypeface? Typeface(int codepoint)
    {
        if (SKFontManager.Default.MatchCharacter(codepoint) is { } match) return match;
        foreach (var file in Files().OrderBy(file => Rank(file, codepoint)).ThenBy(static file => file, StringComparer.Ordinal))
        {
            if (SKTypeface.FromFile(file) is not { } typeface) continue;
            using var font = new SKFont(typeface);
            if (font.ContainsGlyph(codepoint)) return typeface;
            typeface.Dispose();
        }
        return null;
    }

    static IEnumerable<string> Files()
    {
        var all = new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = true };
        foreach (var folder in Folders)
            if (Directory.Exists(folder))
                foreach (var file in Directory.EnumerateFiles(folder, "*", all))
                    if (extensions.Contains(Path.GetExtension(file), StringComparer.OrdinalIgnoreCase)) yield return file;
    }

    /// <summary>Returns the priority of a font file, lowest first: coloured emoji, then upright typefaces of normal weight, then all others.</summary>
    static int Rank(string file, int codepoint)
    {
        var name = Path.GetFileName(file);
        if (codepoint >= FirstEmoji && name.Contains("emoji", StringComparison.OrdinalIgnoreCase)) return 0;
        return Array.Exists(special, word => name.Contains(word, StringComparison.OrdinalIgnoreCase)) ? 2 : 1;
    }
}
