using System.Collections.Concurrent;
using System.Globalization;
using System.Text.Json;

namespace Vessel;

/// <summary>
/// The values that the program stores on this computer: integers, floats and strings, each under a key. They are kept in memory and written as a
/// whole, so that a crash leaves the old file or the new one, never half of one. A copy beside the file is read if the file is damaged or missing.
/// Callable from any thread.
/// </summary>
public sealed class Preferences
{
    /// <summary>How long to wait for a file that another program uses, such as a virus scanner or a backup.</summary>
    static readonly TimeSpan longestWait = TimeSpan.FromSeconds(3);

    /// <summary>The time between two attempts.</summary>
    static readonly TimeSpan retryInterval = TimeSpan.FromMilliseconds(50);

    readonly ConcurrentDictionary<string, object> values = [];
    readonly Lock saving = new();
    readonly string? path;
    readonly Action<TimeSpan> wait;
    bool isOpen;   // whether the file was loaded, or there is none
    bool isCopyOutdated;   // whether the last attempt to write the copy has failed

    /// <summary>Loads the preferences from a file. Without a path, they are only kept in memory.</summary>
    /// <param name="wait">Waits for a time while another program uses the file. Null to block the thread; tests pass a method that does not wait.</param>
    public Preferences(string? path = null, Action<TimeSpan>? wait = null)
    {
        (this.path, this.wait) = (path, wait ?? Thread.Sleep);
        isOpen = path is null || Load(path, longestWait);
    }

    /// <summary>Why the last attempt to write the file has failed; null if it has not.</summary>
    public string? SaveFailure { get; private set; }

    /// <summary>The preferences of the running program.</summary>
    public static Preferences Current { get; set; } = new();

    /// <summary>
    /// Returns whether the file was loaded. If another program has used it until now, tries again; the loaded values then replace those that were set
    /// meanwhile.
    /// </summary>
    public bool TryOpen()
    {
        lock (saving) return isOpen = isOpen || Load(path!, TimeSpan.Zero);
    }

    public int GetInt(string key, int fallback = 0) => values.TryGetValue(key, out var v) && v is int i ? i : fallback;

    public float GetFloat(string key, float fallback = 0) => values.TryGetValue(key, out var v) && v is float f ? f : fallback;

    public string GetString(string key, string fallback = "") => values.TryGetValue(key, out var v) && v is string s ? s : fallback;

    public void SetInt(string key, int value) => values[key] = value;

    public void SetFloat(string key, float value) => values[key] = value;

    public void SetString(string key, string value) => values[key] = value;

    public bool HasKey(string key) => values.ContainsKey(key);

    public void DeleteKey(string key) => values.TryRemove(key, out _);

    /// <param name="except">Whether to keep the value with a key; null to delete all values.</param>
    public void DeleteAll(Predicate<string>? except = null)
    {
        foreach (var (key, _) in values)
            if (except?.Invoke(key) is not true) DeleteKey(key);
    }

    /// <summary>
    /// Writes all values to the file, and returns whether that succeeded. A failure is logged, and the values stay in memory for the next attempt. A
    /// file that was not loaded yet is loaded first, as by <see cref="TryOpen"/>. If only the copy cannot be written, the values are saved; that failure
    /// is only logged.
    /// </summary>
    public bool Save()
    {
        if (path is null) return true;

        lock (saving) return Save(path);
    }

    bool Save(string path)
    {
        isOpen = isOpen || Load(path, TimeSpan.Zero);
        if (!isOpen) return false;   // the values in the file would be lost

        using var content = new MemoryStream();
        using (var json = new Utf8JsonWriter(content, new JsonWriterOptions { Indented = true })) Write(json);
        SaveFailure = Write(path, content, hasFailed: SaveFailure is not null);
        if (SaveFailure is not null) return false;

        isCopyOutdated = Write(CopyOf(path), content, isCopyOutdated) is not null;   // after the file, so that one of the two is complete at any time
        return true;
    }

