using System.Globalization;
using Newtonsoft.Json;
using Quarro.Qdk.Services.Common;

namespace Tallowmere.Util.Json;

/// <summary>Writes a player id as a string of digits, and reads such a string or a number. Anything else is read as the empty id.</summary>
public sealed class PidJsonConverter : JsonConverter
{
    public override bool CanConvert(Type objectType) => objectType == typeof(Pid);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => writer.WriteValue(value!.ToString());

    public override object ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) => Read(reader) ?? default;

    internal static Pid? Read(JsonReader reader)
    {
        reader.Skip();   // skips a whole object or array, which is not a player id
        return reader.TokenType is JsonToken.String or JsonToken.Integer
            && long.TryParse(Convert.ToString(reader.Value, CultureInfo.InvariantCulture), NumberStyles.Integer, CultureInfo.InvariantCulture, out var value)
            && value > 0
                ? new Pid(value)
                : null;
    }
}

/// <summary>Does the same as <see cref="PidJsonConverter"/>, but reads anything that is not a player id as null.</summary>
public sealed class NullablePidJsonConverter : JsonConverter
{
    public override bool CanConvert(Type objectType) => objectType == typeof(Pid?);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => writer.WriteValue(value?.ToString());

    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) => PidJsonConverter.Read(reader);
}
