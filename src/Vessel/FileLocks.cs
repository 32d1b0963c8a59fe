namespace Vessel;

/// <summary>Tells a file that somebody else is using from one that cannot be used at all.</summary>
public static class FileLocks
{
    const int LinuxHeld = 11, WindowsHeld = 32, WindowsLocked = 33, MacHeld = 35;

    /// <summary>Whether a failure came from another program that holds the file, and will let go of it.</summary>
    public static bool IsHeld(Exception failure) => failure switch
    {
        IOException => (failure.HResult & 0xFFFF) is LinuxHeld or WindowsHeld or WindowsLocked or MacHeld,
        UnauthorizedAccessException => OperatingSystem.IsWindows(),   // what it says of a file that is held while another takes its place
        _ => false,
    };
}
