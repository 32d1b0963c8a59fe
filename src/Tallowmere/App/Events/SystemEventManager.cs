using Quarro.Core.QLogger;

namespace Tallowmere.App.Events;

/// <summary>
/// The game's event bus. Raised events are queued and delivered once per frame, in their order and including those that listeners raise
/// meanwhile. Use it only on the main thread.
/// </summary>
public sealed class SystemEventManager : BaseManager
{
    readonly List<SystemEvent> pendingSystemEvents = new(16);
    readonly Dictionary<SystemEventType, List<SystemEventListener>> subscriptions = new(16);
    readonly List<SystemEventListener> tmpListeners = new(16);   // a copy for the current event, because listeners may subscribe or unsubscribe meanwhile

    public void RaiseEvent(SystemEventType eventType, object? data = null) => pendingSystemEvents.Add(new(eventType, data));

    /// <summary>Adds a listener. Listeners are called in the order of their subscriptions, and once per subscription.</summary>
    public void Subscribe(SystemEventType eventType, SystemEventListener listener)
    {
        if (!subscriptions.TryGetValue(eventType, out var listeners)) subscriptions[eventType] = listeners = new(4);
        listeners.Add(listener);
    }

    /// <summary>Removes one subscription of a listener, if there is one.</summary>
    public void Unsubscribe(SystemEventType eventType, SystemEventListener listener) =>
        subscriptions.GetValueOrDefault(eventType)?.Remove(listener);

    public void ProcessSystemEvents()
    {
        for (var i = 0; i < pendingSystemEvents.Count; i++) Deliver(pendingSystemEvents[i]);
        pendingSystemEvents.Clear();
    }

    public void CleanUp()
    {
        pendingSystemEvents.Clear();
        subscriptions.Clear();
        tmpListeners.Clear();
    }

    /// <summary>Delivers events from the first frame on, also while the game is loading.</summary>
    protected override void OnUpdate() => ProcessSystemEvents();

    protected override void OnShutdown()
    {
        base.OnShutdown();
        CleanUp();
    }

    void Deliver(SystemEvent systemEvent)
    {
        if (!subscriptions.TryGetValue(systemEvent.EventType, out var listeners)) return;
        tmpListeners.Clear();
        tmpListeners.AddRange(listeners);
        for (var i = 0; i < tmpListeners.Count; i++)
        {
            try { tmpListeners[i].Invoke(systemEvent); }
            catch (Exception failure)
            {
                Log<SystemEventManager>.Error("Caught exception raising System Event {0}, stack={1}", systemEvent.EventType, failure.ToString());
            }
        }
    }
}
