using System.ComponentModel;
using System.Diagnostics;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>Opens addresses in the player's browser or mail program.</summary>
static class AddressOpener
{
    /// <summary>
    /// A command that runs longer than this counts as successful, whatever its exit code is: some browsers run as part of the command that starts
    /// them.
    /// </summary>
    static readonly TimeSpan longestSearch = TimeSpan.FromSeconds(10);

    /// <summary>Opens an address without waiting for the result. A later failure is reported to <see cref="Device.ReportUnopened"/>.</summary>
    /// <returns>False if that failed at once.</returns>
    public static bool Open(string address)
    {
        if (!OperatingSystem.IsLinux()) return SDL_OpenURL(address);
        // SDL reports success as soon as xdg-open starts, even if that finds no program.
        Task.Run(async () => { if (!await Run("xdg-open", address)) Device.ReportUnopened(address); });
        return true;
    }

    /// <summary>Runs a command that looks for a program. Returns whether it found one.</summary>
    internal static async Task<bool> Run(string command, string address)
    {
        if (Find(command) is not { } path) return false;   // the command is not installed
        try
        {
            var start = Stopwatch.GetTimestamp();
            using var process = Process.Start(path, [address]);
            await process.WaitForExitAsync();
            return process.ExitCode == 0 || Stopwatch.GetElapsedTime(start) > longestSearch;
        }
        catch (Win32Exception) { return false; }   // the command cannot be started
    }

    /// <summary>
    /// Returns the full path of a command in the folders of PATH; null if none contains it. Process.Start would first run a file of that name in the
    /// current folder, which could be anybody's.
    /// </summary>
    static string? Find(string command) => (Environment.GetEnvironmentVariable("PATH") ?? "").Split(Path.PathSeparator)
        .Where(Path.IsPathFullyQualified)   // an empty entry means the current folder
        .Select(folder => Path.Combine(folder, command))
        .FirstOrDefault(IsExecutable);

    static bool IsExecutable(string path) => File.Exists(path)
        && (OperatingSystem.IsWindows() || (File.GetUnixFileMode(path) & (UnixFileMode.UserExecute | UnixFileMode.GroupExecute | UnixFileMode.OtherExecute)) != 0);
}
