namespace Tallowmere.App.Events;

/// <summary>Something that happened in the game, and what there is to know about it.</summary>
public readonly record struct SystemEvent(SystemEventType EventType, object? Data);

/// <summary>Told of events. Two listeners of the same operation on the same object are equal, so a fresh one unsubscribes.</summary>
public delegate void SystemEventListener(SystemEvent systemEvent);
