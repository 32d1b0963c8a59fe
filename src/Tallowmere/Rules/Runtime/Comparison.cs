namespace Tallowmere.Rules.Runtime;

/// <summary>Compares numbers with the operators that content uses, such as "&gt;=".</summary>
static class Comparison
{
    /// <summary>Returns the result of the comparison, or null if the operator is unknown.</summary>
    public static bool? Holds(int value, string check, int other) => check switch
    {
        "==" => value == other,
        "!=" or "<>" => value != other,
        "<" => value < other,
        "<=" => value <= other,
        ">" => value > other,
        ">=" => value >= other,
        _ => null,
    };
}
