using System.Collections;
using System.Collections.Concurrent;
using System.Diagnostics.CodeAnalysis;
using Newtonsoft.Json;
using Quarro.Qdk.Services.Common;

namespace Tallowmere.Util.Json;

/// <summary>Reads JSON objects into dictionaries whose keys are not strings.</summary>
public abstract class DictionaryKeyJsonConverter<TKey> : JsonConverter where TKey : notnull
{
    static readonly ConcurrentDictionary<Type, Type?> valueTypes = [];   // cached, because the library calls CanConvert for every value that it reads

    public override bool CanConvert(Type objectType) => valueTypes.GetOrAdd(objectType, ValueType) is not null;

    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
    {
        if (reader.TokenType == JsonToken.Null) return null;
        if (reader.TokenType != JsonToken.StartObject) throw Unexpected();

        var valueType = valueTypes.GetOrAdd(objectType, ValueType)!;
        var made = objectType.IsInterface ? typeof(Dictionary<,>).MakeGenericType(typeof(TKey), valueType) : objectType;
        var dictionary = (IDictionary)Activator.CreateInstance(made)!;
        while (reader.Read() && reader.TokenType == JsonToken.PropertyName)
        {
            var text = (string)reader.Value!;
            reader.Read();
            var value = serializer.Deserialize(reader, valueType);
            if (TryReadKey(text, out var key)) dictionary.Add(key, value);
        }
        return reader.TokenType == JsonToken.EndObject ? dictionary : throw Unexpected();
    }

    /// <summary>Converts the text of a key. If it returns false, the entry is skipped.</summary>
    protected abstract bool TryReadKey(string text, [NotNullWhen(true)] out TKey? key);

    /// <summary>Returns the type of a dictionary's values, or null if the type is not a dictionary with this type of keys.</summary>
    static Type? ValueType(Type type)
    {
        foreach (var candidate in type.IsInterface ? [type, .. type.GetInterfaces()] : type.GetInterfaces())
            if (candidate.IsGenericType && candidate.GetGenericTypeDefinition() == typeof(IDictionary<,>)
                && candidate.GetGenericArguments() is [var key, var value] && key == typeof(TKey)) return value;
        return null;
    }

    static JsonSerializationException Unexpected() => new("Unexpected token!");
}

/// <summary>Reads dictionaries with player ids as keys. Writing is left to the library.</summary>
public sealed class DictionaryWithPidKeyJsonConverter : DictionaryKeyJsonConverter<Pid>
{
    public override bool CanWrite => false;

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => throw new NotSupportedException();

    protected override bool TryReadKey(string text, out Pid key)
    {
        key = new(text);
        return true;
    }
}
