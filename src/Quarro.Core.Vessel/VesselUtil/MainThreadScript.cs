using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>
/// Brings items to the main thread: its own are handled at once, those of other threads, in order, with the next frame.
/// </summary>
public abstract class MainThreadScript<T> : Component
{
    readonly Lock lockObj = new();
    Queue<T> writeQueue = new();   // where other threads add, under the lock
    Queue<T> readQueue = new();    // the main thread's alone

    public Thread? VesselThread { get; set; }

    /// <summary>Whether the caller is on the main thread. Set it to make that so.</summary>
    public bool IsVesselThread
    {
        get => Thread.CurrentThread == VesselThread;
        set => VesselThread = value ? Thread.CurrentThread : null;
    }

    /// <summary>Whether it hangs in the scene in which new things appear.</summary>
    public bool IsInCurrentScene => Object.Scene == Scene.Current;

    protected abstract void Handle(T item);

    protected void Add(T item)
    {
        if (IsVesselThread) Handle(item);
        else lock (lockObj) writeQueue.Enqueue(item);
    }

    /// <summary>Handles what waits now. What is added meanwhile waits for the next time.</summary>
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
