namespace Quarro.Core.Tasks;

/// <summary>Runs tasks one after another: each is created when the one before has completed, on the thread that completed it.</summary>
public class TaskLock
{
    /// <summary>The start actions of the running task, which is the first, and of those waiting for it.</summary>
    readonly Queue<Action> queuedTasks = new(2);

    /// <returns>A task that completes like the created one.</returns>
    public Task Lock(Func<Task> taskCreator) => Run<bool>(taskCreator);

    /// <inheritdoc cref="Lock(Func{Task})"/>
    public Task<T> Lock<T>(Func<Task<T>> taskCreator) => Run<T>(taskCreator);

    Task<T> Run<T>(Func<Task> taskCreator)
    {
        if (Enqueue<T>(taskCreator, out var result) is { } start) start();
        return result;
    }

    /// <summary>Adds a task to the queue. Returns its start action, for the caller to call, when it is the first; otherwise null.</summary>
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

    /// <summary>Removes the completed task from the queue, and returns the start action of the next one, or null.</summary>
    private protected virtual Action? TakeNext()
    {
        lock (queuedTasks)
        {
            queuedTasks.Dequeue();
            return queuedTasks.TryPeek(out var next) ? next : null;
        }
    }

    /// <summary>Creates the task. If the creator throws, only its own task fails, and the queue continues.</summary>
    static Task Create(Func<Task> taskCreator)
    {
        try { return taskCreator() ?? throw new InvalidOperationException("The creator returned null instead of a task."); }
        catch (Exception e) { return Task.FromException(e); }
    }
}
