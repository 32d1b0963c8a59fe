using System.Text;

namespace Vessel;

/// <summary>Writes files as a whole: a crash leaves the old file or the new one, never half of one.</summary>
public static class WholeFile
{
    const string suffix = ".new";

    /// <summary>A random id of this process, for the names of temporary files. The system's process ids can be equal in separate containers.</summary>
    static readonly string process = $"{Guid.NewGuid():N}";

    /// <summary>Creates or replaces a file, and creates missing folders on its path. Only the current user can read the file.</summary>
    public static void Replace(string path, Action<Stream> write) => Write(path, write, overwrite: true);

    public static void Replace(string path, string text) => Replace(path, file => file.Write(Encoding.UTF8.GetBytes(text)));

    /// <summary>Creates a file, unless it exists already. Only the current user can read it.</summary>
    public static void Create(string path, Action<Stream> write)
    {
        try { Write(path, write, overwrite: false); }
        catch (IOException) when (File.Exists(path)) { }
    }

    /// <summary>
    /// Whether a file is a temporary one, which remains if a process ends while writing. Those of earlier versions and of the services have no suffix,
    /// but an id after ".key.".
    /// </summary>
    internal static bool IsTemporary(string path) => path.EndsWith(suffix, StringComparison.Ordinal)
        || Path.GetFileName(path).Split(".key.") is [_, { Length: 32 } id] && id.All(char.IsAsciiHexDigit);

    /// <summary>Returns the name under which this process writes a file, before it is renamed.</summary>
    internal static string TemporaryName(string path) => $"{path}.{process}{suffix}";

    static void Write(string path, Action<Stream> write, bool overwrite)
    {
        if (Path.GetDirectoryName(Path.GetFullPath(path)) is { } folder) DataFolder.Make(folder);
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows()) options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;   // on Windows, the user's profile is private already
        var temporary = TemporaryName(path);
        var file = new FileStream(temporary, options);
        try
        {
            using (file)
            {
                write(file);
                file.Flush(flushToDisk: true);
            }
            File.Move(temporary, path, overwrite);
        }
        catch
        {
            Delete(temporary);   // on a full disk, empty files would pile up
            throw;
        }
    }

    internal static void Delete(string file)
    {
        try { File.Delete(file); }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException) { EngineLog.Warning($"{file} cannot be deleted: {failure.Message}"); }
    }
}
