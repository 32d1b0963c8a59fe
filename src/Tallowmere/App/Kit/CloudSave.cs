using Quarro.Core.Net;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Storage;

namespace Tallowmere.App.Kit;

/// <summary>
/// A player's save at the storage service. Each write brings the token of the state that it replaces, so of two copies of the game only
/// one goes on. A write whose answer got lost may have arrived: then it is this copy's own, and its token is taken over.
/// </summary>
public sealed class CloudSave(StorageServiceBase storage, Pid player)
{
    readonly BlobId id = new(player, "Player");
    readonly HashSet<string> unanswered = [];
    Cas? cas;

    /// <summary>Whether the last write has waited in vain for its answer.</summary>
    public bool HasTimedOut { get; private set; }

    /// <summary>Reads the save; no text when there is none yet.</summary>
    public async Task<(string? Text, StorageError? Error)> Load()
    {
        var (found, error) = await Read();
        if (error is null) Take(found?.Cas);
        return (found?.Blob, error);
    }

    /// <summary>
    /// Replaces the save. To be called one at a time. After <see cref="StorageError.CasMismatch"/> somebody else plays on with it, and this
    /// copy has to load it anew; after any other error the next call may go well.
    /// </summary>
    /// <returns>Null when it is saved.</returns>
    public async Task<StorageError?> Save(string text)
    {
        if (unanswered.Count > 0 && await TakeOverOwn() is { } problem) return problem;

        var saved = await storage.SaveBlob(id, text, cas, false, null);
        if (!saved.IsSuccessful && saved.ErrorValue is StorageError.CasMismatch && unanswered.Count > 0)
        {
            // One of them was still on its way when it was looked for.
            if (await TakeOverOwn() is { } failure) return failure;
            saved = await storage.SaveBlob(id, text, cas, false, null);
        }

        HasTimedOut = !saved.IsSuccessful && saved.ErrorInfo.InnerError?.Error is WebErrorInfo<TransportError> { ErrorType: TransportError.Timeout };
        if (saved.IsSuccessful) Take(saved.Cas);
        else if (saved.ErrorValue is StorageError.InternalError) unanswered.Add(text);
        return saved.IsSuccessful ? null : saved.ErrorValue;
    }

    /// <summary>Finds out whether a write without an answer has arrived.</summary>
    async Task<StorageError?> TakeOverOwn()
    {
        var (found, error) = await Read();
        if (found is not null && unanswered.Contains(found.Blob)) cas = found.Cas;
        return error;
    }

    async Task<(BlobData? Found, StorageError? Error)> Read()
    {
        var read = await storage.GetBlobs([id], false);
        if (!read.IsSuccessful) return (null, read.ErrorValue);

        var entry = read.Blobs![id];
        return entry.IsSuccessful ? (entry.Blob, null) : (null, entry.ErrorValue is StorageError.DoesNotExist ? null : entry.ErrorValue);
    }

    void Take(Cas? state)
    {
        cas = state;
        unanswered.Clear();
    }
}
