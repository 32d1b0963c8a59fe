using System.Diagnostics.CodeAnalysis;

namespace Tallowmere.Progress;

/// <summary>A JSON object without a fixed set of members. Its values have the types that the parser gave them.</summary>
public class JsonDataDictionary : Dictionary<string, object?>
{
    public bool TryGetValueAs<T>(string key, [NotNullWhen(true)] out T? value)
    {
        value = default;
        if (!TryGetValue(key, out var found) || found is not T typed) return false;
        value = typed;
        return true;
    }

    /// <summary>Reads a whole number. A number outside the range of an int becomes <see cref="int.MaxValue"/>.</summary>
    public bool TryGetValueAsInt32Safe(string key, out int value)
    {
        (var isNumber, value) = GetValueOrNull(key) switch
        {
            int number => (true, number),
            long number => (true, number is >= int.MinValue and <= int.MaxValue ? (int)number : int.MaxValue),
            _ => (false, 0),
        };
        return isNumber;
    }

    public bool TryGetValueAsFloatSafe(string key, out float value)
    {
        (var isNumber, value) = GetValueOrNull(key) switch
        {
            float number => (true, number),
            double number => (true, float.IsInfinity((float)number) ? float.MaxValue : (float)number),
            int number => (true, number),
            long number => (true, number),
            decimal number => (true, (float)number),
            _ => (false, 0f),
        };
        return isNumber;
    }

    object? GetValueOrNull(string key) => TryGetValue(key, out var value) ? value : null;
}
