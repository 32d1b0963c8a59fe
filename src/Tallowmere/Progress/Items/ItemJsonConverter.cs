using System.Collections;
using System.Diagnostics.CodeAnalysis;
using Newtonsoft.Json;
using Quarro.Core.QLogger;
using Tallowmere.Util.Json;

namespace Tallowmere.Progress.Items;

/// <summary>Writes an item as its id. Reads ids and whole item objects.</summary>
public sealed class ItemJsonConverter : JsonConverter
{
    public override bool CanConvert(Type objectType) => objectType == typeof(Item) || objectType.BaseType == typeof(Item);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => writer.WriteValue(((Item)value!).Name);

    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) => reader.TokenType switch
    {
        JsonToken.Null => null,
        JsonToken.String => ItemExtensions.TryParse((string)reader.Value!, out var item) ? item : null,
        _ => (Item?)JsonUtils.CreateItemSerializer().Deserialize(reader, objectType),
    };
}

/// <summary>Writes an item amount as text, such as "e_item_coin:5".</summary>
public sealed class ItemAmountJsonConverter : JsonConverter
{
    public override bool CanConvert(Type objectType) => objectType == typeof(ItemAmount);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => writer.WriteValue(value!.ToString());

    public override object ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) =>
        reader.TokenType == JsonToken.String
            ? ItemAmount.FromToString((string)reader.Value!)
            : throw new JsonSerializationException("Unexpected token to parse ItemAmount from json!");
}

/// <summary>Writes dictionaries whose keys are items, with the items' ids as keys. Skips unknown ids when reading.</summary>
public sealed class DictionaryWithItemKeyJsonConverter : DictionaryKeyJsonConverter<Item>
{
    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer)
    {
        writer.WriteStartObject();
        foreach (DictionaryEntry entry in (IDictionary)value!)
        {
            writer.WritePropertyName(((Item)entry.Key).Name!);
            serializer.Serialize(writer, entry.Value);
        }
        writer.WriteEndObject();
    }

    protected override bool TryReadKey(string text, [NotNullWhen(true)] out Item? key)
    {
        if (ItemExtensions.TryParse(text, out key)) return true;
        Log<DictionaryWithItemKeyJsonConverter>.Error($"Failed to JsonConvert item description: {text}");
        return false;
    }
}
