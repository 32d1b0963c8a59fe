using Vessel;

namespace Quarro.Qdk.Services.Common;

/// <summary>
/// A folder that one running copy of the game has for itself. What says so is a locked file beside it; the lock ends with the
/// process, however that ends.
/// </summary>
sealed class JobFolder : IDisposable
{
    readonly FileStream held;

    JobFolder(string path)
    {
        DataFolder.Make(System.IO.Path.GetDirectoryName(path)!);
        held = new(path + ".lock", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        Path = path;
    }

    public string Path { get; }

    /// <summary>The usual folder, or the first one beside it that no other copy holds.</summary>
    public static JobFolder Take(string usual)
    {
        var folder = TryTake(usual);
        for (var copy = 2; folder is null; copy++) folder = TryTake($"{usual}-{copy}");
        return folder;
    }

    /// <summary>Takes what copies that have ended left behind, one after the other. Each is free again after its turn.</summary>
    public static IEnumerable<JobFolder> TakeAbandoned(string usual)
    {
        var (parent, name) = (System.IO.Path.GetDirectoryName(usual)!, System.IO.Path.GetFileName(usual));
        foreach (var path in Directory.GetDirectories(parent, name + "-*").Prepend(usual))
        {
            using var folder = TryTake(path);
            if (folder is not null) yield return folder;
        }
    }

    public void DeleteIfEmpty()
    {
        if (Directory.Exists(Path) && !Directory.EnumerateFileSystemEntries(Path).Any()) Directory.Delete(Path);
    }

    public void Dispose() => held.Dispose();

    static JobFolder? TryTake(string path)
    {
        try { return new(path); }
        catch (IOException e) when (FileLocks.IsHeld(e)) { return null; }
    }
}
