namespace Quarro.Core.JsonUtil;

/// <summary>Reads lists and dictionaries whose values are all read by the same function.</summary>
public static class JsonReaderUtils
{
    /// <summary>Returns null for a JSON null.</summary>
    public static List<T>? ParseList<T>(JsonReader reader, Func<JsonReader, T> parser)
    {
        if (!reader.ReadArrayStart()) return null;

        var elements = new List<T>();
        for (var more = reader.ReadArrayInitial(); more; more = reader.ReadArrayNext()) elements.Add(parser(reader));
        return elements;
    }

    /// <summary>Returns null for a JSON null. If a key is repeated, its last value counts.</summary>
    public static Dictionary<string, T>? ParseDictionary<T>(JsonReader reader, Func<JsonReader, T> parser)
    {
        if (!reader.ReadObjectStart()) return null;

        var members = new Dictionary<string, T>();
        while (reader.ReadKey() is { } key)
        {
            var value = parser(reader);
            members[key.ToString()] = value;
        }
        return members;
    }
}
