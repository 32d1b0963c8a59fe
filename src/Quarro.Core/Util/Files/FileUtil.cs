using System.Text.RegularExpressions;

namespace Quarro.Core.Util;

/// <summary>Operations on the device's files.</summary>
public static class FileUtil
{
    /// <summary>
    /// Calls the action with the path, in forward slashes, of every file in a folder and its subfolders that matches the pattern; null
    /// matches all. Stops at the first error and returns it.
    /// </summary>
    public static Result<string> RecurseFiles(string folderPath, Regex? pattern, Action<string> action)
    {
        try
        {
            var (files, folders) = (Directory.GetFiles(folderPath), Directory.GetDirectories(folderPath));
            foreach (var file in files)
                if (pattern is null || pattern.IsMatch(file)) action(file.Replace('\\', '/'));

            foreach (var folder in folders)
                if (RecurseFiles(folder, pattern, action) is { IsSuccessful: false } failure) return failure;
            return Result<string>.Success();
        }
        catch (Exception e)
        {
            return Result<string>.Error("Could not recurse files.", exception: e);
        }
    }

    public static byte[] ReadAllBytes(string path) => File.ReadAllBytes(path);

    public static void WriteAllBytes(string path, byte[] bytes) => File.WriteAllBytes(path, bytes);
}
