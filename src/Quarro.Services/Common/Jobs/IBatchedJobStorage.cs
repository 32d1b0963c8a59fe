namespace Quarro.Qdk.Services.Common;

/// <summary>
/// Stores the jobs of a pipeline that sends them in batches, until they have been sent. Jobs that remain after a crash are loaded at the
/// next start; their receivers store them again.
/// </summary>
public interface IBatchedJobStorage<T>
{
    event EventHandler<JobEventArgs<T>>? OnJobLoaded;
    event EventHandler<InsufficientJobStorageArgs<T>>? OnInsufficientJobStorage;

    bool IsDisposed { get; }

    /// <summary>Raises <see cref="OnJobLoaded"/> for each job of earlier runs, and begins the first batch.</summary>
    void Init();

    /// <summary>
    /// Stores a job in the current batch. The job must already be in the pipeline's queue: otherwise the batch could be sent without it,
    /// and then deleted.
    /// </summary>
    void Store(T job);

    /// <summary>
    /// Closes the current batch so that it can be sent, begins the next one, and returns the id of the closed one. The caller then stores
    /// those jobs of the closed batch again that are not sent with it.
    /// </summary>
    int BeginBatch();

    /// <summary>Deletes a batch. Each of its jobs must have been sent, or stored again.</summary>
    void EndBatch(int batchId);

    /// <summary>Stores several jobs in the current batch with a single write.</summary>
    void Store(IEnumerable<T> jobs);

    /// <summary>Stores a job that this run will not send any more. It belongs to no batch, and is loaded at the next start.</summary>
    void StoreForNextStart(T job);
}

/// <summary>Converts jobs to lines of text and back. Each line must contain a comma, since it is split at its last one when it is read.</summary>
public interface IJobSerializer<T>
{
    string Serialize(T job);

    /// <summary>Creates a job from the text before the line's last comma and the text after it. Returns null if the line is invalid; it is then skipped.</summary>
    T? Deserialize(string data, string additional);
}

public class JobEventArgs<T>(T job) : EventArgs
{
    public T Job { get; } = job;
}

public class InsufficientJobStorageArgs<T>(T? jobCall) : EventArgs
{
    /// <summary>The job that could not be written; the type's default if the failure concerns no single job.</summary>
    public T? JobCall { get; } = jobCall;
}

static class JobLine
{
    public static T? ToJob<T>(this IJobSerializer<T> serializer, string line)
    {
        var comma = line.LastIndexOf(',');
        return comma < 0 ? throw new FormatException("The line has no comma.") : serializer.Deserialize(line[..comma], line[(comma + 1)..]);
    }
}
