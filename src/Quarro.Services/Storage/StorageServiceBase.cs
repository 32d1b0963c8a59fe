/*
 * Declares the contract for texts and counters kept per player, plus an abstract base class that
 * repeats it without adding behaviour. Concurrent writers are kept apart by a token: a read or
 * write answers with one, and the caller hands it back to SaveBlob or DeleteBlob. Batch operations
 * address blobs either by full ids or by one blob name combined with an array of players.
 * Appending and incrementing take no token, so a caller needs no read beforehand.
 */
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Storage;

/// <summary>Stores named texts, called blobs, for players. The saved game is one of them.</summary>
public interface IStorageService
{
    /// <summary>
    /// Takes no token, unlike SaveBlob, since there is no earlier version to compare with; the
    /// result supplies the one for the next save.
    /// </summary>
    Task<CasResult> CreateBlob(BlobId blobId, BlobType type, string blobData, long? ttl);

    /// <param name="ifCasDiffer">If the blob still has this token, its text is not returned.</param>
    Task<BlobDataResult> GetBlob(BlobId blobId, BlobType type, Cas? ifCasDiffer = null);

    /// <summary>
    /// Lets a caller get a token for SaveBlob or DeleteBlob without receiving the text.
    /// </summary>
    Task<CasResult> GetBlobCas(BlobId blobId, BlobType type);

    /// <param name="cas">The token from the last read or write; null for the first save.</param>
    Task<CasResult> SaveBlob(BlobId blobId, string blobData, Cas? cas, bool isPrivate, long? ttl, bool createOnNull = true);

    /// <summary>
    /// The token has no default here, so each caller must decide explicitly whether to pass one or
    /// null.
    /// </summary>
    Task<Result<StorageError>> DeleteBlob(BlobId blobId, BlobType type, Cas? cas);

    /// <summary>
    /// Each id names its own blob, so one request can mix names; the overload with pids uses a
    /// single name for all players.
    /// </summary>
    Task<MultiBlobDataResult> GetBlobs(IEnumerable<BlobId> blobIds, bool isAppend, bool deleteOnGet = false);
    Task<MultiCasResult> GetBlobsCas(IEnumerable<BlobId> blobIds, bool isAppend);
    Task<MultiBlobDataResult> GetBlobs(Pid[] pids, string blobName, bool isAppend, bool deleteOnGet = false);
    Task<MultiCasResult> GetBlobsCas(Pid[] pids, string blobName, bool isAppend);

    Task<AppendResult> AppendToBlob(BlobId blobId, string blobData, long? ttl);
    /// <summary>
    /// The name comes before the players here, the reverse of GetBlobs. A single string binds to
    /// this overload, because string is a sequence of char and not of string.
    /// </summary>
    Task<MultiAppendResult> AppendToBlobs(string blobName, Pid[] pids, string blobData, bool deleteOnGet = false);
    Task<MultiAppendResult> AppendToBlobs(string blobName, Pid[] pids, IEnumerable<string> blobData, bool deleteOnGet = false);

    Task<Result<StorageError>> CreateIncrementBlob(BlobId blobId, BlobType type, int value, long? ttl);
    Task<IncrementResult> IncrementBlob(BlobId blobId, BlobType type, int value, bool returnNewValue, long? ttl, bool createOnNull = true);

    /// <param name="values">The numbers to add, one for each player; null adds 1.</param>
    Task<MultiIncrementResult> IncrementBlobs(Pid[] pids, string blobName, int[]? values);

    Task<MultiIncrementResult> GetIncrementBlobs(Pid[] pids, string blobName);
    Task<MultiIncrementResult> GetIncrementBlobs(IEnumerable<BlobId> blobIds);
}

/// <inheritdoc/>
public abstract class StorageServiceBase : IStorageService
{
    public abstract Task<CasResult> CreateBlob(BlobId blobId, BlobType type, string blobData, long? ttl);
    /// <summary>
    /// The default values must match those of the interface: C# takes them from the static type of
    /// the variable, so a difference would change a call's meaning depending on that type.
    /// </summary>
    public abstract Task<BlobDataResult> GetBlob(BlobId blobId, BlobType type, Cas? ifCasDiffer = null);
    public abstract Task<CasResult> GetBlobCas(BlobId blobId, BlobType type);
    public abstract Task<CasResult> SaveBlob(BlobId blobId, string blobData, Cas? cas, bool isPrivate, long? ttl, bool createOnNull = true);
    public abstract Task<Result<StorageError>> DeleteBlob(BlobId blobId, BlobType type, Cas? cas);
    public abstract Task<MultiBlobDataResult> GetBlobs(IEnumerable<BlobId> blobIds, bool isAppend, bool deleteOnGet = false);
    public abstract Task<MultiCasResult> GetBlobsCas(IEnumerable<BlobId> blobIds, bool isAppend);
    public abstract Task<MultiBlobDataResult> GetBlobs(Pid[] pids, string blobName, bool isAppend, bool deleteOnGet = false);
    public abstract Task<MultiCasResult> GetBlobsCas(Pid[] pids, string blobName, bool isAppend);
    public abstract Task<AppendResult> AppendToBlob(BlobId blobId, string blobData, long? ttl);
    public abstract Task<MultiAppendResult> AppendToBlobs(string blobName, Pid[] pids, string blobData, bool deleteOnGet = false);
    public abstract Task<MultiAppendResult> AppendToBlobs(string blobName, Pid[] pids, IEnumerable<string> blobData, bool deleteOnGet = false);
    public abstract Task<Result<StorageError>> CreateIncrementBlob(BlobId blobId, BlobType type, int value, long? ttl);
    public abstract Task<IncrementResult> IncrementBlob(BlobId blobId, BlobType type, int value, bool returnNewValue, long? ttl, bool createOnNull = true);
    public abstract Task<MultiIncrementResult> IncrementBlobs(Pid[] pids, string blobName, int[]? values);
    public abstract Task<MultiIncrementResult> GetIncrementBlobs(Pid[] pids, string blobName);
    public abstract Task<MultiIncrementResult> GetIncrementBlobs(IEnumerable<BlobId> blobIds);
}
