using System.Globalization;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;

namespace Quarro.Qdk.Services.Common;

/// <summary>Reads the records that services send and that the game keeps: their members may come in any order, and new ones are no harm.</summary>
public static class JsonRecord
{
    /// <summary>Reads an object, each member by its own reader. A member without one is dropped, and logged.</summary>
    /// <param name="record">What the record is called in the log.</param>
    /// <returns>False when there is no reader, or null in the place of the object.</returns>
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

    /// <summary>Passes over the value of a member that nobody knows. It is read only for a log that wants to show it.</summary>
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

    /// <summary>A whole number, written as text since a JSON number does not hold all of them. Null for any other text.</summary>
    public static long? ReadNumberText(this JsonReader reader) =>
        long.TryParse(reader.ReadText(), NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : null;

    /// <summary>Writes a member whose value is there.</summary>
    public static void PutIfSet(this JsonFragment json, string key, string? value)
    {
        if (value is not null) json.Put(key, value);
    }

    /// <inheritdoc cref="PutIfSet(JsonFragment, string, string)"/>
    public static void PutIfSet(this JsonFragment json, string key, JsonFragment? value)
    {
        if (value is not null) json.Put(key, value);
    }

    /// <summary>An object whose members the action writes.</summary>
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
