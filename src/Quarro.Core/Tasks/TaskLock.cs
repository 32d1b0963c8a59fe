namespace Quarro.Core.Tasks;

/// <summary>Runs tasks one after another: each starts when the one before has ended, on the thread that ended it.</summary>
public class TaskLock
{
    /// <summary>Starters of the runs that are not over. The first one's task is running.</summary>
    readonly Queue<Action> queuedTasks = new(2);

    /// <returns>A task that ends as the created one does.</returns>
    public Task Lock(Func<Task> taskCreator) => Run<bool>(taskCreator);

    /// <inheritdoc cref="Lock(Func{Task})"/>
    public Task<T> Lock<T>(Func<Task<T>> taskCreator) => Run<T>(taskCreator);

    Task<T> Run<T>(Func<Task> taskCreator)
    {
        if (Enqueue<T>(taskCreator, out var result) is { } start) start();
        return result;
    }

    /// <summary>Queues a run. Gives its starter when it is the first, for the caller to call.</summary>
    internal Action? Enqueue<T>(Func<Task> taskCreator, out Task<T> result)
    {
        var source = new TaskCompletionSource<T>();
        result = source.Task;
        lock (queuedTasks)
        {
            queuedTasks.Enqueue(Start);
            return queuedTasks.Count == 1 ? Start : null;
        }

        void Start() => QTaskExtensions.WhenDone(Create(taskCreator), created =>
        {
            source.MarshalResults(created);
            TakeNext()?.Invoke();
        });
    }

    /// <summary>Ends the run at the head of the queue, and gives the starter of the next.</summary>
    private protected virtual Action? TakeNext()
    {
        lock (queuedTasks)
        {
            queuedTasks.Dequeue();
            return queuedTasks.TryPeek(out var next) ? next : null;
        }
    }

    /// <summary>A creator that fails harms its own caller only: the runs behind it still come.</summary>
    static Task Create(Func<Task> taskCreator)
    {
        try { return taskCreator() ?? throw new InvalidOperationException("The creator gave no task."); }
        catch (Exception e) { return Task.FromException(e); }
    }
}
