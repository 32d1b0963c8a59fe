using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using SkiaSharp;
using Svg.Skia;
using Vessel.Drawing;
using Vessel.Sound;

namespace Vessel;

/// <summary>
/// What designers make: texts, pictures, fonts, sounds and templates, by path without extension, as in "Icons/star".
/// What is missing or broken gives null and an error in the log that names the path and who asked.
/// </summary>
public static class Content
{
    static readonly string[] textEndings = [".json", ".txt", ".csv", ".md"], spriteEndings = [".svg", ".png"], soundEndings = [".ogg", ".wav"];

    // Art is painted on any thread, and sounds are decoded there.
    static readonly ConcurrentDictionary<string, Sprite> sprites = new(StringComparer.Ordinal);
    static readonly ConcurrentDictionary<string, Font> fonts = new(StringComparer.Ordinal);
    static readonly ConcurrentDictionary<string, SoundClip> sounds = new(StringComparer.Ordinal);

    static string folder = Path.Combine(AppContext.BaseDirectory, "content");

    /// <summary>Where everything lies. No path leads out of it.</summary>
    public static string Folder
    {
        get => folder;
        set
        {
            folder = Path.TrimEndingDirectorySeparator(Path.GetFullPath(value));
            sprites.Clear();
            fonts.Clear();
            sounds.Clear();
        }
    }

    public static string? Text(string path, [CallerMemberName] string asker = "", [CallerFilePath] string askerFile = "") =>
        Load("text", path, textEndings, File.ReadAllText, asker, askerFile);

    /// <summary>A text to be read piece by piece, when it is too long to be held whole. Whoever asks closes it.</summary>
    public static Stream? OpenText(string path, [CallerMemberName] string asker = "", [CallerFilePath] string askerFile = "") =>
        Load<Stream>("text", path, textEndings, File.OpenRead, asker, askerFile);

    /// <summary>All texts in a folder and below it with their paths, in the order of the paths.</summary>
    public static IEnumerable<(string Path, string Text)> TextsBelow(string path, [CallerMemberName] string asker = "", [CallerFilePath] string askerFile = "")
    {
        foreach (var item in PathsBelow(path, asker, askerFile))
            if (Text(item, asker, askerFile) is { } text) yield return (item, text);
    }

    /// <summary>The paths alone, for texts that are too long to be held whole.</summary>
    public static IEnumerable<string> PathsBelow(string path, [CallerMemberName] string asker = "", [CallerFilePath] string askerFile = "")
    {
        var start = Locate(path);
        if (start is null || !Directory.Exists(start))
        {
            Miss("folder", path, "there is none", asker, askerFile);
            return [];
        }
        return Directory.EnumerateFiles(start, "*", SearchOption.AllDirectories)
            .Where(f => textEndings.Contains(Path.GetExtension(f)))
            .Select(f => Path.ChangeExtension(Path.GetRelativePath(folder, f), null).Replace('\\', '/'))
            .Distinct().Order(StringComparer.Ordinal);
    }

    /// <summary>Makes a picture that code draws known by a path, like those in files.</summary>
    public static void Add(string path, Sprite drawn) => sprites[path] = drawn;

    public static Sprite? Sprite(string path, [CallerMemberName] string asker = "", [CallerFilePath] string askerFile = "")
    {
        if (sprites.TryGetValue(path, out var known)) return known;
        var loaded = Load("sprite", path, spriteEndings, ReadSprite, asker, askerFile);
        return loaded is null ? null : sprites[path] = loaded;
    }

    /// <summary>The shape of an icon that is a single outline, 512 units wide and high, for art that is drawn from it.</summary>
    public static SKPath? Outline(string path, [CallerMemberName] string asker = "", [CallerFilePath] string askerFile = "") =>
        Load("outline", path, [".svg"], static file => ReadOutline(File.ReadAllText(file).TrimEnd()), asker, askerFile);

