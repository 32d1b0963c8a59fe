using Newtonsoft.Json;

namespace Tallowmere.Util.Json;

/// <summary>A text member that holds JSON: written as it stands, read as the text of whatever value is there.</summary>
public sealed class RawJsonConverter : JsonConverter
{
    public override bool CanConvert(Type objectType) => objectType == typeof(string);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => writer.WriteRawValue((string?)value);

    public override object ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
    {
        using var text = new StringWriter(reader.Culture);
        using var writer = new JsonTextWriter(text);
        writer.WriteToken(reader);
        return text.ToString();
    }
}
