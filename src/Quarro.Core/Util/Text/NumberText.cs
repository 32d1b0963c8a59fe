using System.Globalization;
using System.Numerics;

namespace Quarro.Core.Util;

/// <summary>
/// Converts numbers to text and back, in the same way on every machine: doubles with at most 15 significant digits, floats with 7, so that
/// 0.1 + 0.2 is "0.3" and 1e15 is "1E+15". Request bodies, signatures and saved files depend on this format.
/// </summary>
public static class NumberText
{
    /// <summary>A buffer size that is sufficient for every text that the <c>TryFormat</c> methods write.</summary>
    public const int MaxLength = 32;

    const string DoubleFormat = "G15";
    const string FloatFormat = "G7";

    public static string Of(double value) => value.ToString(DoubleFormat, CultureInfo.InvariantCulture);

    public static string Of(float value) => value.ToString(FloatFormat, CultureInfo.InvariantCulture);

    public static bool TryFormat(double value, Span<char> destination, out int length) =>
        value.TryFormat(destination, out length, DoubleFormat, CultureInfo.InvariantCulture);

    public static bool TryFormat(float value, Span<char> destination, out int length) =>
        value.TryFormat(destination, out length, FloatFormat, CultureInfo.InvariantCulture);

    /// <summary>Parses a number. A number that is out of range fails, while .NET would return infinity; the word "Infinity" is accepted.</summary>
    public static bool TryParse(ReadOnlySpan<char> text, NumberStyles styles, out double value) =>
        double.TryParse(text, styles, CultureInfo.InvariantCulture, out value) && !(double.IsInfinity(value) && HasDigits(text));

    /// <inheritdoc cref="TryParse(ReadOnlySpan{char}, NumberStyles, out double)"/>
    public static bool TryParse(ReadOnlySpan<char> text, NumberStyles styles, out float value) =>
        float.TryParse(text, styles, CultureInfo.InvariantCulture, out value) && !(float.IsInfinity(value) && HasDigits(text));

    /// <summary>Parses a number, or throws a format or overflow exception. Their messages do not contain the text, which may be a secret.</summary>
    public static T Parse<T>(ReadOnlySpan<char> text, NumberStyles styles) where T : struct, INumber<T>
    {
        if (T.TryParse(text, styles, CultureInfo.InvariantCulture, out var value))
            return T.IsInfinity(value) && HasDigits(text) ? throw new OverflowException("The number is beyond the range.") : value;

        try { return T.Parse(text, styles, CultureInfo.InvariantCulture); }   // throws the exception that fits: format or overflow
        catch (FormatException) { throw new FormatException("The text is not a number."); }
    }

    static bool HasDigits(ReadOnlySpan<char> text) => text.ContainsAnyInRange('0', '9');
}
