using Quarro.Core.QLogger;

namespace Quarro.Core.Util;

/// <summary>
/// Runs actions one after another on pool threads, in the order in which it accepted them. An action that hands it more work
/// runs that work inline. Beyond <paramref name="maxQueueSize"/> unfinished actions it drops new ones.
/// </summary>
public class SingleThreadDispatcher(int maxQueueSize) : ThreadDispatcherBase
{
    public const int DefaultMaxQueueSize = 1000;

    readonly Lock threadRunningLock = new(), lastTaskLock = new(), queueSizeLock = new();
    int queueSize;
    bool dropping;
    Thread? threadRunning;
    Task lastTask = Task.CompletedTask;

    public SingleThreadDispatcher() : this(DefaultMaxQueueSize) { }

    /// <param name="semaphoreMaxWaitTime">Accepted for those that still give it; nothing waits on a semaphore.</param>
    public SingleThreadDispatcher(int maxQueueSize, TimeSpan? semaphoreMaxWaitTime) : this(maxQueueSize) { }

    /// <summary>1 while anything is unfinished, else 0.</summary>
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

    /// <summary>
    /// Blocks until everything accepted before is finished. Called by one of its own actions it returns at once: that one would
    /// wait for itself.
    /// </summary>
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

    public override IHeartBeat? GenerateHeartBeat() => CheckNotDisposed() ? new TimerHeartBeat(this, BeatPeriod) : null;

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
            dropping = true;   // one line tells of the whole run of drops
        }
        Log<SingleThreadDispatcher>.Warn("{0} actions wait already. New ones are dropped until there is room.", maxQueueSize);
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
