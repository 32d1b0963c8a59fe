namespace Tallowmere.App.Events;

/// <summary>An event on the game's event bus. Its data depends on the type and may be null.</summary>
public readonly record struct SystemEvent(SystemEventType EventType, object? Data);

/// <summary>Receives events. Two delegates of the same method on the same object are equal, so a new one can be used to unsubscribe.</summary>
public delegate void SystemEventListener(SystemEvent systemEvent);
