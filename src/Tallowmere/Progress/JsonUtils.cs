using System.Text;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Tallowmere.Progress.Items;
using Tallowmere.Util.Json;
using Tallowmere.Util.Pools;

namespace Tallowmere.Progress;

/// <summary>Reads and writes typed JSON: rulesets, levels, models and the player's save.</summary>
/// <remarks>
/// Members without a value are not written; a JSON null is skipped when reading; a member that the text lacks is reset,
/// unless it is marked with a <see cref="DefaultValueHandling"/> of its own. Safe on any thread.
/// </remarks>
public static class JsonUtils
{
    public static readonly Encoding UTF8 = new UTF8Encoding(encoderShouldEmitUTF8Identifier: false);

    public static readonly JsonSerializerSettings ItemDefaultSerializerSettings = Settings(
        new PidJsonConverter(),
        new ErrorInfoJsonConverter(),
        new GenericErrorInfoJsonConverter(),
        new DictionaryWithPidKeyJsonConverter(),
        new NullablePidJsonConverter(),
        new DictionaryWithItemKeyJsonConverter());

    public static readonly JsonSerializerSettings SharedSettings = Settings(
        [.. ItemDefaultSerializerSettings.Converters, new ItemAmountJsonConverter()]);

    static readonly JsonArrayPool<char> arrayPool = new();

    public static JsonSerializer CreateSerializer() => JsonSerializer.Create(SharedSettings);

    public static JsonSerializer CreateItemSerializer() => JsonSerializer.Create(ItemDefaultSerializerSettings);

    public static JsonTextReader CreateReader(Stream stream, int bufferSize, bool leaveOpen) =>
        CreateReader(new StreamReader(stream, UTF8, detectEncodingFromByteOrderMarks: false, bufferSize, leaveOpen));

    public static JsonTextReader CreateReader(string value) => CreateReader(new StringReader(value));

    // ---- Text and streams ----

    public static string SerializeAsString(object? value) => JsonConvert.SerializeObject(value, SharedSettings);

    public static void SerializeToStream(object? value, Stream stream, int bufferSize, bool leaveOpen)
    {
        using var writer = new JsonTextWriter(new StreamWriter(stream, UTF8, bufferSize, leaveOpen));
        CreateSerializer().Serialize(writer, value);
    }

    /// <summary>Writes a token without conversion, and closes the stream.</summary>
    public static void SerializeTokenToStream(JToken token, Stream stream)
    {
        using var writer = new JsonTextWriter(new StreamWriter(stream, UTF8));
        token.WriteTo(writer);
    }

    /// <summary>Deserialises the first value of the text, and ignores what follows it.</summary>
    public static object? DeserializeFromString(string value, Type type)
    {
        using var reader = CreateReader(value);
        return CreateSerializer().Deserialize(reader, type);
    }

    /// <inheritdoc cref="DeserializeFromString(string, Type)"/>
    public static T? DeserializeFromString<T>(string value) => (T?)DeserializeFromString(value, typeof(T));

    public static T? DeserializeFromStream<T>(Stream stream, int bufferSize, bool leaveOpen)
    {
        using var reader = CreateReader(stream, bufferSize, leaveOpen);
        return CreateSerializer().Deserialize<T>(reader);
    }

    /// <summary>Overwrites the members of an existing object. Members that the text lacks are reset, as when reading a new one.</summary>
    public static void PopulateObject(string json, object target)
    {
        using var reader = CreateReader(json);
        CreateSerializer().Populate(reader, target);
    }

    // ---- Tokens and plain dictionaries ----

    public static JToken SerializeAsObject(object value) => JToken.FromObject(value, CreateSerializer());

    public static JToken DeserializeAsObject(string value)
    {
        using var reader = CreateReader(value);
        return JToken.ReadFrom(reader);
    }

    public static object? DeserializeFromObject(JToken obj, Type type) => obj.ToObject(type, CreateSerializer());

    public static T? DeserializeFromObject<T>(JToken obj) => obj.ToObject<T>(CreateSerializer());

    public static object? DeserializeFromObject(IDictionary<string, object?> dict, Type type) =>
        DeserializeFromObject(JObject.FromObject(dict, CreateSerializer()), type);

    public static T? DeserializeFromObject<T>(IDictionary<string, object?> dict) => (T?)DeserializeFromObject(dict, typeof(T));

    public static Dictionary<string, object?> SerializeAsDictionary(object value) => ToDictionary(JObject.FromObject(value, CreateSerializer()));

    public static Dictionary<string, object?> ToDictionary(JObject obj)
    {
        var dictionary = new Dictionary<string, object?>(obj.Count);
        foreach (var (name, value) in obj) dictionary.Add(name, ToObject(value));
        return dictionary;
    }

    public static List<object?> ToArray(JArray array) => [.. array.Select(ToObject)];

    /// <summary>Converts a token to a plain value: a dictionary, list, text or number.</summary>
    public static object? ToObject(JToken? token) => token switch
    {
        null => null,
        JArray array => ToArray(array),
        JObject obj => ToDictionary(obj),
        _ => ((JValue)token).Value,
    };

    /// <summary>Wraps a token for log calls, so that its text is only created if the line is logged.</summary>
    public static JsonPrint FormatLog(JToken? value) => new(value);

    // ---- Copies ----

    public static T? DeepCopy<T>(T value) => DeserializeFromString<T>(SerializeAsString(value));

    /// <summary>
    /// Merges one object into a copy of another, and returns the copy. Objects are merged member by member, arrays are
    /// replaced, and nulls are ignored.
    /// </summary>
    public static T? MergeObject<T>(T value, object merge)
    {
        ArgumentNullException.ThrowIfNull(value);
        ArgumentNullException.ThrowIfNull(merge);
        var serializer = CreateSerializer();

        var target = Attempt("Failed to serialize object.", () => (JObject)DeserializeAsObject(SerializeAsString(value)));
        Attempt("Failed to merge object.", () =>
        {
            target.Merge(JObject.FromObject(merge, serializer), new() { MergeArrayHandling = MergeArrayHandling.Replace });
            return target;
        });
        return Attempt("Failed to deserialize object.", () => target.ToObject<T>(serializer));
    }

    static T Attempt<T>(string complaint, Func<T> step)
    {
        try { return step(); }
        catch (Exception failure) { throw new JsonException(complaint, failure); }
    }

    static JsonSerializerSettings Settings(params JsonConverter[] converters) => new()
    {
        NullValueHandling = NullValueHandling.Ignore,
        DefaultValueHandling = DefaultValueHandling.Populate,
        ConstructorHandling = ConstructorHandling.AllowNonPublicDefaultConstructor,
        DateParseHandling = DateParseHandling.None,   // texts that look like dates stay texts
        ContractResolver = new CustomContractResolver(),
        Converters = converters,
    };

    static JsonTextReader CreateReader(TextReader source) => new(source) { ArrayPool = arrayPool, DateParseHandling = DateParseHandling.None };

    public readonly record struct JsonPrint(JToken? Value)
    {
        public override string ToString() => SerializeAsString(Value);
    }

    /// <summary>Provides the JSON readers with pooled buffers.</summary>
    sealed class JsonArrayPool<T> : Newtonsoft.Json.IArrayPool<T>
    {
        const int BufferSize = 4096;
        const string BufferCounter = "json_buffers";

        readonly SharedArrayPool<T> pool = new(BufferSize, BufferCounter);

        public T[] Rent(int minimumLength) => pool.Rent(minimumLength);

        public void Return(T[]? array)
        {
            if (array is not null) pool.Return(array, clearArray: false);
        }
    }
}
