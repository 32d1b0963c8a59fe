using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Payments.IAP.Impl;

/// <summary>Stores texts under an id and an extension. Errors are logged, not thrown.</summary>
public abstract class IOServiceBase : IDisposable
{
    public virtual void Dispose() => GC.SuppressFinalize(this);

    /// <summary>Saves a text, replacing the previous one. Returns false after a failure, and for an empty text, which is not saved.</summary>
    public abstract bool SaveString(string? id, string? obj, string? extensionName);

    public abstract bool Exists(string id, string? extensionName);

    public abstract void Delete(string id, string? extensionName);

    /// <summary>Returns the stored text, or a failure when it is empty or cannot be read.</summary>
    public abstract Result<string, ErrorInfo> LoadString(string id, string? extensionName);

    /// <summary>Returns the file path or preferences key for an id.</summary>
    public abstract string GenerateStorageId(string id, string? extensionName);

    /// <summary>Renames a stored text that cannot be read, so that people can examine it.</summary>
    public abstract bool SetAside(string id, string? extensionName);

    /// <summary>Returns the new name for a text that is set aside.</summary>
    protected static string NameAside(string name) => FormattableString.Invariant($"{name}.unreadable-{TimeUtil.CurrentDateTime():yyyyMMddHHmmss}");

    protected static Result<string, ErrorInfo> Failed(string message, Exception? cause) =>
        Result<string, ErrorInfo>.Error(new(cause, message, null, cause), message, null, cause);
}

/// <summary>Stores each text in a file in the program's data folder.</summary>
/// <param name="filePath">A subfolder of the data folder; null for the data folder itself.</param>
public class FileIOService(string? filePath) : IOServiceBase
{
    readonly string filePath = Path.Combine(Device.DataPath, filePath ?? "");

    public static bool IsSupported() => true;

    public override string GenerateStorageId(string id, string? extensionName) =>
        Path.Combine(filePath, string.IsNullOrEmpty(extensionName) ? id : $"{id}.{extensionName}");

    public override bool SaveString(string? id, string? obj, string? extensionName)
    {
        if (string.IsNullOrEmpty(id)) Log<FileIOService>.Warn("File name is not specified");
        else if (string.IsNullOrEmpty(obj)) Log<FileIOService>.Warn("Empty contents to save");
        else return Try(id, extensionName, "Failed to save data to file {0}", path => WholeFile.Replace(path, obj));
        return false;
    }

    public override bool Exists(string id, string? extensionName) => File.Exists(GenerateStorageId(id, extensionName));

    public override void Delete(string id, string? extensionName) => Try(id, extensionName, "Could not delete file {0} from local storage", File.Delete);

    public override bool SetAside(string id, string? extensionName) =>
        Try(id, extensionName, "Could not set file {0} aside", static path => File.Move(path, NameAside(path), overwrite: true));

    public override Result<string, ErrorInfo> LoadString(string id, string? extensionName)
    {
        var path = GenerateStorageId(id, extensionName);
        Exception? cause = null;
        try
        {
            if (File.ReadAllText(path) is { Length: > 0 } text) return Result<string, ErrorInfo>.Success(text);
        }
        catch (Exception e) { cause = e; }

        Log<FileIOService>.Error(cause, "Failed to load contents of file {0}", path);
        return Failed($"Failed to load contents of file {path}", cause);
    }

    bool Try(string id, string? extensionName, string complaint, Action<string> work)
    {
        var path = GenerateStorageId(id, extensionName);
        try
        {
            work(path);
            return true;
        }
        catch (Exception e)
        {
            Log<FileIOService>.Error(e, complaint, path);
            return false;
        }
    }
}

/// <summary>Stores each text under a key of the preferences.</summary>
public class PreferencesIOService(string? prefsPrefix, PreferencesBase prefs) : IOServiceBase
{
    public static bool IsSupported() => true;

    public override string GenerateStorageId(string id, string? extensionName) => string.IsNullOrEmpty(prefsPrefix) ? id : $"{prefsPrefix}-{id}-{extensionName}";

    public override bool SaveString(string? id, string? obj, string? extensionName)
    {
        if (string.IsNullOrEmpty(id))
        {
            Log<PreferencesIOService>.Warn("Key name is not specified");
            return false;
        }
        if (string.IsNullOrEmpty(obj))
        {
            Log<PreferencesIOService>.Warn("Empty contents to save");
            return false;
        }

        var key = GenerateStorageId(id, extensionName);
        try
        {
            prefs.SetString(key, obj);
            prefs.Save();
            return true;
        }
        catch (Exception e)
        {
            Log<PreferencesIOService>.Error(e, "Failed to save data to key {0}", key);
            return false;
        }
    }

    public override bool Exists(string id, string? extensionName) => prefs.HasKey(GenerateStorageId(id, extensionName));

    public override void Delete(string id, string? extensionName)
    {
        if (!Exists(id, extensionName)) return;

        prefs.DeleteKey(GenerateStorageId(id, extensionName));
        prefs.Save();
    }

    public override bool SetAside(string id, string? extensionName)
    {
        prefs.SetString(NameAside(GenerateStorageId(id, extensionName)), prefs.GetString(GenerateStorageId(id, extensionName), ""));
        Delete(id, extensionName);
        return true;
    }

    public override Result<string, ErrorInfo> LoadString(string id, string? extensionName)
    {
        Exception? cause = null;
        try
        {
            if (prefs.GetString(GenerateStorageId(id, extensionName), "") is { Length: > 0 } text) return Result<string, ErrorInfo>.Success(text);
        }
        catch (Exception e) { cause = e; }

        Log<PreferencesIOService>.Error(cause, "Failed to load value of key {0}", id);
        return Failed($"Failed to load value of key {id}", cause);
    }
}
