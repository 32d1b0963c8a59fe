using Newtonsoft.Json;

namespace Tallowmere.Util.Json;

/// <summary>Writes counters without asking for each how it is written: there are thousands, and the game waits for them.</summary>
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
        throw new NotSupportedException("They are read like everything else.");
}
