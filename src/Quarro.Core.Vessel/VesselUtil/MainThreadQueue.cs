namespace Quarro.Core.VesselUtil;

/// <summary>
/// Brings items to the main thread: its own are handled at once, those of other threads, in order, when the queue is drained,
/// which a component does in every frame.
/// </summary>
sealed class MainThreadQueue<T>(Action<T> handle)
{
    readonly Lock lockObj = new();
    Queue<T> writeQueue = new();   // where other threads add, under the lock
    Queue<T> readQueue = new();    // the main thread's alone

    public Thread? MainThread { get; set; }

    /// <summary>Whether the caller is on the main thread. Set it to make that so.</summary>
    public bool IsMainThread
    {
        get => Thread.CurrentThread == MainThread;
        set => MainThread = value ? Thread.CurrentThread : null;
    }

    public void Add(T item)
    {
        if (IsMainThread) handle(item);
        else lock (lockObj) writeQueue.Enqueue(item);
    }

    /// <summary>Handles what waits now. What is added meanwhile waits for the next time.</summary>
    public void Drain()
    {
        lock (lockObj)
        {
            if (writeQueue.Count > 0 && readQueue.Count == 0) (writeQueue, readQueue) = (readQueue, writeQueue);
        }
        while (readQueue.TryDequeue(out var item)) handle(item);
    }
}
