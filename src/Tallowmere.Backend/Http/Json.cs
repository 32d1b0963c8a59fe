using System.Globalization;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tallowmere.Backend.Http;

/// <summary>Reads members of JSON objects as clients write them: numbers and booleans may also be texts.</summary>
static class Json
{
    /// <summary>Writes the letters of all languages without escaping them.</summary>
    public static readonly JsonSerializerOptions Plain = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public static string? Text(this JsonNode? node) => node switch
    {
        null => null,
        JsonValue value => value.TryGetValue<string>(out var text) ? text : value.ToJsonString(),
        _ => throw Refusal.Malformed("A text is expected, not an object or a list."),
    };

    public static string? Text(this JsonObject json, string name) => json[name].Text();

    /// <summary>Returns a text that must not be missing.</summary>
    public static string RequireText(this JsonObject json, string name) =>
        json.Text(name) ?? throw Refusal.Malformed($"\"{name}\" is missing.");

    public static long? Number(this JsonNode? node) => node.Text() switch
    {
        null or "" => null,
        var text when long.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var number) => number,
        _ => throw Refusal.Malformed("A whole number is expected."),
    };

    public static long? Number(this JsonObject json, string name) => json[name].Number();

    public static bool? Flag(this JsonObject json, string name) => json.Text(name) switch
    {
        null => null,
        "true" or "1" => true,
        "false" or "0" => false,
        _ => throw Refusal.Malformed($"\"{name}\" is neither true nor false."),
    };

    public static JsonObject? Object(this JsonObject json, string name) => json[name] switch
    {
        null => null,
        JsonObject found => found,
        _ => throw Refusal.Malformed($"\"{name}\" is not an object."),
    };

    public static JsonArray List(this JsonObject json, string name) =>
        json[name] as JsonArray ?? throw Refusal.Malformed($"\"{name}\" is not a list.");
}
