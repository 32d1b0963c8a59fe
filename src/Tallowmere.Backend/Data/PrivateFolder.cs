namespace Tallowmere.Backend.Data;

static class PrivateFolder
{
    const UnixFileMode UserOnly = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute;

    /// <summary>Creates a folder if there is none, and makes sure that only its user can access it.</summary>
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
