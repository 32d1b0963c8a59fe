namespace Tallowmere.Backend.Data;

static class PrivateFolder
{
    const UnixFileMode UserOnly = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute;

    /// <summary>Makes sure that a folder is there and that nobody but its user can look into it.</summary>
    public static void Make(string path)
    {
        if (OperatingSystem.IsWindows())
        {
            Directory.CreateDirectory(path);   // below the user's profile, which is private already
            return;
        }

        Directory.CreateDirectory(path, UserOnly);
        if (File.GetUnixFileMode(path) != UserOnly)
            File.SetUnixFileMode(path, UserOnly);
    }
}
