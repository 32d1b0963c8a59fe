using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Track;

/// <summary>
/// A queue of events, and the storage that keeps them on the disk until they have been sent or dropped. Each event gets a permanent id, by which
/// the service recognises duplicates.
/// </summary>
/// <param name="sharedIds">The number of events that share an id. Each of them has an index of its own.</param>
sealed class TrackQueue(Batcher<TrackEventBase> batcher, IBatchedTrackStorage storage, bool isHighPriority, int sharedIds) : IDisposable
{
    readonly Lock batchUuidLock = new();
    string currentBatchUuid = "";
    int currentBatchRecordIndex;

    public Batcher<TrackEventBase> Batcher => batcher;
    public IBatchedTrackStorage Storage => storage;
    public bool IsHighPriority => isHighPriority;

    public void AssignId(TrackEvent item)
    {
        lock (batchUuidLock)
        {
            if (currentBatchUuid == "" || currentBatchRecordIndex >= sharedIds) (currentBatchUuid, currentBatchRecordIndex) = (Guid.NewGuid().ToString(), 0);
            item.BatchUuidAndIndex(currentBatchUuid, currentBatchRecordIndex++);
        }
    }

    /// <summary>
    /// Adds an event to the queue and then to the storage. In the other order, a batch that is sent in between could delete the stored
    /// event without having sent it.
    /// </summary>
    public void Add(TrackEvent item)
    {
        batcher.Add(item);
        storage.Store(item);
    }

    /// <summary>
    /// Begins a batch and returns its id. Events that are not part of it are stored again in the next batch, so that this one can be
    /// deleted. Returns null if the storage is disposed.
    /// </summary>
    public int? BeginBatch()
    {
        if (storage.IsDisposed) return null;
        var batchId = storage.BeginBatch();
        storage.Store(batcher.WaitingJobs);
        return batchId;
    }

    /// <summary>
    /// Ends a batch. Events that have to be sent again are stored again first. Returns false if the storage is disposed; the batch is
    /// then loaded at the next start.
    /// </summary>
    public bool EndBatch(int? batchId, IEnumerable<TrackEventBase> batch)
    {
        if (storage.IsDisposed || batchId is not { } id) return false;

        var sent = batch.ToHashSet<TrackEventBase>(ReferenceEqualityComparer.Instance);
        storage.Store(batcher.WaitingJobs.Where(sent.Contains));
        storage.EndBatch(id);
        return true;
    }

    public void Dispose()
    {
        batcher.Dispose();
        storage.Dispose();
    }
}
