using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;

namespace Tallowmere.Backend.Data;

/// <summary>
/// The random key with which all paths of the services begin. Only processes of the player can read it, so web pages and other users of the
/// computer get no answer, although they can reach the port.
/// </summary>
static class AccessKey
{
    const string FileName = "access.key";

    /// <summary>The beginning of every key, by which logs find and mask keys in addresses.</summary>
    const string Prefix = "key-";

    /// <summary>Returns the key of a data folder. If the folder has none and cannot store one, the key is valid for this run only.</summary>
    public static string Of(string folder)
    {
        var path = Path.Combine(folder, FileName);
        try
        {
            PrivateFolder.Make(folder);
            return Read(path) ?? Create(path);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return New();
        }
    }

    public static bool Matches(string key, string text) =>
        CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(key), Encoding.UTF8.GetBytes(text));

    static string New() => Prefix + Secrets.NewToken();

    /// <summary>Returns null for a missing or damaged file.</summary>
    static string? Read(string path)
    {
        var text = File.Exists(path) ? File.ReadAllText(path).Trim() : "";
        return text.StartsWith(Prefix, StringComparison.Ordinal) && Base64Url.IsValid(text.AsSpan(Prefix.Length), out var length) && length == Secrets.TokenLength
            ? text
            : null;
    }

    /// <summary>Writes a temporary file and renames it, so that another process never reads half a key.</summary>
    static string Create(string path)
    {
        var key = New();
        var temporary = $"{path}.{Guid.NewGuid():N}";
        try
        {
            var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
            if (!OperatingSystem.IsWindows())
                options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;

            using (var file = new StreamWriter(temporary, options))
                file.Write(key);

            File.Move(temporary, path, overwrite: true);
        }
        catch
        {
            File.Delete(temporary);
            throw;
        }

        return Read(path) ?? key;   // another process may have written one at the same moment
    }
}
