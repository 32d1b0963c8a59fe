namespace Tallowmere.Rules.Runtime;

/// <summary>The data of the system event OnCounterSet, which is raised whenever a counter is written, even if its value stays the same.</summary>
public readonly record struct CounterChangedEvent(CounterPath path, int prevValue, int newValue);
