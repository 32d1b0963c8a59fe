using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;

namespace Tallowmere.Rules.Runtime.Statements;

/// <summary>Checks and converts the arguments of statements. Literals are passed as strings, even numbers.</summary>
public static class TQLUtils
{
    /// <summary>Throws if there are fewer arguments than types, or if one is null or of another type; <see cref="object"/> accepts any type.</summary>
    public static void ValidateArgs(List<object?> args, string funcName, params ReadOnlySpan<Type> types)
    {
        if (args.Count < types.Length)
            throw new ArgumentException($"{funcName} requires {types.Length} arguments, recieved only {args.Count}");
        for (var i = 0; i < types.Length; i++)
        {
            if (args[i] is not { } given) throw new ArgumentException($"{funcName} argument #{i + 1} expected type {types[i].Name}, got null instead");
            if (types[i] != typeof(object) && given.GetType() != types[i])
                throw new ArgumentException($"{funcName} argument #{i + 1} expected type {types[i].Name}, got {given.GetType().Name} instead");
        }
    }

    public static int GetInt(object? obj, int defaultValue) => obj switch
    {
        int number => number,
        long number => unchecked((int)number),
        string text => TryGetInt(text, out var number) ? number : throw new FormatException($"'{text}' is no whole number"),
        _ => defaultValue,
    };

    /// <summary>Parses a whole number, independent of the system's language.</summary>
    public static bool TryGetInt(string? text, out int number) => int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out number);

    public static string GetString(object? obj, string defaultValue) => obj as string ?? defaultValue;

    /// <summary>Converts a value to text, independent of the system's language. Null becomes an empty text.</summary>
    public static string Text(object? obj) => Convert.ToString(obj, CultureInfo.InvariantCulture) ?? "";

    /// <summary>Finds the item that belongs to a special tile: the one in its "counter" setting, or the one in its "itemId".</summary>
    public static bool TryGetTileSettingItem(Dictionary<string, object?>? tileDataSettings, [NotNullWhen(true)] out Item? item)
    {
        item = null;
        if (tileDataSettings is null) return false;
        if (tileDataSettings.GetValueOrDefault("counter") is string counter && ModelDatabase.TryGetModel(ItemIdOf(counter), out item)) return true;
        return tileDataSettings.GetValueOrDefault("itemId") is string id && ModelDatabase.TryGetModel(id, out item);
    }

    static string ItemIdOf(string counter)
    {
        if (counter.LastIndexOf('.') <= 0) return counter;
        var parts = counter.Split('.');
        return parts.Length >= 3 ? parts[2] : parts[1];
    }
}
