using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Quarro.Core.Util;

namespace Tallowmere.Util.Json;

/// <summary>Writes and reads an error as the text of its value and its message. The error that caused it is left out.</summary>
public sealed class ErrorInfoJsonConverter : JsonConverter
{
    public override bool CanConvert(Type objectType) => objectType == typeof(ErrorInfo);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => Write(writer, (ErrorInfo)value!);

    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
    {
        if (reader.TokenType == JsonToken.Null) return null;
        var json = JObject.Load(reader);
        return new ErrorInfo((string?)json["error"], (string?)json["message"]);
    }

    internal static void Write(JsonWriter writer, ErrorInfo info)
    {
        writer.WriteStartObject();
        writer.WritePropertyName("error");
        writer.WriteValue(info.Error?.ToString());
        writer.WritePropertyName("message");
        writer.WriteValue(info.Message);
        writer.WriteEndObject();
    }
}

/// <summary>
/// Does the same as <see cref="ErrorInfoJsonConverter"/> for errors with an enum value. An unknown name, which a newer back end may send,
/// is read as the first value of the enum.
/// </summary>
public sealed class GenericErrorInfoJsonConverter : JsonConverter
{
    public override bool CanConvert(Type objectType) => objectType.IsGenericType && objectType.GetGenericTypeDefinition() == typeof(ErrorInfo<>);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer)
    {
        ErrorType(value!.GetType());
        ErrorInfoJsonConverter.Write(writer, (ErrorInfo)value);
    }

    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
    {
        if (reader.TokenType == JsonToken.Null) return null;
        var errors = ErrorType(objectType);
        var json = JObject.Load(reader);
        var name = (string?)(json["error"] ?? throw new JsonSerializationException("Error information without an error."));
        var error = name is not null && Enum.GetNames(errors).Contains(name) ? Enum.Parse(errors, name) : Enum.GetValues(errors).GetValue(0);
        return Activator.CreateInstance(objectType, error, (string?)json["message"], null, null);
    }

    static Type ErrorType(Type infoType)
    {
        var type = infoType.GetGenericArguments()[0];
        return type.IsEnum ? type : throw new NotSupportedException($"Non-enum error types ({type.Name}) are not supported.");
    }
}
