/*
 * Converts items and item amounts to plain JSON strings and back for Newtonsoft.Json. An item is
 * looked up by its written Name through ItemExtensions.TryParse, while an amount goes out through
 * ToString and must be readable by ItemAmount.FromToString, so a change to either text form
 * affects stored data.
 */
using Newtonsoft.Json;
using Tallowmere.Progress.Items;

namespace Tallowmere.Util.Json;

/// <summary>An item as its id. Reads a whole item object too.</summary>
public sealed class ItemJsonConverter : JsonConverter
{
    /// <summary>
    /// Looks one level up only: a direct subclass of Item matches, a subclass of that subclass does
    /// not.
    /// </summary>
    public override bool CanConvert(Type objectType) => objectType == typeof(Item) || objectType.BaseType == typeof(Item);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => writer.WriteValue(((Item)value!).Name);

    /// <summary>
    /// An id that TryParse rejects becomes null instead of an error. Whole objects go to a separate
    /// serializer, because the one passed in would call this converter again for the same token if
    /// it is registered there.
    /// </summary>
    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) => reader.TokenType switch
    {
        JsonToken.Null => null,
        JsonToken.String => ItemExtensions.TryParse((string)reader.Value!, out var item) ? item : null,
        _ => (Item?)JsonUtils.CreateItemSerializer().Deserialize(reader, objectType),
    };
}

/// <summary>An item amount as its text.</summary>
public sealed class ItemAmountJsonConverter : JsonConverter
{
    public override bool CanConvert(Type objectType) => objectType == typeof(ItemAmount);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => writer.WriteValue(value!.ToString());

    public override object ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) =>
        reader.TokenType == JsonToken.String
            ? ItemAmount.FromToString((string)reader.Value!)
            : throw new JsonSerializationException("Unexpected token to parse ItemAmount from json!");
}
