using System.Collections.Concurrent;
using System.Globalization;
using System.Text.Json;

namespace Vessel;

/// <summary>
/// What the program remembers on this machine: whole numbers, floats and texts under text keys. Kept in memory and
/// written as a whole, so that a crash leaves the old file or the new one, never half of one. A copy beside the file is read when the file is
/// damaged or missing. Any thread may use it.
/// </summary>
public sealed class Preferences
{
    /// <summary>How long a virus scanner or a backup may hold the file.</summary>
    static readonly TimeSpan patience = TimeSpan.FromSeconds(3), pause = TimeSpan.FromMilliseconds(50);

    readonly ConcurrentDictionary<string, object> values = [];
    readonly Lock saving = new();
    readonly string? path;
    readonly Action<TimeSpan> wait;
    bool isOpen, hasFailed;

    /// <summary>Opens the store in a file, or one that lasts only as long as the program.</summary>
    /// <param name="wait">Lets time go by while another program holds the file.</param>
    public Preferences(string? path = null, Action<TimeSpan>? wait = null)
    {
        (this.path, this.wait) = (path, wait ?? Thread.Sleep);
        isOpen = path is null || Load(path, patience);
    }

    /// <summary>The store of the running program.</summary>
    public static Preferences Current { get; set; } = new();

    /// <summary>
    /// Whether it is known what the file holds. If another program held it until now, this tries once more; what was set meanwhile gives
    /// way to what is there.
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

    public void DeleteAll() => values.Clear();

    /// <summary>
    /// Writes everything to the file, and tells whether it is there. A failure is logged; the values stay in memory for the next try. A file
    /// that was held until now is opened first, as by <see cref="TryOpen"/>.
    /// </summary>
    public bool Save()
    {
        if (path is null) return true;

        lock (saving) return Save(path);
    }

    bool Save(string path)
    {
        isOpen = isOpen || Load(path, TimeSpan.Zero);
        if (!isOpen) return false;   // what the file holds would be lost

        // Where waiting was in vain the next saves do not hold up the game again.
        var failure = Try(() => Write(path), hasFailed ? TimeSpan.Zero : patience);
        hasFailed = failure is not null;
        if (hasFailed) EngineLog.Error($"The preferences could not be written to {path}: {failure!.Message}");
        return !hasFailed;
    }

    void Write(string path)
    {
        using var content = new MemoryStream();
        using (var json = new Utf8JsonWriter(content, new JsonWriterOptions { Indented = true })) Write(json);
        WholeFile.Replace(path, content.WriteTo);
        WholeFile.Replace(CopyOf(path), content.WriteTo);   // only now, so that one of them is whole at any moment
    }

    static string CopyOf(string path) => Path.ChangeExtension(path, null) + "-copy" + Path.GetExtension(path);

    /// <summary>Works on a file that others may hold, until it succeeds or the time is over; then gives the last failure.</summary>
    Exception? Try(Action work, TimeSpan time)
    {
        for (var waited = TimeSpan.Zero; ; waited += pause)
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
            wait(pause);
        }
    }

    // A kind to each group, since JSON does not tell 1 from 1.0.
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
            // ToArray takes one moment of it; sorting the dictionary itself fails when another thread adds a key.
            foreach (var (key, value) in values.ToArray().OrderBy(static entry => entry.Key, StringComparer.Ordinal))
                if (value is T typed) { json.WritePropertyName(key); write(typed); }
            json.WriteEndObject();
        }
    }

    /// <summary>Reads the file, or else its copy, if there is one. False when they must not be written over.</summary>
    bool Load(string path, TimeSpan time) => LoadFile(path, time) ?? LoadFile(CopyOf(path), time) ?? true;

    /// <summary>Null when there is no file, or a damaged one, which is set aside. False when the file must not be written over.</summary>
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

            EngineLog.Error($"They could not be moved: {stuck.Message}");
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
