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
/// Keeps the player in the cloud, too: chooses between the two copies when the game starts, and uploads some time after each change.
/// Each write names the state that it replaces. Where another copy of the game has played on, this one has to begin anew.
/// </summary>
public partial class PlayerDataManager : BaseManager
{
    /// <summary>Seconds from a change to its upload, so that many changes go together.</summary>
    public const int SaveDelay = 25;

    const string BlobName = "Player", sessionChanged = "Session changed during save";

    /// <summary>For so many frames nothing is uploaded by itself after <see cref="LockRemoteSaveByTick"/>.</summary>
    const int LockedFrames = 2;

    StorageServiceBase? storage;
    Task<CasResult>? saveBlobTask;
    Task writing = Task.CompletedTask;   // of the copy here, and then of the one in the cloud
    PlayerBlob? unsent;   // the newest save, until the cloud has taken it
    int saveRemoteLockTicks, sessionCounter;
    bool showingCasMismatchBlocker;

    /// <summary>The state of the save in the cloud as this game knows it.</summary>
    public Cas? LastBlobCas { get; private set; }

    /// <summary>Set when the cloud has another state: the one that was thought to be there.</summary>
    public Cas? MismatchedCas { get; private set; }

    public TimeStamp LastUploadTime { get; private set; }

    public bool DidPauseDuringSave { get; private set; }

    /// <summary>An upload that was on its way when the game was paused has got no answer.</summary>
    public bool DidTimeoutDuringPause { get; private set; }

    public bool IsSaving => saveBlobTask is not null || !writing.IsCompleted;


    // ---- Life ----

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
        (saveBlobTask, writing, unsent, LastBlobCas, MismatchedCas, LastUploadTime) = (null, Task.CompletedTask, null, null, null, default);
        showingCasMismatchBlocker = DidPauseDuringSave = DidTimeoutDuringPause = false;
        LostLogin = null;
    }

    /// <summary>Whether the game has ended or begun anew since: then what was begun before says nothing about it.</summary>
    bool IsOver(int session) => session != sessionCounter || !IsValid;

    protected override void OnFrameUpdate()
    {
        if (!IsValid || _appManager.IsLoading) return;
        if (MismatchedCas is not null && !showingCasMismatchBlocker) ShowBlockingCasDialog();
        if (storage is null || MismatchedCas is not null || !SaveRemoteLockTick() || !Context.ShouldSaveRemote || IsSaving || !IsDue()) return;
        Context.ShouldSaveRemote = false;
        StartRoutine(UploadPlayerBlobRoutine());
    }

    /// <summary>A change from the future was made while the clock was ahead: nobody waits for that day.</summary>
    bool IsDue() => (TimeStamp.Now - Context.DirtyTime).TotalSeconds is > SaveDelay or < 0;

    /// <summary>Keeps changes back while an account is being chosen.</summary>
    public void LockRemoteSaveByTick() => saveRemoteLockTicks = LockedFrames;

    /// <summary>Whether no frame is left in which they are kept back; uses one up.</summary>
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

    /// <summary>Saves here, and then in the cloud.</summary>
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

    /// <summary>Saves here and starts an upload at once.</summary>
    public void TrySaveRemoteImmediate()
    {
        if (!IsValid || !Context.IsValid)
        {
            Log<PlayerDataManager>.Warn("Tried to save remote immediate with invalid context: IsValid? {0}, Context? {1}", IsValid, Context.IsValid);
            return;
        }
        writing = SaveImmediately();
    }

    /// <summary>Brings whatever the cloud lacks there, and ends when it has it, or could not be reached.</summary>
    public async Task SaveRemote()
    {
        await Task.WhenAny(writing);   // whoever began it hears of its failure
        if (saveBlobTask is { } earlier) await Task.WhenAny(earlier);   // it has kept others from being sent
        if (!Context.ShouldSaveRemote && unsent is null) return;
        TrySaveRemoteImmediate();
        await writing;
    }

    /// <summary>Uploads what the cloud lacks before the program ends. A game that cannot go on has nothing to upload.</summary>
    public Task SaveBeforeEnd() =>
        _appManager.IsValid && IsValid && Context.IsValid && !_appManager.HasForgotten && storage is not null && MismatchedCas is null ? SaveRemote() : Task.CompletedTask;

    async Task SaveImmediately()
    {
        var (session, isMarked) = (sessionCounter, Context.ShouldSaveRemote);
        Context.ShouldSaveRemote = false;   // what changes from now on is not in it
        var saved = await Context.SaveLocalBlobAsync();
        if (IsOver(session)) return;

        if (!saved.IsSuccessful) Log<PlayerDataManager>.Error("TrySaveRemoteImmediate failed: {0}", saved.ErrorInfo);
        else if (OwnPlayerId() is { } player)
        {
            await InternalSaveFireAndForget(player, saved.Blob!, LastBlobCas);
            return;
        }
        else if (storage is not null) Log<PlayerDataManager>.Error("TrySaveRemoteImmediate failed, no pid");   // else a game without services
        Context.ShouldSaveRemote |= isMarked;
    }

    /// <summary>The signed-in player, if it is their record that is being played.</summary>
    Pid? OwnPlayerId() => _appManager.GetPlayerId() is { } player && player.Equals(Context.Owner) ? player : null;

    /// <summary>Uploads, unless something is on its way already: the next change will bring this one along.</summary>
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

    // ---- Somebody else has played on ----

    /// <summary>Asks the player to restart the game, which then goes on from the newer save. Until then nothing is uploaded.</summary>
    public void ShowBlockingCasDialog()
    {
        if (MismatchedCas is null || !IsInitialized) return;
        Log<PlayerDataManager>.Warn("Showing cas mismatch dialog for mismatched cas: {0}, current cas: {1}", MismatchedCas, LastBlobCas);
        showingCasMismatchBlocker = true;
        _appManager.TellOfOtherComputer();
    }
}
