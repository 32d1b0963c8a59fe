using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>Passes items to the main thread. Items from that thread are handled at once, those from other threads in order in the next frame.</summary>
public abstract class MainThreadScript<T> : Component
{
    readonly Lock lockObj = new();
    Queue<T> writeQueue = new();   // filled by other threads, under the lock
    Queue<T> readQueue = new();    // only used by the main thread

    public Thread? VesselThread { get; set; }

    /// <summary>Whether the caller is on the main thread. Set it to true to make the current thread the main thread.</summary>
    public bool IsVesselThread
    {
        get => Thread.CurrentThread == VesselThread;
        set => VesselThread = value ? Thread.CurrentThread : null;
    }

    /// <summary>Whether the component belongs to the current scene.</summary>
    public bool IsInCurrentScene => Object.Scene == Scene.Current;

    protected abstract void Handle(T item);

    protected void Add(T item)
    {
        if (IsVesselThread) Handle(item);
        else lock (lockObj) writeQueue.Enqueue(item);
    }

    /// <summary>Handles the queued items. Items that other threads add meanwhile wait for the next call.</summary>
    protected void Drain()
    {
        lock (lockObj)
        {
            if (writeQueue.Count > 0 && readQueue.Count == 0) (writeQueue, readQueue) = (readQueue, writeQueue);
        }
        while (readQueue.TryDequeue(out var item)) Handle(item);
    }

    protected override void OnUpdate() => Drain();
}
