using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>Lends texts the signs that the program's own fonts lack, such as emoji or Chinese letters, from the fonts of the system.</summary>
static class SystemFonts
{
    const int FirstEmoji = 0x1F000;

    static readonly string[] extensions = [".ttf", ".otf", ".ttc"], special = ["Bold", "Italic", "Oblique", "Light", "Thin", "Mono", "Condensed"];

    static readonly Dictionary<int, Task<Face?>> searches = [];
    static readonly List<Face> lenders = [];
    static volatile int found;

    /// <summary>Folders with font files. Skia finds the fonts of Windows and macOS by itself, but not those of Linux.</summary>
    internal static string[] Folders { get; set; } = !OperatingSystem.IsLinux() ? [] :
    [
        "/usr/share/fonts", "/usr/local/share/fonts",
        Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), "fonts"),
    ];

    /// <summary>How many signs have been found. When it changes, texts have to be laid out anew.</summary>
    public static int Found => found;

    /// <summary>A face that has a sign. Null while the search runs beside the program, and when no font has it.</summary>
    public static Face? FaceFor(int codepoint) => Search(codepoint) is { IsCompletedSuccessfully: true } search ? search.Result : null;

    /// <summary>Looks for a face that has a sign, once for each sign.</summary>
    internal static Task<Face?> Search(int codepoint)
    {
        lock (searches) return searches.TryGetValue(codepoint, out var known) ? known : searches[codepoint] = Task.Run(() => Find(codepoint));
    }

    static Face? Find(int codepoint)
    {
        lock (lenders)
        {
            // One that has lent a sign before goes first, so that words and joined emoji are set in one font.
            var face = lenders.Find(known => known.Has(codepoint));
            if (face is null && Typeface(codepoint) is { } typeface) lenders.Add(face = new(typeface));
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

    /// <summary>Coloured emoji first, then upright faces of normal weight.</summary>
    static int Rank(string file, int codepoint)
    {
        var name = Path.GetFileName(file);
        if (codepoint >= FirstEmoji && name.Contains("emoji", StringComparison.OrdinalIgnoreCase)) return 0;
        return Array.Exists(special, word => name.Contains(word, StringComparison.OrdinalIgnoreCase)) ? 2 : 1;
    }
}
