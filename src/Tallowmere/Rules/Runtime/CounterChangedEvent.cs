namespace Tallowmere.Rules.Runtime;

/// <summary>What listeners are told when a counter was written, whether or not its value changed.</summary>
public readonly record struct CounterChangedEvent(CounterPath path, int prevValue, int newValue);
