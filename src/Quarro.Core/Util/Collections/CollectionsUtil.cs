using System.Diagnostics.CodeAnalysis;
using Quarro.Core.ErrorHandling;

namespace Quarro.Core.Util;

/// <summary>
/// Reads members of parsed JSON objects as the type that the caller needs. If a member is missing, null or cannot be converted, the getters
/// return the caller's default, null (<c>Nullable</c>) or a new empty collection (<c>OrDefault</c>), or throw (<c>OrThrow</c>).
/// </summary>
public static partial class CollectionsUtil
{
    [return: NotNullIfNotNull(nameof(defaultValue))]
    public static object? GetObject(IDictionary<string, object?> dict, string key, object? defaultValue) =>
        TryFind(dict, key, out var value) ? value : defaultValue;

    public static long GetLong(IDictionary<string, object?> dict, string key, long defaultValue) => GetNullableLong(dict, key) ?? defaultValue;

    public static int GetInt(IDictionary<string, object?> dict, string key, int defaultValue) => GetNullableInt(dict, key) ?? defaultValue;

    public static double GetDouble(IDictionary<string, object?> dict, string key, double defaultValue) => Find(dict, key, PlainValue.ToDouble) ?? defaultValue;

    public static float GetFloat(IDictionary<string, object?> dict, string key, float defaultValue) => (float)GetDouble(dict, key, defaultValue);

    public static bool GetBool(IDictionary<string, object?> dict, string key, bool defaultValue) => GetNullableBool(dict, key) ?? defaultValue;

    public static decimal GetDecimal(IDictionary<string, object?> dict, string key, decimal defaultValue) => Find(dict, key, PlainValue.ToDecimal) ?? defaultValue;

    [return: NotNullIfNotNull(nameof(defaultValue))]
    public static string? GetString<T>(IDictionary<string, T> dict, string key, string? defaultValue) =>
        TryFind(dict, key, out var value) ? StringUtil.ToStringInvariant(value) : defaultValue;

    [return: NotNullIfNotNull(nameof(defaultValue))]
    public static Dictionary<string, object?>? GetDictionary(IDictionary<string, object?> dict, string key, Dictionary<string, object?>? defaultValue) =>
        GetOrDefault(dict, key, defaultValue);

    /// <summary>Returns the member if it is of this type, without converting it.</summary>
    [return: NotNullIfNotNull(nameof(defaultValue))]
    public static T? GetOrDefault<T>(IDictionary<string, object?> dict, string key, T? defaultValue) =>
        TryFind(dict, key, out var value) && value is T typed ? typed : defaultValue;

    /// <summary>Returns the elements in a new list, without those that cannot be converted.</summary>
    [return: NotNullIfNotNull(nameof(defaultValue))]
    public static List<T>? GetList<T>(IDictionary<string, object?> dict, string key, List<T>? defaultValue) =>
        TryFind(dict, key, out var value) && value is List<object?> list ? ListObjectToListT<T>(list, throwOnError: false) : defaultValue;

    public static long? GetNullableLong(IDictionary<string, object?> dict, string key) => Find(dict, key, PlainValue.ToLong);

    public static int? GetNullableInt(IDictionary<string, object?> dict, string key) => Find(dict, key, PlainValue.ToInt);

    public static bool? GetNullableBool(IDictionary<string, object?> dict, string key) => Find(dict, key, PlainValue.ToBool);

    public static Dictionary<string, object?> GetDictionaryOrDefault(IDictionary<string, object?> dict, string key) => GetDictionary(dict, key, null) ?? [];

    /// <summary>Returns a copy whose values are all of one type. Throws if one of them is not.</summary>
    public static Dictionary<string, T> GetDictionaryOrDefault<T>(IDictionary<string, object?> dict, string key) =>
        MapValues(GetDictionaryOrDefault(dict, key), static value => (T)value!);

    public static List<T> GetListOrDefault<T>(IDictionary<string, object?> dict, string key) => GetList<T>(dict, key, null) ?? [];