    /// <summary>A family of typefaces; its path is a folder.</summary>
    public static Font? Font(string path, [CallerMemberName] string asker = "", [CallerFilePath] string askerFile = "")
    {
        if (fonts.TryGetValue(path, out var known)) return known;
        var loaded = Locate(path) is { } place && Directory.Exists(place) ? Drawing.Font.Load(place) : null;
        if (loaded is null) { Miss("font", path, "there is none", asker, askerFile); return null; }
        return fonts[path] = loaded;
    }

    /// <summary>Something to be played by a <see cref="SoundSource"/>.</summary>
    public static SoundClip? Sound(string path, [CallerMemberName] string asker = "", [CallerFilePath] string askerFile = "")
    {
        if (sounds.TryGetValue(path, out var known)) return known;
        var loaded = Load("sound", path, soundEndings, static file => SoundClip.Decode(File.ReadAllBytes(file)), asker, askerFile);
        return loaded is null ? null : sounds[path] = loaded;
    }

    /// <summary>The template of a path, to read or to clone.</summary>
    public static SceneObject? Template(string path, [CallerMemberName] string asker = "", [CallerFilePath] string askerFile = "")
    {
        if (!Templates.Contains(path)) Miss("template", path, "there is none", asker, askerFile);
        return Templates.Find(path);
    }

    /// <summary>Reads a file of the content, whichever of the endings it has.</summary>
    internal static T? Load<T>(string kind, string path, string[] endings, Func<string, T?> read, string asker, string askerFile) where T : class
    {
        var file = Locate(path) is { } place ? endings.Select(e => place + e).FirstOrDefault(File.Exists) : null;
        if (file is null) { Miss(kind, path, "there is none", asker, askerFile); return null; }
        try
        {
            if (read(file) is { } loaded) return loaded;
            Miss(kind, path, "it is damaged", asker, askerFile);
        }
        catch (Exception failure) { Miss(kind, path, failure.Message, asker, askerFile); }
        return null;
    }

    /// <summary>The full path, or null for one that leads out of the content.</summary>
    static string? Locate(string path)
    {
        if (string.IsNullOrEmpty(path) || path.Contains('\0')) return null;
        var full = Path.GetFullPath(Path.Combine(folder, path));
        return full.StartsWith(folder + Path.DirectorySeparatorChar, StringComparison.Ordinal) ? full : null;
    }

    static void Miss(string kind, string path, string reason, string asker, string askerFile) =>
        EngineLog.Error($"No {kind} '{path}' for {Path.GetFileNameWithoutExtension(askerFile)}.{asker}: {reason}.");

    static Sprite? ReadSprite(string file)
    {
        if (file.EndsWith(".png", StringComparison.Ordinal)) return SKImage.FromEncodedData(file) is { } image ? Drawing.Sprite.From(image) : null;
        var svg = File.ReadAllText(file);
        if (ReadOutline(svg.TrimEnd()) is { } outline) return FromOutline(outline);
        var art = new SKSvg();
        return art.FromSvg(svg) is { } picture ? Drawing.Sprite.From(picture, picture.CullRect.Size) : null;
    }

    /// <summary>Reads what is a single white outline, as our icons are, without the full reader, which would hold up the game's start.</summary>
    static SKPath? ReadOutline(string svg)
    {
        const string start = "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 512 512\"><path fill=\"#fff\" d=\"", end = "\"/></svg>";
        return svg.StartsWith(start, StringComparison.Ordinal) && svg.EndsWith(end, StringComparison.Ordinal) ? SKPath.ParseSvgPathData(svg[start.Length..^end.Length]) : null;
    }

    static Sprite FromOutline(SKPath outline)
    {
        const int side = 512;
        return new(side, side, (canvas, size) =>
        {
            using var white = new SKPaint { IsAntialias = true, Color = SKColors.White };
            canvas.Scale(size.Width / side, size.Height / side);
            canvas.DrawPath(outline, white);
        });
    }
}
