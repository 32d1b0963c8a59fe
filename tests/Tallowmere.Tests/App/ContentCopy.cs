/*
 * Points the game's static content folder at a temporary copy until Dispose puts the real one
 * back. Dictionaries and Entities are copied file by file, while the other folders are links into
 * the real content, so files should be replaced in those two alone.
 */
using GameContent = Vessel.Content;

namespace Tallowmere.Tests.App;

/// <summary>The game's content, in which a test can spoil something.</summary>
public sealed class ContentCopy : IDisposable
{
    /// <summary>
    /// Field initializers run before the constructor changes the folder, so this still reads the
    /// real one.
    /// </summary>
    readonly string real = GameContent.Folder, copy = Directory.CreateTempSubdirectory("content").FullName;

    public ContentCopy()
    {
        foreach (var folder in Directory.EnumerateDirectories(real))
        {
            var target = Path.Combine(copy, Path.GetFileName(folder));
            if (Path.GetFileName(folder) is not ("Dictionaries" or "Entities")) Directory.CreateSymbolicLink(target, folder);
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

    /// <summary>Gives a file another text, or removes it. Tells what stood there.</summary>
    public string? Replace(string file, string? text)
    {
        var path = Path.Combine(copy, file);
        // A missing file gives null, so handing the result back to Replace restores the earlier
        // state.
        var old = File.Exists(path) ? File.ReadAllText(path) : null;
        if (text is null) File.Delete(path);
        else File.WriteAllText(path, text);
        return old;
    }

    public void Dispose()
    {
        GameContent.Folder = real;
        // Deleting removes the links themselves and leaves the folders they lead to.
        Directory.Delete(copy, recursive: true);
    }
}
