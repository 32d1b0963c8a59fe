using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Track;

/// <summary>
/// Events on their way to the service: in memory, where they wait for the next batch, and on the disk, where they stay until they are
/// done with. Each gets an id that it keeps for good, so that the service knows it when it comes twice.
/// </summary>
/// <param name="sharedIds">How many events have the same id, and an index each.</param>
sealed class TrackQueue(Batcher<TrackEventBase> batcher, IBatchedTrackStorage storage, bool isHighPriority, int sharedIds) : IDisposable
{
    readonly Lock batchUuidLock = new();
    string currentBatchUuid = "";
    int currentBatchRecordIndex;

    public Batcher<TrackEventBase> Batcher => batcher;
    public IBatchedTrackStorage Storage => storage;
    public bool IsHighPriority => isHighPriority;

    public void Identify(TrackEvent item)
    {
        lock (batchUuidLock)
        {
            if (currentBatchUuid == "" || currentBatchRecordIndex >= sharedIds) (currentBatchUuid, currentBatchRecordIndex) = (Guid.NewGuid().ToString(), 0);
            item.BatchUuidAndIndex(currentBatchUuid, currentBatchRecordIndex++);
        }
    }

    /// <summary>In this order, a batch that is sent meanwhile takes nothing along that is then missing on the disk.</summary>
    public void Add(TrackEvent item)
    {
        batcher.Add(item);
        storage.Store(item);
    }

    /// <summary>Begins to send a batch. What still waits behind it gets a file of its own, so that the batch's can go. Null when the disk takes no more.</summary>
    public int? BeginBatch()
    {
        if (storage.IsDisposed) return null;
        var batchId = storage.BeginBatch();
        storage.Store(batcher.WaitingJobs);
        return batchId;
    }

    /// <summary>Ends a batch, of which some events may wait again. False when it has to be left to the next start.</summary>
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
