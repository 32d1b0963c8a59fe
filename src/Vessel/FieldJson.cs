using System.Reflection;
using System.Text.Json;

namespace Vessel;

/// <summary>Sets public fields of an object from JSON. Supports strings, numbers, booleans, lists of strings, and colours.</summary>
public static class FieldJson
{
    /// <summary>
    /// Sets the fields that the JSON object names. Ignores keys without a field and values of another type; fields without a key keep their value.
    /// </summary>
    /// <exception cref="JsonException">The text is not a JSON object.</exception>
    public static void Overwrite(object target, string json)
    {
        using var document = JsonDocument.Parse(json);
        if (document.RootElement.ValueKind != JsonValueKind.Object) throw new JsonException("Not a JSON object.");
        foreach (var member in document.RootElement.EnumerateObject())
            if (target.GetType().GetField(member.Name, BindingFlags.Instance | BindingFlags.Public) is { IsInitOnly: false } field
                && TryRead(member.Value, field.FieldType, out var value))
                field.SetValue(target, value);
    }

    static bool TryRead(JsonElement json, Type type, out object? value)
    {
        value = json.ValueKind switch
        {
            JsonValueKind.String when type == typeof(string) => json.GetString(),
            JsonValueKind.String when type == typeof(Color) && Color.TryParse(json.GetString(), out var color) => color,
            JsonValueKind.Object when type == typeof(Color) => new Color(Part(json, "r"), Part(json, "g"), Part(json, "b"), Part(json, "a")),
            JsonValueKind.True or JsonValueKind.False when type == typeof(bool) => json.GetBoolean(),
            JsonValueKind.Number when type == typeof(int) => json.TryGetInt32(out var i) ? i : null,
            JsonValueKind.Number when type == typeof(long) => json.TryGetInt64(out var l) ? l : null,
            JsonValueKind.Number when type == typeof(float) => json.GetSingle(),
            JsonValueKind.Number when type == typeof(double) => json.GetDouble(),
            JsonValueKind.Array when type == typeof(List<string>) && OnlyTexts(json) => json.EnumerateArray().Select(e => e.GetString()).ToList(),
            JsonValueKind.Array when type == typeof(string[]) && OnlyTexts(json) => json.EnumerateArray().Select(e => e.GetString()).ToArray(),
            _ => null,
        };
        return value is not null;
    }

    static bool OnlyTexts(JsonElement list) => list.EnumerateArray().All(e => e.ValueKind == JsonValueKind.String);

    static float Part(JsonElement color, string name) =>
        color.TryGetProperty(name, out var part) && part.ValueKind == JsonValueKind.Number ? part.GetSingle() : name == "a" ? 1 : 0;
}
