using Vessel;

namespace Quarro.Qdk.Services.Common;

/// <summary>
/// A folder that one running copy of the game has reserved by locking a file beside it. The system releases the lock when the process
/// ends, even after a crash.
/// </summary>
sealed class JobFolder : IDisposable
{
    readonly FileStream lockFile;

    JobFolder(string path)
    {
        DataFolder.Make(System.IO.Path.GetDirectoryName(path)!);
        lockFile = new(path + ".lock", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        Path = path;
    }

    public string Path { get; }

    /// <summary>Reserves the usual folder, or the first numbered one beside it that no other copy has reserved.</summary>
    public static JobFolder Take(string usual)
    {
        var folder = TryTake(usual);
        for (var copy = 2; folder is null; copy++) folder = TryTake($"{usual}-{copy}");
        return folder;
    }

    /// <summary>Reserves the folders of copies that have ended, one after the other. Each is released before the next one is returned.</summary>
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

    public void Dispose() => lockFile.Dispose();

    static JobFolder? TryTake(string path)
    {
        try { return new(path); }
        catch (IOException e) when (FileLocks.IsHeld(e)) { return null; }
    }
}
