using System.Collections;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Storage;
using Tallowmere.App;
using Tallowmere.Util;

namespace Tallowmere.Progress.Save;

/// <summary>
/// Keeps a copy of the player in the cloud: chooses between it and the local copy at the start, and uploads changes after
/// a delay. Each upload names the save that it replaces. If another computer has uploaded one meanwhile, the player must
/// restart the game.
/// </summary>
public partial class PlayerDataManager : BaseManager
{
    /// <summary>The seconds between a change and its upload, so that an upload contains many changes.</summary>
    public const int SaveDelay = 25;

    /// <summary>
    /// The seconds after an upload or a check before a touch checks the cloud again. A game that was left open thus notices at the first touch, before
    /// anything is played, that the player has played on another computer.
    /// </summary>
    public const int CheckDelay = 60;

    /// <summary>The seconds after which a touch repeats a check that has failed, for example because the computer had just been woken up.</summary>
    public const int CheckRetryDelay = 5;

    const string BlobName = "Player";
    const string sessionChanged = "Session changed during save";

    /// <summary>The number of frames for which <see cref="LockRemoteSaveByTick"/> prevents automatic uploads.</summary>
    const int LockedFrames = 2;

    StorageServiceBase? storage;
    Task<CasResult>? saveBlobTask;
    Task writing = Task.CompletedTask;   // the current save, first of the local copy, then of the one in the cloud
    Task checking = Task.CompletedTask;   // the last check of the cloud, which may wait for the network for a long time
    PlayerBlob? unsent;   // the newest save that has not reached the cloud
    int saveRemoteLockTicks;   // the number of frames for which automatic uploads are still prevented
    int sessionCounter;
    TimeStamp lastCheck;   // when this game last read the save in the cloud to compare it
    TimeStamp lastCheckStart;   // also of a check that has failed
    bool showingCasMismatchBlocker;

    /// <summary>The token of the save in the cloud, as this game last read or wrote it; null if there was none.</summary>
    public Cas? LastBlobCas { get; private set; }

    /// <summary>The token of the save that this game last read or wrote, if another computer has replaced it since; otherwise null.</summary>
    public Cas? MismatchedCas { get; private set; }

    public TimeStamp LastUploadTime { get; private set; }

    /// <summary>Whether the game was paused during the current save, which would explain a timeout.</summary>
    public bool DidPauseDuringSave { get; private set; }

    /// <summary>Whether an upload timed out because the game was paused meanwhile.</summary>
    public bool DidTimeoutDuringPause { get; private set; }

    public bool IsSaving => saveBlobTask is not null || !writing.IsCompleted;


    // ---- Lifecycle ----

    public override void Initialize(AppManager appManager)
    {
        base.Initialize(appManager);
        sessionCounter++;
        storage = appManager.SocialEngine?.Storage?.Service;
    }

    public override void OnPause(bool paused) => DidPauseDuringSave |= paused && IsSaving;

    protected override void OnShutdown()
    {
        base.OnShutdown();
        saveBlobTask = null;
        writing = checking = Task.CompletedTask;
        unsent = null;
        LastBlobCas = null;
        MismatchedCas = null;
        LastUploadTime = lastCheck = lastCheckStart = default;
        showingCasMismatchBlocker = DidPauseDuringSave = DidTimeoutDuringPause = false;
        LostLogin = null;
    }

    /// <summary>Whether the game has ended or restarted since this session, so that results from it must be ignored.</summary>
    bool IsOver(int session) => session != sessionCounter || !IsValid;

    protected override void OnFrameUpdate()
    {
        if (!IsValid || _appManager.IsLoading) return;
        if (MismatchedCas is not null && !showingCasMismatchBlocker && !IsLeaving) ShowBlockingCasDialog();
        if (storage is null || MismatchedCas is not null || !SaveRemoteLockTick() || IsSaving) return;
        if (Context.ShouldSaveRemote && IsDue())
        {
            Context.ShouldSaveRemote = false;
            StartRoutine(UploadPlayerBlobRoutine());
        }
        else if (Scene.Input.IsPointerHeld && IsCheckDue() && OwnPlayerId() is { } player) checking = CheckCloud(player);
    }

