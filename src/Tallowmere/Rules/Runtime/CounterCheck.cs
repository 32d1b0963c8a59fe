namespace Tallowmere.Rules.Runtime;

/// <summary>A condition on one of the player's "system" counters, which are saved.</summary>
public class CounterCheck
{
    /// <summary>The counter's name without "system.".</summary>
    public string counterName = "";
    public string check = "";
    public int value;

    public bool evaluate(ICounterProvider counterProvider) =>
        Comparison.Holds(counterProvider.getCounter("system." + counterName), check, value)
        ?? throw new ArgumentException(FormattableString.Invariant($"Check for {counterName} type {check} value {value} malformed."));
}
