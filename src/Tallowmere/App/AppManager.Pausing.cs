using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;
using Tallowmere.Progress;
using Tallowmere.Progress.Save;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App;

/// <summary>Pauses and resumes the game, restarts it, and shuts it down.</summary>
public partial class AppManager
{
    public enum PauseState { Unset, Paused, Unpaused }

    const string pauseFailure = "Exception while pausing";
    const string destroyFailure = "Exception in destroy flow";
    const string restartFailure = "Exception before a restart";

    /// <summary>The length of a pause, in seconds, after which the game restarts. Used if the tuning data has no value.</summary>
    const int SessionTimeout = 900;

    /// <summary>
    /// For how many seconds after the end of a pause an upload that has timed out because of that pause still stops the game with an error message.
    /// </summary>
    const double LateTimeout = 8;

    TimeStamp pausedAt = TimeStamp.Zero, unpauseAt = TimeStamp.Zero;
    TimeSpan unpausedTime;   // counted until the last pause or resume
    long unpausedSince;
    bool isRestartDue;   // set when the restart has to wait until the player has closed an ad
    bool hadFocus = true;
    Task focusSave = Task.CompletedTask;   // the last save that SaveOnFocusLoss has started
    Preferences? clearedPreferences;   // the real preferences after they were cleared; until the restart, the game uses temporary ones

    public PauseState CurrentPauseState { get; private set; }

    /// <summary>How long the game has run without its pauses. Changes of the system clock do not affect it.</summary>
    internal TimeSpan UnpausedTime => CurrentPauseState == PauseState.Paused ? unpausedTime : unpausedTime + TimeStamp.Clock.GetElapsedTime(unpausedSince);

    /// <summary>Whether pausing (or resuming) would change the current state.</summary>
    public bool GetIsPauseStateNot(bool paused) => CurrentPauseState == (paused ? PauseState.Unpaused : PauseState.Paused);

    protected override void OnPaused(bool paused)
    {
        Log<AppManager>.Info("Paused: {0}, was {1}", paused, CurrentPauseState);
        if (!GetIsPauseStateNot(paused)) return;

        Attempt(pauseFailure, () => SocialEngine?.Pause(paused));
        (unpausedTime, unpausedSince) = (UnpausedTime, TimeStamp.Clock.GetTimestamp());
        CurrentPauseState = paused ? PauseState.Paused : PauseState.Unpaused;
        for (var i = 0; i < managers.Count; i++)
        {
            var manager = managers[i].Manager;
            Attempt(pauseFailure, () => manager.OnPause(paused));
        }
        if (paused) HandlePause();
        else HandleResume();
    }

    void HandlePause()
    {
        if (!Context.IsInitialized) return;   // the game has not started yet
        pausedAt = TimeStamp.Now;
        Attempt(pauseFailure, () => SaveHere("app-pause"));
    }

    /// <summary>
    /// Restarts the game after a long pause, or if an upload has timed out because of the pause. If the player is watching an ad for a reward, the
    /// restart waits until they have closed the ad and received the reward. After a short pause, only uploads the player's changes.
    /// </summary>
    void HandleResume()
    {
        unpauseAt = TimeStamp.Now;
        if (pausedAt == TimeStamp.Zero) return;

        var seconds = (long)(TimeStamp.Now - pausedAt).TotalSeconds;
        var limit = TuningData?.sessionTimeoutSeconds ?? SessionTimeout;
        var didTimeout = PlayerDataManager.DidTimeoutDuringPause;
        Log<AppManager>.Info(FormattableString.Invariant($"Unpause, DidTimeoutSave? {didTimeout} Loading:{IsLoading} Done:{IsDone} duration paused:{seconds}, limit:{limit}"));
        isRestartDue = seconds >= limit && !didTimeout && AdManager.IsWatched;
        if (isRestartDue) return;
        if (seconds >= limit || didTimeout) Restart();
        else PlayerDataManager.TrySaveRemoteImmediate();
    }

    /// <summary>Whether an upload that the last pause interrupted has timed out shortly after the game was resumed.</summary>
    bool DidSaveTimeOut() => CurrentPauseState == PauseState.Unpaused && !IsLoading && PlayerDataManager.DidTimeoutDuringPause
        && (TimeStamp.Now - unpauseAt).TotalSeconds < LateTimeout;

    /// <summary>Saves the player's state on this computer, if it has changed.</summary>
    void SaveHere(string flow)
    {
        if (Context.ShouldSaveLocal && Context.TrySaveLocalBlob() is { IsSuccessful: false } failed)
            Log<AppManager>.Warn($"Local save unsuccessful in {flow} flow: {{0}}", failed.ErrorInfo);
    }

    /// <summary>
    /// Saves the player's changes on this computer when the window loses the focus, because the player may not return before the game is killed.
    /// The game goes on meanwhile. While an earlier save is still being written, waits for its end, so that nothing is written twice.
    /// </summary>
    void SaveOnFocusLoss()
    {
        if (hadFocus == Scene.HasFocus || !Scene.HasFocus && !focusSave.IsCompleted) return;
        hadFocus = Scene.HasFocus;
        if (!hadFocus && IsValid && Context.IsValid && Context.ShouldSaveLocal) focusSave = SaveWithoutFocus();
    }

