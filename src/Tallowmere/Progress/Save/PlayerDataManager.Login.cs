using Quarro.Authentication;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Storage;
using Tallowmere.Util;

namespace Tallowmere.Progress.Save;

/// <summary>Loads the player at the login: the newer of the local copy and the one in the cloud, or a new player.</summary>
public partial class PlayerDataManager
{
    /// <summary>Why this guest continues with the saved game of another player of this computer; usually null.</summary>
    public LoginError? LostLogin { get; private set; }

    /// <summary>Loads the player who is signed in. Fails if the cloud does not answer.</summary>
    public async Task<LoginResult> Login()
    {
        if (!CheckValidWithError(out var error)) return new(error);
        if (_appManager.GetPlayerId() is not { } player) return Refuse("no player id when logging in");

        var session = sessionCounter;
        var fetched = await GetBlobAsync(player);
        return IsOver(session) ? Refuse(sessionChanged) : await Login(player, fetched);   // another player may have signed in meanwhile
    }

    /// <param name="playerId">The player who is signed in.</param>
    /// <param name="getBlobResult">The result of downloading the player's save.</param>
    public async Task<LoginResult> Login(Pid playerId, GetPlayerBlobResult getBlobResult)
    {
        if (!CheckValidWithError(out var error)) return new(error);
        var existsInCloud = getBlobResult.IsSuccessful || getBlobResult.BlobCas is not null;
        if (!existsInCloud && getBlobResult.ErrorValue is not StorageError.DoesNotExist) return Refuse($"Failed to retrieve blob: {getBlobResult.ErrorInfo}");

        var session = sessionCounter;
        PlayerState? cloudState = null;
        var damage = getBlobResult.IsSuccessful ? Read(getBlobResult.Blob!, out cloudState) : existsInCloud ? getBlobResult.ErrorInfo.Exception : null;
        if (damage is not null)
        {
            // A damaged save must not be overwritten, as it may be readable later. With local services that is harmless: they have nothing newer than the local
            // copy.
            Log<PlayerDataManager>.Error("Failed to load player blob after fetch: {0}", damage);
            if (_appManager.PackageProvider is not { IsLocal: true }) return RefuseDamaged();
        }
        LastBlobCas = getBlobResult.BlobCas;
        lastCheck = TimeStamp.Now;
        LostLogin = Context.AdoptLostCopy(playerId, isNew: !existsInCloud);
        Context.ChangeOwner(playerId);
        if (_appManager.PackageProvider is { IsLoggedIn: true, IsLoggedInAnonymous: false }) Context.EndSuccession();

        var (local, localState) = ReadLocal();
        if (localState is null && damage is not null) return RefuseDamaged();
        if (localState is not null && cloudState is null && getBlobResult.IsSuccessful) Log<PlayerDataManager>.Error("Remote blob is not a PlayerState, using local blob as replacement");
        if (localState is not null && cloudState is not null && Differ(localState, cloudState))
        {
            var isLocalChosen = await ChooseCopy(localState, cloudState);
            if (IsOver(session)) return Refuse(sessionChanged);
            Context.BackUpUnchosenCopy(isLocalChosen ? getBlobResult.Blob! : local!);
            var (chosen, other) = isLocalChosen ? (localState, cloudState) : (cloudState, localState);
            chosen.Sid = Math.Max(chosen.Sid, other.Sid);
            Context.LoadPlayerState(chosen).DiscardErrors();
            // The cloud's state simply replaces the local one, so that the computer that has uploaded it can play on without the same question. Only if
            // the local one cannot be replaced, the cloud has to know that its changes were rejected.
            if (isLocalChosen || !Context.SaveLocalBlob().IsSuccessful) chosen.Supersede(other);
            var uploaded = await Upload(Context.SerializePlayer(compress: false).Blob!, firstTime: false);
            if (uploaded.IsSuccessful || MismatchedCas is null || IsOver(session)) return uploaded;

            // Another computer has uploaded while the player was choosing. Its state must not be replaced by the chosen one before the next choice.
            Context.Shutdown();
            MismatchedCas = null;
            return await Login();
        }
        var isLocalNewer = localState is not null && (cloudState is null || IsNewer(localState, cloudState));
        if (!isLocalNewer && cloudState is not null)
        {
            Context.LoadPlayerState(cloudState).DiscardErrors();
            return new(getBlobResult.Blob!, getBlobResult, firstTime: false);
        }

        if (isLocalNewer) Context.LoadPlayerState(localState!).DiscardErrors();
        else
        {
            if (Context.NewPlayer() is { IsSuccessful: false } failed) return Refuse("failed to create new player blob", failed.ErrorInfo);
            var made = Context.SerializePlayer(compress: false);
            if (!made.IsSuccessful) return Refuse("failed to save new player blob", made.ErrorInfo);
            local = made.Blob;
        }
        return await Upload(local!, firstTime: !isLocalNewer);

        LoginResult RefuseDamaged() => Refuse($"Failed to load player blob after fetch: {damage!.Message}");

        async Task<LoginResult> Upload(PlayerBlob blob, bool firstTime)
        {
            var sent = await SaveBlobAsync(playerId, blob, LastBlobCas);
            return sent.IsSuccessful ? new(blob, getBlobResult, firstTime) : Refuse($"failed to upload player blob: {sent.ErrorInfo}", sent.ErrorInfo);
        }
    }

