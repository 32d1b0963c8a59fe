using Quarro.Core.QLogger;

namespace Quarro.Core.Util;

/// <summary>
/// Runs actions one after another on pool threads, in the order in which they were passed to <see cref="Invoke"/>. An action that is passed
/// by a running one runs at once. While <paramref name="maxQueueSize"/> actions are unfinished, new ones are dropped.
/// </summary>
public class SingleThreadDispatcher(int maxQueueSize) : ThreadDispatcherBase
{
    public const int DefaultMaxQueueSize = 1000;

    readonly Lock threadRunningLock = new();
    readonly Lock lastTaskLock = new();
    readonly Lock queueSizeLock = new();
    int queueSize;
    bool dropping;
    Thread? threadRunning;
    Task lastTask = Task.CompletedTask;

    public SingleThreadDispatcher() : this(DefaultMaxQueueSize) { }

    /// <param name="semaphoreMaxWaitTime">Ignored, because there is no semaphore; kept for existing callers.</param>
    public SingleThreadDispatcher(int maxQueueSize, TimeSpan? semaphoreMaxWaitTime) : this(maxQueueSize) { }

    /// <summary>1 while any action is unfinished, otherwise 0.</summary>
    public int Count
    {
        get { lock (lastTaskLock) return lastTask.IsCompleted ? 0 : 1; }
    }

    public override void Invoke(Action action)
    {
        if (!CheckNotDisposed()) return;
        if (RunsOnThisThread) RunLogged<SingleThreadDispatcher>(action);
        else if (TryEnterQueue())
            lock (lastTaskLock)
                lastTask = lastTask.ContinueWith((_, next) => RunNext((Action)next!), action, TaskScheduler.Default);
    }

    /// <summary>Blocks until all actions passed before have finished. Returns at once if one of them calls this, because it would wait for itself.</summary>
    public void WaitToFinish()
    {
        if (RunsOnThisThread) return;

        Task tail;
        lock (lastTaskLock) tail = lastTask;
        try { tail.Wait(); }
        catch (Exception e)
        {
            Log<SingleThreadDispatcher>.Error(e, "Exception thrown during lastTask.Wait().  {0} {1}",
                e.InnerException?.Message ?? "", e.InnerException?.StackTrace ?? "Unknown");
        }
    }

    public override ITimer? StartTimer(TimeSpan delay, Action action) =>
        CheckNotDisposed() ? new ThreadedTimer(delay, () => Invoke(action)) : null;

    public override IHeartBeat? GenerateHeartBeat() => CheckNotDisposed() ? new TimerHeartBeat(this, HeartbeatInterval) : null;

    protected override void Dispose(bool disposing)
    {
        if (IsDisposed) return;
        if (disposing) WaitToFinish();
        IsDisposed = true;
    }

    bool RunsOnThisThread
    {
        get { lock (threadRunningLock) return threadRunning == Thread.CurrentThread; }
    }

    bool TryEnterQueue()
    {
        lock (queueSizeLock)
        {
            if (queueSize < maxQueueSize)
            {
                queueSize++;
                dropping = false;
                return true;
            }
            if (dropping) return false;
            dropping = true;   // one warning for a series of dropped actions
        }
        Log<SingleThreadDispatcher>.Warn("The queue is full: {0} actions are waiting. New ones are dropped until there is room.", maxQueueSize);
        return false;
    }

    void RunNext(Action action)
    {
        lock (threadRunningLock) threadRunning = Thread.CurrentThread;
        RunLogged<SingleThreadDispatcher>(action);
        lock (threadRunningLock) threadRunning = null;
        lock (queueSizeLock) queueSize--;
    }
}
