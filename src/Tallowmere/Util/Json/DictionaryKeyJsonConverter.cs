using System.Collections;
using System.Collections.Concurrent;
using System.Diagnostics.CodeAnalysis;
using Newtonsoft.Json;
using Quarro.Qdk.Services.Common;

namespace Tallowmere.Util.Json;

/// <summary>Reads JSON objects into dictionaries whose keys are no texts.</summary>
public abstract class DictionaryKeyJsonConverter<TKey> : JsonConverter where TKey : notnull
{
    static readonly ConcurrentDictionary<Type, Type?> valueTypes = [];   // the library asks again for every value that it reads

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

    /// <summary>False leaves the entry out.</summary>
    protected abstract bool TryReadKey(string text, [NotNullWhen(true)] out TKey? key);

    /// <summary>The type of the values, for a dictionary with the right keys.</summary>
    static Type? ValueType(Type type)
    {
        foreach (var candidate in type.IsInterface ? [type, .. type.GetInterfaces()] : type.GetInterfaces())
            if (candidate.IsGenericType && candidate.GetGenericTypeDefinition() == typeof(IDictionary<,>)
                && candidate.GetGenericArguments() is [var key, var value] && key == typeof(TKey)) return value;
        return null;
    }

    static JsonSerializationException Unexpected() => new("Unexpected token!");
}

/// <summary>Dictionaries by player id. The library writes them well by itself.</summary>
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
