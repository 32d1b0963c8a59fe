namespace Tallowmere.Rules.Runtime;

/// <summary>The ways of comparing a counter with a number, as content writes them.</summary>
static class Comparison
{
    /// <summary>Whether the comparison holds, or null when there is no such comparison.</summary>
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
