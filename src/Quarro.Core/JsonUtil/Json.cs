namespace Quarro.Core.JsonUtil;

/// <summary>
/// JSON as plain values: dictionaries that keep the order of their members, lists, texts, 64-bit integers, doubles, booleans
/// and null. Lenient with commas, and null for text that it cannot use.
/// </summary>
public static partial class Json
{
    /// <summary>Reads the first value of a text. A malformed or too large number, or a malformed «\u», raises an error.</summary>
    public static object? Deserialize(string? json) =>
        json is null ? null : new Parser<TextSource>(new TextSource(json)).Parse();

    /// <summary>Reads an object from a text of which nothing is known. Null when it holds none, with the error if it raised one.</summary>
    public static Dictionary<string, object?>? DeserializeObject(string? json, out Exception? failure) => TryDeserialize<Dictionary<string, object?>>(json, out failure);

    /// <summary>Reads a list in the same way.</summary>
    public static List<object?>? DeserializeList(string? json, out Exception? failure) => TryDeserialize<List<object?>>(json, out failure);

    /// <summary>Reads the next value and leaves the reader just behind it.</summary>
    public static object? Deserialize(TextReader? jsonReader) =>
        jsonReader is null ? null : new Parser<ReaderSource>(new ReaderSource(jsonReader)).Parse();

    /// <summary>Writes plain values, and whatever maps, sequences and other values are mixed with them, without any layout.</summary>
    public static string Serialize(object? obj) => Serialize(obj, makeHumanReadable: false);

    /// <summary>The same with a line and a tab for every member.</summary>
    public static string SerializeHumanReadable(object? obj) => Serialize(obj, makeHumanReadable: true);

    static T? TryDeserialize<T>(string? json, out Exception? failure) where T : class
    {
        failure = null;
        try { return Deserialize(json) as T; }
        catch (Exception e)
        {
            failure = e;
            return null;
        }
    }

    static string Serialize(object? obj, bool makeHumanReadable)
    {
        using var serializer = new Serializer(makeHumanReadable);
        serializer.SerializeValue(obj);
        return serializer.ToString();
    }
}