    /// <summary>
    /// Whether the player has signed out, or waits for an operation that may do that. The game then restarts anyway, so the player need not be asked to
    /// restart it.
    /// </summary>
    bool IsLeaving => OwnPlayerId() is null || _appManager.UIManager.IsLoadingOverlayOpen;

    /// <summary>
    /// Whether the delay after the first change has passed. A change with a time in the future was made while the clock
    /// was ahead, and is uploaded at once.
    /// </summary>
    bool IsDue() => (TimeStamp.Now - Context.DirtyTime).TotalSeconds is > SaveDelay or < 0;

    /// <summary>
    /// Whether a touch has to check the cloud. Times in the future are from a clock that was ahead. The game's own services have no other computers.
    /// </summary>
    bool IsCheckDue()
    {
        var now = TimeStamp.Now;
        return checking.IsCompleted && HasPassed(CheckDelay, lastCheck) && HasPassed(CheckDelay, LastUploadTime) && HasPassed(CheckRetryDelay, lastCheckStart)
            && _appManager.PackageProvider is { IsLocal: false };

        bool HasPassed(int seconds, TimeStamp since) => (now - since).TotalSeconds is var passed && (passed > seconds || passed < 0);
    }

    /// <summary>Prevents automatic uploads for some frames, because the player may change when an account is chosen.</summary>
    public void LockRemoteSaveByTick() => saveRemoteLockTicks = LockedFrames;

    /// <summary>Returns whether automatic uploads are allowed. If they are not, counts down the remaining frames.</summary>
    public bool SaveRemoteLockTick()
    {
        if (saveRemoteLockTicks < 1) return true;
        saveRemoteLockTicks--;
        return false;
    }

    // ---- Saving ----

    public IEnumerator UploadPlayerBlobRoutine()
    {
        var upload = UploadPlayerBlob();
        writing = upload;
        yield return new WaitForTask(upload, 0);
        if (upload.GetAwaiter().GetResult() is { IsSuccessful: false } failed) Log<PlayerDataManager>.Error("Failed to upload blob: {0}", failed.ErrorInfo);
    }

    /// <summary>Saves the player locally, then in the cloud.</summary>
    public async Task<UploadBlobResult> UploadPlayerBlob()
    {
        if (!CheckValidWithError(out var error)) return new(error);

        var session = sessionCounter;
        var saved = await Context.SaveLocalBlobAsync();
        if (IsOver(session)) return new(new ErrorInfo(null, sessionChanged));
        if (!saved.IsSuccessful)
        {
            Log<PlayerDataManager>.Error("Failed to save local blob: {0}", saved.ErrorInfo);
            Context.SetContextFaulted(saved.ErrorInfo);
            return new(new ErrorInfo(null, $"Local Save failed: {saved}"));
        }
        if (OwnPlayerId() is not { } player)
        {
            Log<PlayerDataManager>.Error("Tried uploading blob without valid player id");
            return new(new ErrorInfo(null, "Missing player id"));
        }

        var old = LastBlobCas;
        var sent = await SaveBlobAsync(player, saved.Blob!, old);
        if (sent.IsSuccessful) Log<PlayerDataManager>.Info("Upload blob save success new cas {0} old cas: {1}", sent.BlobCas, old);
        return new(sent);
    }

    /// <summary>Saves the player locally, and uploads the save without the usual delay.</summary>
    public void TrySaveRemoteImmediate()
    {
        if (!IsValid || !Context.IsValid)
        {
            Log<PlayerDataManager>.Warn("Tried to save remote immediate with invalid context: IsValid? {0}, Context? {1}", IsValid, Context.IsValid);
            return;
        }
        writing = SaveImmediately();
    }

    /// <summary>Uploads everything that the cloud lacks. Returns whether the cloud has it now.</summary>
    public async Task<bool> SaveRemote()
    {
        await Task.WhenAny(writing);   // the code that started it handles its exceptions
        if (saveBlobTask is { } earlier) await Task.WhenAny(earlier);   // prevents other uploads while it runs
        if (!Context.ShouldSaveRemote && unsent is null) return true;
        var replaced = LastBlobCas;
        TrySaveRemoteImmediate();
        await writing;
        return !Nullable.Equals(LastBlobCas, replaced);   // only a successful upload changes it
    }

