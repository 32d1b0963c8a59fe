using System.Globalization;

namespace Quarro.Core.Util;

/// <summary>Texts that are the same on every machine, and readers that answer with a default where there is nothing to read.</summary>
public static class StringUtil
{
    /// <summary>The value as text, whatever the machine's language; the empty text for none.</summary>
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

    /// <summary>Fills a pattern in. Gives the bare pattern where the arguments do not fit it: messages must not fail.</summary>
    internal static string FormatInvariant(string pattern, params object?[]? args)
    {
        try { return string.Format(InvariantFormat.Instance, pattern, args ?? []); }
        catch (FormatException) { return pattern; }
    }

    public static int ParseInt(string? s, int defaultValue) =>
        int.TryParse(s, NumberStyles.Integer, CultureInfo.CurrentCulture, out var value) ? value : defaultValue;

    public static bool ParseBool(string? s, bool defaultValue) => bool.TryParse(s, out var value) ? value : defaultValue;

    /// <summary>Reads every form of the invariant culture: "1,500.5", "(2.5)", "1e3".</summary>
    public static float ParseFloat(string? s, float defaultValue) =>
        NumberText.TryParse(s, NumberStyles.Any, out float value) ? value : defaultValue;

    /// <summary>Has patterns write their arguments as everything else here does.</summary>
    sealed class InvariantFormat : IFormatProvider, ICustomFormatter
    {
        public static readonly InvariantFormat Instance = new();

        public object? GetFormat(Type? formatType) => formatType == typeof(ICustomFormatter) ? this : null;

        public string Format(string? format, object? arg, IFormatProvider? formatProvider) =>
            arg is IFormattable formattable ? ToStringInvariant(formattable, format) : ToStringInvariant(arg);
    }
}
