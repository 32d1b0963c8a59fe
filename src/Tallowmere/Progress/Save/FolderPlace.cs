using System.Security.Cryptography;
using System.Text;
using Microsoft.Win32;

namespace Tallowmere.Progress.Save;

/// <summary>Identifies where a folder is, so that a copy of it can be distinguished from the original.</summary>
static class FolderPlace
{
    const string LinuxIdFile = "/etc/machine-id";
    const string WindowsIdKey = @"HKEY_LOCAL_MACHINE\SOFTWARE\Microsoft\Cryptography";
    const string WindowsIdValue = "MachineGuid";

    /// <summary>Returns a hash of the computer's id and the folder's path. Symbolic links to the folder do not change it.</summary>
    public static string Identify(string folder) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes($"{FindComputerId()}\n{FindPath(folder)}")));

    /// <summary>Returns the id that the operating system has given to this computer, or else the computer's name.</summary>
    static string FindComputerId()
    {
        try
        {
            var id = OperatingSystem.IsWindows() ? Registry.GetValue(WindowsIdKey, WindowsIdValue, null) as string
                : File.Exists(LinuxIdFile) ? File.ReadAllText(LinuxIdFile).Trim() : null;
            if (!string.IsNullOrEmpty(id)) return id;
        }
        catch (Exception failure) when (IsDenied(failure)) { }
        return Environment.MachineName;
    }

    static string FindPath(string folder)
    {
        try
        {
            if (Directory.Exists(folder)) return ResolveLinks(folder);   // otherwise, its links could form a loop
        }
        catch (Exception failure) when (IsDenied(failure)) { }
        return Path.GetFullPath(folder);
    }

    /// <summary>Returns the path of an existing folder without symbolic links, also among the folders above it.</summary>
    static string ResolveLinks(string folder)
    {
        folder = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder));
        if (Path.GetDirectoryName(folder) is not { } parent) return folder;
        var path = Path.Combine(ResolveLinks(parent), Path.GetFileName(folder));
        return Directory.ResolveLinkTarget(path, returnFinalTarget: false) is { } target ? ResolveLinks(target.FullName) : path;
    }

    static bool IsDenied(Exception failure) => failure is IOException or UnauthorizedAccessException or System.Security.SecurityException;
}
