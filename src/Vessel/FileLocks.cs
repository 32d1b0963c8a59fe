namespace Vessel;

/// <summary>Distinguishes files that are in use for the moment from those that cannot be opened at all.</summary>
public static class FileLocks
{
    // The error codes of the operating systems for a file that is in use or locked.
    const int LinuxHeld = 11;
    const int WindowsHeld = 32;
    const int WindowsLocked = 33;
    const int MacHeld = 35;

    /// <summary>Whether an exception was thrown because another program uses the file, so that a later attempt may succeed.</summary>
    public static bool IsHeld(Exception failure) => failure switch
    {
        IOException => (failure.HResult & 0xFFFF) is LinuxHeld or WindowsHeld or WindowsLocked or MacHeld,
        UnauthorizedAccessException => OperatingSystem.IsWindows(),   // thrown when a file in use is to be replaced by another
        _ => false,
    };
}
