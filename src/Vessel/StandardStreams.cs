using System.Runtime.InteropServices;

namespace Vessel;

/// <summary>Handles standard output and standard error, which a program inherits from the one that starts it.</summary>
public static partial class StandardStreams
{
    // The file descriptors of the streams.
    const int output = 1;
    const int error = 2;

    const int getFlags = 1;       // the command F_GETFD of fcntl
    const int closesOnExec = 1;   // its flag FD_CLOEXEC

    /// <summary>
    /// Discards what is written to standard output or standard error if they were closed before the start: other files of the process may use their
    /// descriptors then. Call it before anything is written.
    /// </summary>
    public static void ReplaceClosed()
    {
        if (OperatingSystem.IsWindows()) return;   // writing to a closed stream does nothing there
        if (!IsInherited(output)) Console.SetOut(TextWriter.Null);
        if (!IsInherited(error)) Console.SetError(TextWriter.Null);
    }

    /// <summary>Whether a file descriptor was open before the start. Those that the runtime opens are marked to be closed when it starts another program.</summary>
    static bool IsInherited(int descriptor) => (Fcntl(descriptor, getFlags) & closesOnExec) == 0;

    [LibraryImport("libc", EntryPoint = "fcntl")]
    private static partial int Fcntl(int descriptor, int command);
}