    /// <summary>Writes one of the two files. Returns why that has failed; null if it has not.</summary>
    /// <param name="hasFailed">Whether the last attempt has failed. Then this one does not wait, since that would stop the game again.</param>
    string? Write(string path, MemoryStream content, bool hasFailed)
    {
        var failure = Try(() => WholeFile.Replace(path, content.WriteTo), hasFailed ? TimeSpan.Zero : longestWait);
        if (failure is not null) EngineLog.Error($"The preferences could not be written to {path}: {failure.Message}");
        return failure?.Message;
    }

    static string CopyOf(string path) => Path.ChangeExtension(path, null) + "-copy" + Path.GetExtension(path);

    /// <summary>
    /// Runs an operation on a file, and repeats it for a time while another program uses the file. Returns the last exception, or null if it has
    /// succeeded.
    /// </summary>
    Exception? Try(Action work, TimeSpan time)
    {
        for (var waited = TimeSpan.Zero; ; waited += retryInterval)
        {
            try
            {
                work();
                return null;
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
            {
                if (waited >= time || !FileLocks.IsHeld(failure)) return failure;
            }
            wait(retryInterval);
        }
    }

    // One group for each type, since JSON does not distinguish 1 from 1.0.
    void Write(Utf8JsonWriter json)
    {
        json.WriteStartObject();
        Group("ints", (int value) => json.WriteNumberValue(value));
        Group("floats", (float value) => json.WriteStringValue(value.ToString("R", CultureInfo.InvariantCulture)));
        Group("texts", (string value) => json.WriteStringValue(value));
        json.WriteEndObject();

        void Group<T>(string name, Action<T> write)
        {
            json.WriteStartObject(name);
            // ToArray takes a snapshot; sorting the dictionary itself fails when another thread adds a key.
            foreach (var (key, value) in values.ToArray().OrderBy(static entry => entry.Key, StringComparer.Ordinal))
                if (value is T typed) { json.WritePropertyName(key); write(typed); }
            json.WriteEndObject();
        }
    }

    /// <summary>Loads the file or, if that is missing or damaged, its copy. Returns false if the files must not be overwritten.</summary>
    bool Load(string path, TimeSpan time) => LoadFile(path, time) ?? LoadFile(CopyOf(path), time) ?? true;

    /// <summary>
    /// Loads a file. Returns null if it is missing or damaged; a damaged one is renamed. Returns false if it cannot be opened or renamed, and must
    /// not be overwritten.
    /// </summary>
    bool? LoadFile(string from, TimeSpan time)
    {
        byte[]? content = null;
        if (Try(() => content = Read(from), time) is { } held)
        {
            EngineLog.Error($"The preferences in {from} cannot be opened, and stay as they are: {held.Message}");
            return false;
        }
        if (content is null) return null;

        try
        {
            Read(content);
            return true;
        }
        catch (Exception failure) when (failure is JsonException or InvalidOperationException or FormatException)
        {
            values.Clear();
            var aside = FormattableString.Invariant($"{from}.unreadable-{DateTime.UtcNow:yyyyMMddHHmmss}");
            EngineLog.Error($"The preferences in {from} cannot be read and are set aside as {aside}: {failure.Message}");
            if (Try(() => File.Move(from, aside, overwrite: true), time) is not { } stuck) return null;

            EngineLog.Error($"The unreadable preferences could not be moved: {stuck.Message}");
            return false;
        }
    }

    static byte[]? Read(string from)
    {
        try { return File.ReadAllBytes(from); }
        catch (Exception e) when (e is FileNotFoundException or DirectoryNotFoundException) { return null; }
    }

    void Read(byte[] content)
    {
        using var document = JsonDocument.Parse(content);
        foreach (var group in document.RootElement.EnumerateObject())
            foreach (var entry in group.Value.EnumerateObject())
                values[entry.Name] = group.Name switch
                {
                    "ints" => entry.Value.GetInt32(),
                    "floats" => float.Parse(entry.Value.GetString() ?? "", CultureInfo.InvariantCulture),
                    _ => entry.Value.GetString()!,
                };
    }
}
