using Newtonsoft.Json;

namespace Tallowmere.Util.Json;

/// <summary>Writes the player's counters directly, without looking up a converter for each. There are thousands, and they are written within a frame.</summary>
public sealed class CountersJsonConverter : JsonConverter<Dictionary<string, int>>
{
    public override bool CanRead => false;

    public override void WriteJson(JsonWriter writer, Dictionary<string, int>? value, JsonSerializer serializer)
    {
        writer.WriteStartObject();
        foreach (var (name, count) in value!)
        {
            writer.WritePropertyName(name);
            writer.WriteValue(count);
        }
        writer.WriteEndObject();
    }

    public override Dictionary<string, int> ReadJson(JsonReader reader, Type objectType, Dictionary<string, int>? existingValue, bool hasExistingValue, JsonSerializer serializer) =>
        throw new NotSupportedException("Counters are read by the default converter.");
}
