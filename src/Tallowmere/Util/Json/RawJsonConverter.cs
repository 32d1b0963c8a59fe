using Newtonsoft.Json;

namespace Tallowmere.Util.Json;

/// <summary>For string members that contain JSON: writes the string unchanged as JSON, and reads any JSON value as its text.</summary>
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