    /// <summary>
    /// Whether <see cref="PlayerState.LastChanges"/> can decide which copy is newer: both copies need that list, and the
    /// same compliance status.
    /// </summary>
    static bool AreComparable(PlayerState one, PlayerState other) =>
        one.LastChanges.Count > 0 && other.LastChanges.Count > 0 && one.ComplianceStatus == other.ComplianceStatus;

    /// <summary>Whether each copy lacks changes of the other, because the player has played on two computers at once.</summary>
    static bool Differ(PlayerState localState, PlayerState cloudState) =>
        AreComparable(localState, cloudState) && !localState.Includes(cloudState) && !cloudState.Includes(localState);

    /// <summary>Whether the local state contains all that the player has done in the cloud's. If both contain the same, the one with more changes is newer.</summary>
    static bool IsNewer(PlayerState localState, PlayerState cloudState) =>
        AreComparable(localState, cloudState) ? !cloudState.Includes(localState) || localState.Includes(cloudState) && localState.Sid > cloudState.Sid
            : cloudState.Sid < localState.Sid && cloudState.ComplianceStatus == localState.ComplianceStatus;

    /// <summary>Asks the player to choose between two copies of the game. Returns true for the one on this computer.</summary>
    Task<bool> ChooseCopy(PlayerState localState, PlayerState cloudState)
    {
        var choice = new TaskCompletionSource<bool>();
        _appManager.UIManager.OpenAuthFlowDialog()!.OpenCopyChoice(_appManager.PackageProvider!, localState, cloudState, choice.SetResult);
        return choice.Task;
    }

    /// <summary>Loads the local copy, or creates a new player, without asking any service.</summary>
    public void LoadOrCreatePlayer()
    {
        if (ReadLocal() is { State: { } localState }) Context.LoadPlayerState(localState).DiscardErrors();
        else if (Context.NewPlayer() is { IsSuccessful: false } failed) throw new InvalidOperationException($"failed to create new player blob: {failed.ErrorInfo}");
        else Context.TrySaveLocalBlob().DiscardErrors();   // it logs its errors itself
    }

    /// <summary>Loads the copy on this computer; null if there is none. A copy that cannot be read is stored under another key and counts as missing.</summary>
    (PlayerBlob? Blob, PlayerState? State) ReadLocal()
    {
        var saved = Context.LoadLocalBlob();
        if (saved is { IsSuccessful: false, ErrorValue: PlayerError.BlobDoesNotExist }) return default;

        PlayerState? state = null;
        var damage = saved.IsSuccessful ? Read(saved.Blob!, out state) : saved.ErrorInfo.Exception;
        if (state is not null) return (saved.Blob, state);

        Log<PlayerDataManager>.Error("The saved player cannot be read and is set aside: {0}", damage?.Message ?? "it contains no player");
        Context.BackUpLocalBlob();
        return default;
    }

    /// <summary>Deserialises the state in a blob; null if the blob contains something else.</summary>
    /// <returns>The exception if the blob is damaged or from a later version; otherwise null.</returns>
    Exception? Read(PlayerBlob blob, out PlayerState? state)
    {
        state = null;
        try
        {
            state = Context.DeserializePlayerState(blob);
            return null;
        }
        catch (Exception failure) { return failure; }
    }

    static LoginResult Refuse(string why, ErrorInfo? error = null) => new(new ErrorInfo(null, why, error));
}
