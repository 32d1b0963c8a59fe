using System.Diagnostics.CodeAnalysis;
using System.Globalization;

namespace Quarro.Core.Util;

/// <summary>
/// Converts the plain values of parsed JSON. Numbers are rounded to the nearest integer, and halves to the even one; strings are read in
/// the invariant culture; null becomes 0, false or the empty string. Values that cannot be converted throw a format, overflow or cast
/// exception.
/// </summary>
static class PlainValue
{
    static readonly CultureInfo culture = CultureInfo.InvariantCulture;

    static readonly Dictionary<Type, Delegate> conversions = new()
    {
        [typeof(object)] = static (object? value) => value,
        [typeof(int)] = ToInt,
        [typeof(long)] = ToLong,
        [typeof(bool)] = ToBool,
        [typeof(double)] = ToDouble,
        [typeof(float)] = ToFloat,
        [typeof(string)] = (Func<object?, string>)StringUtil.ToStringInvariant,
    };

    public static int ToInt(object? value) => value is string text ? NumberText.Parse<int>(text, NumberStyles.Integer) : Convert.ToInt32(value, culture);

    public static long ToLong(object? value) => value is string text ? NumberText.Parse<long>(text, NumberStyles.Integer) : Convert.ToInt64(value, culture);

    public static double ToDouble(object? value) => value is string text ? NumberText.Parse<double>(text, FloatStyles) : Convert.ToDouble(value, culture);

    public static float ToFloat(object? value) => value is string text ? NumberText.Parse<float>(text, FloatStyles) : Convert.ToSingle(value, culture);

    public static decimal ToDecimal(object? value) => value is string text ? NumberText.Parse<decimal>(text, NumberStyles.Number) : Convert.ToDecimal(value, culture);

    public static bool ToBool(object? value)
    {
        if (value is not string text) return Convert.ToBoolean(value, culture);

        return bool.TryParse(text, out var truth) ? truth : throw new FormatException("The text is neither true nor false.");
    }

    const NumberStyles FloatStyles = NumberStyles.Float | NumberStyles.AllowThousands;

    /// <summary>Converts to one of the types in <see cref="conversions"/>. For any other type, the value must already be of that type.</summary>
    /// <param name="value">The value.</param>
    /// <param name="throwOnError">Whether a failed conversion throws. A value of a wrong type never does.</param>
    /// <param name="result">The converted value.</param>
    public static bool TryConvert<T>(object? value, bool throwOnError, [MaybeNullWhen(false)] out T result)
    {
        if (Conversion<T>.Function is { } convert)
        {
            if (!throwOnError) return TryConvert(value, convert, out result);

            result = convert(value);
            return true;
        }

        result = value is T typed ? typed : default;
        return value is T;
    }

    public static bool TryConvert<T>(object? value, Func<object?, T> convert, [MaybeNullWhen(false)] out T result)
    {
        try
        {
            result = convert(value);
            return true;
        }
        catch (Exception e) when (e is FormatException or OverflowException or InvalidCastException)
        {
            result = default;
            return false;
        }
    }

    static class Conversion<T>
    {
        public static readonly Func<object?, T>? Function = (Func<object?, T>?)conversions.GetValueOrDefault(typeof(T));
    }
}
