using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using SkiaSharp;
using Svg.Skia;
using Vessel.Drawing;
using Vessel.Sound;

namespace Vessel;

/// <summary>
/// Loads what designers make: texts, pictures, fonts, sounds and templates, by path without extension, as in "Icons/star". If a file is missing or
/// damaged, returns null and logs an error that names the path and the calling method.
/// </summary>
public static class Content
{
    static readonly string[] textExtensions = [".json", ".txt", ".csv", ".md"];
    static readonly string[] spriteExtensions = [".svg", ".png"];
    static readonly string[] soundExtensions = [".ogg", ".wav"];

    // Concurrent, since sprites are painted and sounds are decoded on any thread.
    static readonly ConcurrentDictionary<string, Sprite> sprites = new(StringComparer.Ordinal);
    static readonly ConcurrentDictionary<string, Font> fonts = new(StringComparer.Ordinal);
    static readonly ConcurrentDictionary<string, SoundClip> sounds = new(StringComparer.Ordinal);

    static string folder = Path.Combine(AppContext.BaseDirectory, "content");

    /// <summary>The folder that contains all content; paths that lead out of it are refused. Setting it clears the caches.</summary>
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

    public static string? Text(string path, [CallerMemberName] string caller = "", [CallerFilePath] string callerFile = "") =>
        Load("text", path, textExtensions, File.ReadAllText, caller, callerFile);

    /// <summary>Opens a text as a stream, for texts that are too long to be loaded as a whole. The caller disposes the stream.</summary>
    public static Stream? OpenText(string path, [CallerMemberName] string caller = "", [CallerFilePath] string callerFile = "") =>
        Load<Stream>("text", path, textExtensions, File.OpenRead, caller, callerFile);

    /// <summary>Returns all texts in a folder and its subfolders with their paths, ordered by path.</summary>
    public static IEnumerable<(string Path, string Text)> TextsBelow(string path, [CallerMemberName] string caller = "", [CallerFilePath] string callerFile = "")
    {
        foreach (var item in PathsBelow(path, caller, callerFile))
            if (Text(item, caller, callerFile) is { } text) yield return (item, text);
    }

    /// <summary>Returns only the paths of all texts in a folder and its subfolders, in order, for texts that are too long to be loaded as a whole.</summary>
    public static IEnumerable<string> PathsBelow(string path, [CallerMemberName] string caller = "", [CallerFilePath] string callerFile = "")
    {
        var start = Locate(path);
        if (start is null || !Directory.Exists(start))
        {
            LogFailure("folder", path, "there is none", caller, callerFile);
            return [];
        }
        return Directory.EnumerateFiles(start, "*", SearchOption.AllDirectories)
            .Where(f => textExtensions.Contains(Path.GetExtension(f)))
            .Select(f => Path.ChangeExtension(Path.GetRelativePath(folder, f), null).Replace('\\', '/'))
            .Distinct().Order(StringComparer.Ordinal);
    }

    /// <summary>Registers a sprite that is drawn by code under a path, so that it can be loaded like those from files.</summary>
    public static void Add(string path, Sprite drawn) => sprites[path] = drawn;

    public static Sprite? Sprite(string path, [CallerMemberName] string caller = "", [CallerFilePath] string callerFile = "")
    {
        if (sprites.TryGetValue(path, out var known)) return known;
        var loaded = Load("sprite", path, spriteExtensions, ReadSprite, caller, callerFile);
        return loaded is null ? null : sprites[path] = loaded;
    }

    /// <summary>Loads the shape of an icon that is a single outline, 512 units wide and high, to draw other art from it.</summary>
    public static SKPath? Outline(string path, [CallerMemberName] string caller = "", [CallerFilePath] string callerFile = "") =>
        Load("outline", path, [".svg"], static file => ReadOutline(File.ReadAllText(file).TrimEnd()), caller, callerFile);

    /// <summary>Loads a font family. Its path is that of the folder with its typefaces.</summary>
    public static Font? Font(string path, [CallerMemberName] string caller = "", [CallerFilePath] string callerFile = "")
    {
        if (fonts.TryGetValue(path, out var known)) return known;
        var loaded = Locate(path) is { } place && Directory.Exists(place) ? Drawing.Font.Load(place) : null;
        if (loaded is null) { LogFailure("font", path, "there is none", caller, callerFile); return null; }
        return fonts[path] = loaded;
    }

    /// <summary>Loads a sound, which a <see cref="SoundSource"/> can play.</summary>
    public static SoundClip? Sound(string path, [CallerMemberName] string caller = "", [CallerFilePath] string callerFile = "")
    {
        if (sounds.TryGetValue(path, out var known)) return known;
        var loaded = Load("sound", path, soundExtensions, static file => SoundClip.Decode(File.ReadAllBytes(file)), caller, callerFile);
        return loaded is null ? null : sounds[path] = loaded;
    }

    /// <summary>Returns the template that is registered under a path, to read or to clone it.</summary>
    public static SceneObject? Template(string path, [CallerMemberName] string caller = "", [CallerFilePath] string callerFile = "")
    {
        if (!Templates.Contains(path)) LogFailure("template", path, "there is none", caller, callerFile);
        return Templates.Find(path);
    }

    /// <summary>Reads a content file that has one of the given extensions. Returns null and logs an error if that fails.</summary>
    internal static T? Load<T>(string kind, string path, string[] extensions, Func<string, T?> read, string caller, string callerFile) where T : class
    {
        var file = Locate(path) is { } place ? extensions.Select(e => place + e).FirstOrDefault(File.Exists) : null;
        if (file is null) { LogFailure(kind, path, "there is none", caller, callerFile); return null; }
        try
        {
            if (read(file) is { } loaded) return loaded;
            LogFailure(kind, path, "it is damaged", caller, callerFile);
        }
        catch (Exception failure) { LogFailure(kind, path, failure.Message, caller, callerFile); }
        return null;
    }

    /// <summary>Returns the full path of a file or folder, without its extension; null if it would lie outside the content folder.</summary>
    static string? Locate(string path)
    {
        if (string.IsNullOrEmpty(path) || path.Contains('\0')) return null;
        var full = Path.GetFullPath(Path.Combine(folder, path));
        return full.StartsWith(folder + Path.DirectorySeparatorChar, StringComparison.Ordinal) ? full : null;
    }

    static void LogFailure(string kind, string path, string reason, string caller, string callerFile) =>
        EngineLog.Error($"No {kind} '{path}' for {Path.GetFileNameWithoutExtension(callerFile)}.{caller}: {reason}.");

    static Sprite? ReadSprite(string file)
    {
        if (file.EndsWith(".png", StringComparison.Ordinal)) return SKImage.FromEncodedData(file) is { } image ? Drawing.Sprite.From(image) : null;
        var svg = File.ReadAllText(file);
        if (ReadOutline(svg.TrimEnd()) is { } outline) return FromOutline(outline);
        var art = new SKSvg();
        return art.FromSvg(svg) is { } picture ? Drawing.Sprite.From(picture, picture.CullRect.Size) : null;
    }

    /// <summary>
    /// Reads an SVG file that consists of a single white outline, as our icons do; returns null for others. The complete SVG reader is so slow that
    /// it would delay the start.
    /// </summary>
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
