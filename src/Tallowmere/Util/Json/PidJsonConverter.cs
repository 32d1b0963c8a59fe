using System.Globalization;
using Newtonsoft.Json;
using Quarro.Qdk.Services.Common;

namespace Tallowmere.Util.Json;

/// <summary>A player id as a text of digits. Reads a number too; anything that is no player id gives the empty one.</summary>
public sealed class PidJsonConverter : JsonConverter
{
    public override bool CanConvert(Type objectType) => objectType == typeof(Pid);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => writer.WriteValue(value!.ToString());

    public override object ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) => Read(reader) ?? default;

    internal static Pid? Read(JsonReader reader)
    {
        reader.Skip();   // past an object or a list, which is no player id either
        return reader.TokenType is JsonToken.String or JsonToken.Integer
            && long.TryParse(Convert.ToString(reader.Value, CultureInfo.InvariantCulture), NumberStyles.Integer, CultureInfo.InvariantCulture, out var value)
            && value > 0
                ? new Pid(value)
                : null;
    }
}

/// <summary>As <see cref="PidJsonConverter"/>; anything that is no player id gives none.</summary>
public sealed class NullablePidJsonConverter : JsonConverter
{
    public override bool CanConvert(Type objectType) => objectType == typeof(Pid?);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => writer.WriteValue(value?.ToString());

    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) => PidJsonConverter.Read(reader);
}