    async Task SaveWithoutFocus()
    {
        if (await Context.SaveLocalBlobAsync() is { IsSuccessful: false } failed) Log<AppManager>.Warn("Local save unsuccessful in focus-lost flow: {0}", failed.ErrorInfo);
    }

    // ---- Restart ----

    /// <summary>Shuts the game down and starts it again, with the same objects in the same scene.</summary>
    public void Restart()
    {
        Log<AppManager>.Info("Restarting, Load? {0}", IsLoading);
        if (IsLoading) CancelLoading();
        UniqueTask.Reset();
        Attempt(restartFailure, () => AppReloadStart?.Invoke());
        Attempt(restartFailure, () => SaveHere("app-restart"));
        DestroyManagers();
        quarro?.Dispose();
        RestorePreferences();
        ModelDatabase.Shutdown();
        if (LoadingError is not null) Preparations = Preparations.Begin();   // the files that were read may be the cause
        (LoadingError, BuildError, CurrentComplianceState, CurrentGameEvent) = (null, null, null, null);
        (lastLoadingProgressTag, lastExceptionLogged, CurrentPauseState, isRestartDue) = ("", null, PauseState.Unpaused, false);
        StartApp();
    }

    /// <summary>Whether this computer's data was deleted and the game has not restarted since.</summary>
    public bool HasDeletedData => clearedPreferences is not null;

    /// <summary>
    /// Deletes the player, their account and all settings from this computer. Restart the game soon afterwards: until then it uses temporary
    /// preferences, so that none of the old data is written again.
    /// </summary>
    /// <param name="games">The saved games to keep, with which their players continue after signing in here again.</param>
    public void DeleteAllData(KeptGames games = KeptGames.None)
    {
        if (clearedPreferences is not null) return;
        if (games is KeptGames.All) SaveHere("delete-account");
        var preferences = clearedPreferences = Preferences.Current;
        Preferences.Current = new();
        Context.FinishWriting();
        preferences.DeleteAll(except: key => ContextManager.IsKept(key, games));
        preferences.Save();
    }

    /// <summary>Deletes this computer's data after a player's account was deleted. Only the saved games of other players stay. Restart the game afterwards.</summary>
    public void DeleteDataOf(Pid player)
    {
        Context.SeparateCopyOf(player);
        DeleteAllData(KeptGames.OfOthers);
    }

    /// <summary>
    /// Uploads the state of a player who can sign in again, then deletes this computer's data, except the saved games of other players.
    /// Returns false, and deletes nothing, if the upload has failed twice, if another computer has uploaded meanwhile, or if the game has restarted.
    /// </summary>
    public async Task<bool> UploadAndDeleteData()
    {
        var kit = quarro;
        if (kit is { IsLoggedIn: true, IsLoggedInAnonymous: false } && !await TryUpload() && (!CanTryAgain() || !await TryUpload())) return false;
        if (quarro != kit) return false;
        DeleteAllData(KeptGames.OfOthers);
        return true;

        bool CanTryAgain() => quarro == kit && PlayerDataManager.MismatchedCas is null;

        async Task<bool> TryUpload()
        {
            try { return await PlayerDataManager.SaveRemote(); }
            catch (Exception failure)
            {
                Log<AppManager>.Error(failure, "The player could not be uploaded before the local data is deleted.");
                return false;
            }
        }
    }

    void RestorePreferences()
    {
        if (clearedPreferences is null) return;
        (Preferences.Current, clearedPreferences) = (clearedPreferences, null);
    }

    /// <summary>Shuts down all managers in reverse order. An exception in one does not stop the others.</summary>
    public void DestroyManagers()
    {
        managers.Reverse();
        foreach (var (name, manager) in managers)
            if (manager is not Component { IsDestroyed: true }) Attempt($"Exception while destroying manager {name}", manager.Shutdown);
        foreach (var (name, manager) in managers)
            if (manager is IDisposable disposable) Attempt($"Exception while destroying manager {name}", disposable.Dispose);
        managers.Clear();
    }

    // ---- Shutdown ----

    protected override void OnQuit() => IsShutDown = true;

    protected override void OnDestroyed()
    {
        if (IsDestroying) return;
        IsDestroying = true;
        Attempt(destroyFailure, () => SaveHere("app-destroy"));
        Attempt(destroyFailure, DestroyManagers);
        Attempt(destroyFailure, () => quarro?.Dispose());   // without this, the kit's unwritten data would be lost with the process
        RestorePreferences();

        EngineLog.Written -= HandleLog;
        Device.AddressUnopened = null;
        // Static state that is created again when the game starts again.
        ModelDatabase.Shutdown();
        Templates.Reset();
        UniqueTask.Reset();
        PlayerState.TimeOffsetInS = 0;
        InvalidateCachedTime();
        if (singleton == this) (quarro, data) = (null, new(null));
    }

    /// <summary>Runs an action. Logs its exception with the given message, so that the caller's next actions still run.</summary>
    static void Attempt(string failed, Action action)
    {
        try { action(); }
        catch (Exception failure) { Log<AppManager>.Error(failure, failed); }
    }
}
