using GameContent = Vessel.Content;

namespace Tallowmere.Tests.App;

/// <summary>A temporary copy of the game's content, whose files a test can change. The game uses the copy until it is disposed.</summary>
public sealed class ContentCopy : IDisposable
{
    readonly string real = GameContent.Folder, copy = Directory.CreateTempSubdirectory("content").FullName;

    public ContentCopy()
    {
        foreach (var folder in Directory.EnumerateDirectories(real))
        {
            var target = Path.Combine(copy, Path.GetFileName(folder));
            var isChanged = Path.GetFileName(folder) is "Dictionaries" or "Entities";
            if (!isChanged && !OperatingSystem.IsWindows()) Directory.CreateSymbolicLink(target, folder);   // Windows allows links only to administrators
            else
                foreach (var file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories))
                {
                    var place = Path.Combine(target, Path.GetRelativePath(folder, file));
                    Directory.CreateDirectory(Path.GetDirectoryName(place)!);
                    File.Copy(file, place);
                }
        }
        GameContent.Folder = copy;
    }

    /// <summary>Replaces the text of a file, or deletes the file if the text is null. Returns the old text, or null if there was no such file.</summary>
    public string? Replace(string file, string? text)
    {
        var path = Path.Combine(copy, file);
        var old = File.Exists(path) ? File.ReadAllText(path) : null;
        if (text is null) File.Delete(path);
        else File.WriteAllText(path, text);
        return old;
    }

    public void Dispose()
    {
        GameContent.Folder = real;
        Directory.Delete(copy, recursive: true);
    }
}
