using Newtonsoft.Json;

namespace Tallowmere.Util.Json;

/// <summary>Reads values of type object as dictionaries, lists, strings and numbers, at any depth, instead of as the library's own JSON types.</summary>
public sealed class GenericCollectionConverter : JsonConverter
{
    public override bool CanConvert(Type objectType) => objectType == typeof(object);

    public override bool CanWrite => false;

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) { }

    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
    {
        object? collection = reader.TokenType switch
        {
            JsonToken.StartObject => new Dictionary<string, object?>(),
            JsonToken.StartArray => new List<object?>(),
            _ => null,
        };
        if (collection is null) return reader.Value;
        serializer.Populate(reader, collection);
        return collection;
    }
}
