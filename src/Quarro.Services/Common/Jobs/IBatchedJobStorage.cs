namespace Quarro.Qdk.Services.Common;

/// <summary>
/// Keeps the jobs of a pipeline that sends them in batches, until they have been sent. What a crash left behind is handed out at
/// the next start, to be stored again.
/// </summary>
public interface IBatchedJobStorage<T>
{
    event EventHandler<JobEventArgs<T>>? OnJobLoaded;
    event EventHandler<InsufficientJobStorageArgs<T>>? OnInsufficientJobStorage;

    bool IsDisposed { get; }

    /// <summary>Hands out the jobs of earlier runs, and begins the first batch.</summary>
    void Init();

    /// <summary>
    /// Keeps a job as a part of the current batch. It has to be in the pipeline's queue by then: otherwise the batch could be
    /// sent without it, and forgotten.
    /// </summary>
    void Store(T job);

    /// <summary>
    /// Closes the current batch, so that it can be sent, and begins the next. Gives the id of the closed one. Jobs that were
    /// stored in it and are not sent yet are then stored again, so that they outlive it.
    /// </summary>
    int BeginBatch();

    /// <summary>Forgets a batch that has been dealt with: each of its jobs is done, or was stored again before.</summary>
    void EndBatch(int batchId);

    /// <summary>Keeps many jobs as a part of the current batch, at the cost of one.</summary>
    void Store(IEnumerable<T> jobs);

    /// <summary>Keeps a job that this run is done with. No batch has it: the next start hands it out.</summary>
    void StoreForNextStart(T job);
}

/// <summary>Makes a line of a job and back. The line is cut at its last comma when it is read, so it has to have one.</summary>
public interface IJobSerializer<T>
{
    string Serialize(T job);

    /// <summary>Null for a line that makes no job. It is skipped.</summary>
    T? Deserialize(string data, string additional);
}

public class JobEventArgs<T>(T job) : EventArgs
{
    public T Job { get; } = job;
}

public class InsufficientJobStorageArgs<T>(T? jobCall) : EventArgs
{
    /// <summary>The job that could not be written; the type's default when it was none in particular.</summary>
    public T? JobCall { get; } = jobCall;
}

static class JobLine
{
    public static T? ToJob<T>(this IJobSerializer<T> serializer, string line)
    {
        var comma = line.LastIndexOf(',');
        return comma < 0 ? throw new FormatException("There is no comma.") : serializer.Deserialize(line[..comma], line[(comma + 1)..]);
    }
}
