using System.Globalization;

namespace Quarro.Core.Util;

/// <summary>Converts values to text in the same way on every machine, and parses text with a default for invalid input.</summary>
public static class StringUtil
{
    /// <summary>Returns the value as text in the invariant culture, or the empty string for null.</summary>
    public static string ToStringInvariant(object? o) => o switch
    {
        null => "",
        string text => text,
        double number => NumberText.Of(number),
        float number => NumberText.Of(number),
        IConvertible convertible => convertible.ToString(CultureInfo.InvariantCulture),
        IFormattable formattable => formattable.ToString(null, CultureInfo.InvariantCulture),
        _ => o.ToString(),
    } ?? "";

    public static string ToStringInvariant(IFormattable formattable, string? format) =>
        string.IsNullOrEmpty(format) ? ToStringInvariant(formattable) : formattable.ToString(format, CultureInfo.InvariantCulture);

    /// <summary>Inserts arguments into a pattern. Returns the pattern itself if the arguments do not fit, because messages must not throw.</summary>
    internal static string FormatInvariant(string pattern, params object?[]? args)
    {
        try { return string.Format(InvariantFormat.Instance, pattern, args ?? []); }
        catch (FormatException) { return pattern; }
    }

    public static int ParseInt(string? s, int defaultValue) =>
        int.TryParse(s, NumberStyles.Integer, CultureInfo.CurrentCulture, out var value) ? value : defaultValue;

    public static bool ParseBool(string? s, bool defaultValue) => bool.TryParse(s, out var value) ? value : defaultValue;

    /// <summary>Parses every number format of the invariant culture, such as "1,500.5", "(2.5)" and "1e3".</summary>
    public static float ParseFloat(string? s, float defaultValue) =>
        NumberText.TryParse(s, NumberStyles.Any, out float value) ? value : defaultValue;

    /// <summary>Formats the arguments of a pattern with <see cref="ToStringInvariant(object)"/>.</summary>
    sealed class InvariantFormat : IFormatProvider, ICustomFormatter
    {
        public static readonly InvariantFormat Instance = new();

        public object? GetFormat(Type? formatType) => formatType == typeof(ICustomFormatter) ? this : null;

        public string Format(string? format, object? arg, IFormatProvider? formatProvider) =>
            arg is IFormattable formattable ? ToStringInvariant(formattable, format) : ToStringInvariant(arg);
    }
}
