namespace Tallowmere.Rules.Runtime;

/// <summary>
/// The parts of a counter's name: "system.totalStars", "player.inventory.e_item_hint". A name without a dot belongs to
/// the level.
/// </summary>
public readonly record struct CounterPath(string[] Path)
{
    public string? NameSpace => Part(0);
    public string? Class => Part(1);
    public string? SubClass => Part(2);

    public static CounterPath FromString(string counterName)
    {
        var parts = counterName.Split('.');
        return new(parts.Length == 1 ? ["level", parts[0]] : parts);
    }

    string? Part(int index) => index < Path.Length ? Path[index] : null;

    public override string ToString() => $"{NameSpace}.{Class}.{SubClass}";
}

/// <summary>What listeners are told when a counter was written, whether or not its value changed.</summary>
public readonly record struct CounterChangedEvent(CounterPath path, int prevValue, int newValue);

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

/// <summary>A condition on one of the player's lasting counters.</summary>
public class CounterCheck
{
    /// <summary>The counter's name without "system.".</summary>
    public string counterName = "";
    public string check = "";
    public int value;

    public bool evaluate(ICounterProvider counterProvider) =>
        Comparison.Holds(counterProvider.getCounter("system." + counterName), check, value)
        ?? throw new ArgumentException($"Check for {counterName} type {check} value {value} malformed.");
}
