using System.Globalization;
using System.Numerics;

namespace Quarro.Core.Util;

/// <summary>
/// Numbers as the kit writes and reads them, on every machine: doubles with at most 15 significant digits, floats with 7, so
/// that 0.1 + 0.2 is "0.3" and 1e15 is "1E+15". Request bodies, signatures and saved files depend on these very characters.
/// </summary>
public static class NumberText
{
    /// <summary>Room enough for every text that the <c>TryFormat</c> operations write.</summary>
    public const int MaxLength = 32;

    const string DoubleFormat = "G15", FloatFormat = "G7";

    public static string Of(double value) => value.ToString(DoubleFormat, CultureInfo.InvariantCulture);

    public static string Of(float value) => value.ToString(FloatFormat, CultureInfo.InvariantCulture);

    public static bool TryFormat(double value, Span<char> destination, out int length) =>
        value.TryFormat(destination, out length, DoubleFormat, CultureInfo.InvariantCulture);

    public static bool TryFormat(float value, Span<char> destination, out int length) =>
        value.TryFormat(destination, out length, FloatFormat, CultureInfo.InvariantCulture);

    /// <summary>Reads a number. One beyond the range fails, where .NET gives an infinity; the word "Infinity" is read as such.</summary>
    public static bool TryParse(ReadOnlySpan<char> text, NumberStyles styles, out double value) =>
        double.TryParse(text, styles, CultureInfo.InvariantCulture, out value) && !(double.IsInfinity(value) && HasDigits(text));

    /// <inheritdoc cref="TryParse(ReadOnlySpan{char}, NumberStyles, out double)"/>
    public static bool TryParse(ReadOnlySpan<char> text, NumberStyles styles, out float value) =>
        float.TryParse(text, styles, CultureInfo.InvariantCulture, out value) && !(float.IsInfinity(value) && HasDigits(text));

    /// <summary>Reads a number or raises a format or overflow error. Neither quotes the text, which may be a secret.</summary>
    public static T Parse<T>(ReadOnlySpan<char> text, NumberStyles styles) where T : struct, INumber<T>
    {
        if (T.TryParse(text, styles, CultureInfo.InvariantCulture, out var value))
            return T.IsInfinity(value) && HasDigits(text) ? throw new OverflowException("The number is beyond the range.") : value;

        try { return T.Parse(text, styles, CultureInfo.InvariantCulture); }   // to learn which of the two errors it is
        catch (FormatException) { throw new FormatException("The text is not a number."); }
    }

    static bool HasDigits(ReadOnlySpan<char> text) => text.ContainsAnyInRange('0', '9');
}