    /// <summary>Returns the member, or throws if it is missing, null or of another type. Returns the type's default if the key is null.</summary>
    public static T GetObjectOrThrow<T>(IDictionary<string, object?> dict, string key)
    {
        if (!Preconditions.NotNull(key)) return default!;
        if (!dict.TryGetValue(key, out var value)) throw new Exception("The given dictionary does not have an entry for " + key);

        return value switch
        {
            null => throw new Exception($"The value for {key} in the dictionary was null."),
            T typed => typed,
            _ => throw new Exception($"The value for {key} is not of type {typeof(T).FullName}: {Beginning(value)}, actual type: {value.GetType().FullName}"),
        };
    }

    public static long GetLongOrThrow(IDictionary<string, object?> dict, string key) => PlainValue.ToLong(GetObjectOrThrow<object?>(dict, key));

    public static int GetIntOrThrow(IDictionary<string, object?> dict, string key) => PlainValue.ToInt(GetObjectOrThrow<object?>(dict, key));

    public static double GetDoubleOrThrow(IDictionary<string, object?> dict, string key) => PlainValue.ToDouble(GetObjectOrThrow<object?>(dict, key));

    public static float GetFloatOrThrow(IDictionary<string, object?> dict, string key) => (float)GetDoubleOrThrow(dict, key);

    public static bool GetBoolOrThrow(IDictionary<string, object?> dict, string key) => PlainValue.ToBool(GetObjectOrThrow<object?>(dict, key));

    public static decimal GetDecimalOrThrow(IDictionary<string, object?> dict, string key) => PlainValue.ToDecimal(GetObjectOrThrow<object?>(dict, key));

    public static string GetStringOrThrow(IDictionary<string, object?> dict, string key) => StringUtil.ToStringInvariant(GetObjectOrThrow<object?>(dict, key));

    public static Dictionary<string, object?> GetDictionaryOrThrow(IDictionary<string, object?> dict, string key) =>
        GetObjectOrThrow<Dictionary<string, object?>>(dict, key);

    /// <summary>
    /// Returns the elements in a new list. Throws if a conversion fails. For a type without a conversion, elements of other types are left
    /// out.
    /// </summary>
    public static List<T> GetListOrThrow<T>(IDictionary<string, object?> dict, string key) =>
        ListObjectToListT<T>(GetObjectOrThrow<List<object?>>(dict, key), throwOnError: true);

    /// <summary>Calls the action with every member that is not null and can be converted.</summary>
    public static void SafeForEach<T>(IDictionary<string, object?> dict, Action<string, T> predicate)
    {
        if (!Preconditions.NotNull(predicate)) return;

        foreach (var (key, value) in dict)
            if (value is not null && PlainValue.TryConvert<T>(value, throwOnError: false, out var converted)) predicate(key, converted);
    }

    /// <summary>Calls the action with every element that is not null and can be converted, including those that it appends to the list.</summary>
    public static void SafeForEach<T>(List<object?> list, Action<T> predicate)
    {
        if (!Preconditions.NotNull(predicate)) return;

        for (var i = 0; i < list.Count; i++)
            if (list[i] is { } value && PlainValue.TryConvert<T>(value, throwOnError: false, out var converted)) predicate(converted);
    }

    static bool TryFind<T>(IDictionary<string, T> dict, string key, [NotNullWhen(true)] out T? value)
    {
        value = default;
        return Preconditions.NotNull(key) && dict.TryGetValue(key, out value) && value is not null;
    }

    static T? Find<T>(IDictionary<string, object?> dict, string key, Func<object?, T> convert) where T : struct =>
        TryFind(dict, key, out var value) && PlainValue.TryConvert(value, convert, out var converted) ? converted : null;

    [return: NotNullIfNotNull(nameof(objList))]
    static List<T>? ListObjectToListT<T>(List<object?>? objList, bool throwOnError)
    {
        if (objList is null) return null;

        var elements = new List<T>(objList.Count);
        foreach (var value in objList)
            if (PlainValue.TryConvert<T>(value, throwOnError, out var converted)) elements.Add(converted);
        return elements;
    }

    // Returns only the first characters, because exceptions are logged and the value may be a password.
    static string Beginning(object value)
    {
        var text = StringUtil.ToStringInvariant(value);
        return text.Length > 3 ? text[..3] + "..." : text;
    }
}
