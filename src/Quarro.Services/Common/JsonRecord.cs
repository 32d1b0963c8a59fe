using System.Globalization;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;

namespace Quarro.Qdk.Services.Common;

/// <summary>Reads and writes JSON objects. Members may be read in any order, and unknown ones are skipped.</summary>
public static class JsonRecord
{
    /// <summary>Reads an object, and calls the reader that belongs to each member. Members without a reader are logged and skipped.</summary>
    /// <param name="record">The name of the record in the log.</param>
    /// <returns>False if the reader is null, or finds null instead of an object.</returns>
    public static bool Read(JsonReader? reader, Logger log, string record, params ReadOnlySpan<(string Name, Action<JsonReader> Read)> members)
    {
        if (reader is null || !reader.ReadObjectStart()) return false;

        while (reader.ReadKey() is { } key)
        {
            var name = key.ToString();
            if (ReaderOf(name, members) is { } read) read(reader);
            else reader.Drop(name, log, record);
        }
        return true;
    }

    /// <summary>Skips the value of an unknown member and logs it. The value is parsed only if the log shows it.</summary>
    public static void Drop(this JsonReader reader, string name, Logger log, string record)
    {
        var value = new JsonReader(reader);
        reader.IgnoreObject();
        log.Info($"Unknown key '{{0}}' in parsing {record} with value '{{1}}'", name, () => LogText.Member(name, value.ReadObject()));
    }

    static Action<JsonReader>? ReaderOf(string name, ReadOnlySpan<(string Name, Action<JsonReader> Read)> members)
    {
        foreach (var member in members)
            if (member.Name == name) return member.Read;

        return null;
    }

    public static string? ReadText(this JsonReader reader) => reader.ReadString()?.ToString();

    /// <summary>Reads a whole number that is written as a string, since a JSON number cannot hold every long. Returns null for any other text.</summary>
    public static long? ReadNumberText(this JsonReader reader) =>
        long.TryParse(reader.ReadText(), NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : null;

    /// <summary>Writes the member unless its value is null.</summary>
    public static void PutIfSet(this JsonFragment json, string key, string? value)
    {
        if (value is not null) json.Put(key, value);
    }

    /// <inheritdoc cref="PutIfSet(JsonFragment, string, string)"/>
    public static void PutIfSet(this JsonFragment json, string key, JsonFragment? value)
    {
        if (value is not null) json.Put(key, value);
    }

    /// <summary>Creates an object whose members are written by the action.</summary>
    public static JsonFragment Object(Action<JsonFragment> write)
    {
        var json = new JsonFragment(false);
        json.ObjectBegin(0);
        write(json);
        json.ObjectEnd();
        return json;
    }

    /// <summary>Writes an array under a key, element by element.</summary>
    public static void PutArray<T>(this JsonFragment json, string key, IEnumerable<T> items, Action<JsonFragment, T> write)
    {
        json.ObjectKey(key);
        json.ArrayBegin(0);
        foreach (var item in items) write(json, item);
        json.ArrayEnd();
    }
}
