namespace Quarro.Core.JsonUtil;

/// <summary>
/// Converts JSON to plain values and back: dictionaries that keep the order of their members, lists, strings, 64-bit integers, doubles,
/// booleans and null. Tolerates missing and additional commas, and returns null for most other malformed text.
/// </summary>
public static partial class Json
{
    /// <summary>Parses the first value of a text. Throws for a malformed "\u" and for a number that is malformed or too large.</summary>
    public static object? Deserialize(string? json) =>
        json is null ? null : new Parser<TextSource>(new TextSource(json)).Parse();

    /// <summary>
    /// Parses untrusted text as an object. Returns null when the text is no object; <paramref name="failure"/> is the exception, if parsing
    /// threw one.
    /// </summary>
    public static Dictionary<string, object?>? DeserializeObject(string? json, out Exception? failure) => TryDeserialize<Dictionary<string, object?>>(json, out failure);

    /// <summary>Parses untrusted text as a list, like <see cref="DeserializeObject"/>.</summary>
    public static List<object?>? DeserializeList(string? json, out Exception? failure) => TryDeserialize<List<object?>>(json, out failure);

    /// <summary>Parses the next value and leaves the reader just behind it.</summary>
    public static object? Deserialize(TextReader? jsonReader) =>
        jsonReader is null ? null : new Parser<ReaderSource>(new ReaderSource(jsonReader)).Parse();

    /// <summary>Returns a value as JSON without whitespace. Accepts any dictionary or sequence; objects of other types are written as their text.</summary>
    public static string Serialize(object? obj) => Serialize(obj, makeHumanReadable: false);

    /// <summary>Returns a value as JSON with a line of its own for each member of an object, indented with tabs.</summary>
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