    /// <summary>Uploads everything that the cloud lacks before the program ends. Does nothing if the state is invalid or must not be uploaded.</summary>
    public Task SaveBeforeEnd() =>
        _appManager.IsValid && IsValid && Context.IsValid && !_appManager.HasDeletedData && storage is not null && MismatchedCas is null ? SaveRemote() : Task.CompletedTask;

    async Task SaveImmediately()
    {
        var (session, isMarked) = (sessionCounter, Context.ShouldSaveRemote);
        Context.ShouldSaveRemote = false;   // later changes are not part of this upload
        var saved = await Context.SaveLocalBlobAsync();
        if (IsOver(session)) return;

        if (!saved.IsSuccessful) Log<PlayerDataManager>.Error("TrySaveRemoteImmediate failed: {0}", saved.ErrorInfo);
        else if (OwnPlayerId() is { } player)
        {
            await InternalSaveFireAndForget(player, saved.Blob!, LastBlobCas);
            return;
        }
        else if (storage is not null) Log<PlayerDataManager>.Error("TrySaveRemoteImmediate failed, no pid");   // without a storage service, nothing is uploaded
        Context.ShouldSaveRemote |= isMarked;
    }

    /// <summary>Returns the id of the signed-in player if the loaded state belongs to that player; otherwise null.</summary>
    Pid? OwnPlayerId() => _appManager.GetPlayerId() is { } player && player.Equals(Context.Owner) ? player : null;

    /// <summary>Uploads a save. If an upload is already running, only marks the save as not uploaded, and a later upload will contain its changes.</summary>
    public async Task InternalSaveFireAndForget(Pid pid, PlayerBlob blob, Cas? cas)
    {
        if (saveBlobTask is not null)
        {
            unsent = blob;
            return;
        }

        try
        {
            var sent = await SaveBlobAsync(pid, blob, cas);
            if (sent.IsSuccessful) Log<PlayerDataManager>.Info("Fire and forget success new cas {0} old cas: {1}", sent.BlobCas, cas);
            else
            {
                var transport = (sent.ErrorInfo.InnerError?.Error as WebErrorInfo<TransportError>)?.ErrorType;
                Log<PlayerDataManager>.Error($"Fire and forget save failed: {sent.ErrorValue}({(int)sent.ErrorValue}) CPS:{_appManager.CurrentPauseState} TET:{transport?.ToString() ?? "None"} {{0}}", sent.ErrorInfo);
            }
        }
        catch (Exception failure) { Log<PlayerDataManager>.Error("TrySaveRemoteImmediate InternalSave error: " + failure.Message); }
    }

    // ---- Changes on another computer ----

    /// <summary>
    /// Reads the save in the cloud, and reports a conflict if another computer has uploaded changes that this game lacks. Ignores failures, and does not
    /// report anything if an upload has begun meanwhile, because uploads detect the same conflict.
    /// </summary>
    async Task CheckCloud(Pid player)
    {
        lastCheckStart = TimeStamp.Now;
        var (session, known) = (sessionCounter, LastBlobCas);
        try
        {
            var id = new BlobId(player, BlobName);
            var read = await storage!.GetBlobs([id], isAppend: false);
            if (IsOver(session)) return;
            if (read.IsSuccessful) lastCheck = TimeStamp.Now;
            if (IsSaving || !player.Equals(OwnPlayerId()) || !Nullable.Equals(LastBlobCas, known)) return;
            if (!read.IsSuccessful || read.Blobs![id] is not { IsSuccessful: true, Blob: { } cloud } || cloud.Cas.Equals(known)) return;
            if (!unanswered.Contains(cloud.Blob) && !Contains(Context.Player!, cloud.Blob)) MismatchedCas = known ?? default(Cas);
        }
        catch (Exception failure) { Log<PlayerDataManager>.Warn("Failed to check the save in the cloud: {0}", failure.Message); }
    }

    /// <summary>Asks the player to restart the game, which then continues from the newer save. Until then nothing is uploaded.</summary>
    public void ShowBlockingCasDialog()
    {
        if (MismatchedCas is null || !IsInitialized) return;
        Log<PlayerDataManager>.Warn("Showing cas mismatch dialog for mismatched cas: {0}, current cas: {1}", MismatchedCas, LastBlobCas);
        showingCasMismatchBlocker = true;
        _appManager.ShowPlayedElsewhere();
    }
}
