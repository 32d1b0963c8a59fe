using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Storage;
using Tallowmere.Util;

namespace Tallowmere.Progress.Save;

/// <summary>Reads, writes and deletes saves in the cloud, by the storage service.</summary>
public partial class PlayerDataManager
{
    /// <summary>The texts of uploads that got no answer. They may be in the cloud already, or arrive there later.</summary>
    readonly HashSet<string> unanswered = [];

    /// <summary>Downloads the save of any player.</summary>
    public async Task<GetPlayerBlobResult> GetBlobAsync(Pid playerId)
    {
        Log<PlayerDataManager>.Info("Get player blob: {0}", playerId);
        var id = new BlobId(playerId, BlobName);
        BlobDataResult entry;
        try
        {
            var read = await storage!.GetBlobs([id], isAppend: false);
            if (!read.IsSuccessful) return new(read.ErrorInfo);
            entry = read.Blobs![id];
        }
        catch (Exception failure) { return new(new ErrorInfo<StorageError>(StorageError.InternalError, "Failed to get blobs.", exception: failure)); }
        if (!entry.IsSuccessful) return new(entry.ErrorInfo);

        try { return new(JsonUtils.DeserializeFromString<PlayerBlob>(entry.Blob!.Blob) ?? new(), entry.Blob.Cas); }
        catch (Exception failure) { return new(new ErrorInfo<StorageError>(StorageError.InternalError, "Failed to JSON deserialize blob.", exception: failure), entry.Blob!.Cas); }
    }

    /// <summary>
    /// Uploads a save. The cloud refuses it unless <paramref name="blobCas"/> is the token of the save that it replaces.
    /// Only for one call at a time.
    /// </summary>
    public async Task<SavePlayerBlobResult> SaveBlobAsync(Pid playerId, PlayerBlob playerBlob, Cas? blobCas)
    {
        ArgumentNullException.ThrowIfNull(playerBlob);
        Log<PlayerDataManager>.Info("Save player blob: {0}, Cas: {1}", playerId, blobCas);
        string text;
        try { text = JsonUtils.SerializeAsString(playerBlob); }
        catch (Exception failure) { return new(new ErrorInfo<StorageError>(StorageError.InternalError, "Failed to JSON serialize player blob.", exception: failure)); }
        Log<PlayerDataManager>.Debug("Player blob upload size={0}", StringUtils.BytesToString(text));

        unsent = playerBlob;
        var session = sessionCounter;
        var task = saveBlobTask = Send(storage!, new(playerId, BlobName), playerBlob, text, blobCas);
        CasResult saved;
        try { saved = await task; }   // saveBlobTask prevents other uploads meanwhile
        catch (Exception failure) { saved = new(new ErrorInfo<StorageError>(StorageError.InternalError, "Failed to save blob.", exception: failure)); }
        if (session != sessionCounter) return new(new ErrorInfo<StorageError>(StorageError.Unknown, sessionChanged));
        saveBlobTask = null;

        var didPause = DidPauseDuringSave;
        DidPauseDuringSave = false;
        if (saved.IsSuccessful)
        {
            (LastBlobCas, LastUploadTime) = (saved.Cas, TimeStamp.Now);
            unanswered.Clear();
            if (unsent == playerBlob) unsent = null;
            else Context.ShouldSaveRemote = true;
            return new(saved.Cas);
        }
        Context.ShouldSaveRemote = true;   // tried again after the usual delay, until the services answer
        if (saved.ErrorValue is StorageError.CasMismatch)
        {
            MismatchedCas = blobCas ?? default(Cas);
            unanswered.Remove(text);
        }
        DidTimeoutDuringPause |= didPause && saved.ErrorValue is StorageError.InternalError
            && saved.ErrorInfo.InnerError?.Error is WebErrorInfo<TransportError> { ErrorType: TransportError.Timeout };
        return new(saved.ErrorInfo);
    }

    public async Task<DeletePlayerBlobResult> DeletePlayerBlob(Pid playerId)
    {
        Log<PlayerDataManager>.Info("Delete player blob: {0}", playerId);
        var deleted = await storage!.DeleteBlob(new(playerId, BlobName), BlobType.Regular, null);
        return deleted.IsSuccessful ? new() : new(deleted.ErrorInfo);
    }

    // ---- Saves that can be replaced ----

    /// <summary>
    /// Uploads a save. The one in the cloud may be an earlier upload that got no answer, or that of a computer on which the game was only left
    /// open: then replaces it instead of reporting a conflict.
    /// </summary>
    async Task<CasResult> Send(StorageServiceBase storage, BlobId id, PlayerBlob blob, string text, Cas? cas)
    {
        if (unanswered.Count > 0 && await AdoptContainedSave() is { } problem) return new(problem);

        unanswered.Add(text);
        var saved = await storage.SaveBlob(id, text, cas, isPrivate: false, ttl: null);
        if (saved.IsSuccessful || saved.ErrorValue is not StorageError.CasMismatch) return saved;

        // Another save, such as an earlier upload, has arrived after the check.
        var refused = cas;
        if (await AdoptContainedSave() is { } failure) return new(failure);
        return cas.Equals(refused) ? saved : await storage.SaveBlob(id, text, cas, isPrivate: false, ttl: null);

        async Task<ErrorInfo<StorageError>?> AdoptContainedSave()
        {
            var read = await storage.GetBlobs([id], isAppend: false);
            if (!read.IsSuccessful) return read.ErrorInfo;
            var entry = read.Blobs![id];
            if (!entry.IsSuccessful) return entry.ErrorValue is StorageError.DoesNotExist ? null : entry.ErrorInfo;
            if (unanswered.Contains(entry.Blob!.Blob) || Contains(blob, entry.Blob.Blob)) cas = entry.Blob.Cas;
            return null;
        }
    }

    /// <summary>Whether a save contains all that the player has done in the cloud's save. False if one of them cannot be read.</summary>
    bool Contains(PlayerBlob blob, string cloudText) => Read(blob, out var here) is null && here is not null && Contains(here, cloudText);

    bool Contains(PlayerState here, string cloudText)
    {
        PlayerBlob? cloud;
        try { cloud = JsonUtils.DeserializeFromString<PlayerBlob>(cloudText); }
        catch (Exception) { return false; }
        return cloud is not null && Read(cloud, out var there) is null && there is not null && AreComparable(here, there) && here.Includes(there);
    }
}
