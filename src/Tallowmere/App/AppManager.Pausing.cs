using Quarro.Core.QLogger;
using Tallowmere.Progress;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App;

/// <summary>Whether the game is paused, and how it ends: for good, or to begin anew in the same place.</summary>
public partial class AppManager
{
    public enum PauseState { Unset, Paused, Unpaused }

    const string pauseFailure = "Exception while pausing", destroyFailure = "Exception in destroy flow", restartFailure = "Exception before a restart";

    /// <summary>Seconds, where the game is not tuned otherwise.</summary>
    const int SessionTimeout = 900;

    /// <summary>Seconds after a pause in which a save of then may still time out.</summary>
    const double LateTimeout = 8;

    TimeStamp pausedAt = TimeStamp.Zero, unpauseAt = TimeStamp.Zero;
    TimeSpan timeInFront;   // up to the last pause or its end
    long inFrontSince;
    bool isRestartDue;   // once the player has closed the ad that covers the game
    Preferences? emptied;   // the true ones, while the game runs on without them

    public PauseState CurrentPauseState { get; private set; }

    /// <summary>Goes on while the game is not paused, evenly when somebody sets the clock.</summary>
    internal TimeSpan TimeInFront => CurrentPauseState == PauseState.Paused ? timeInFront : timeInFront + TimeStamp.Clock.GetElapsedTime(inFrontSince);

    /// <summary>Whether a pause or its end would change anything.</summary>
    public bool GetIsPauseStateNot(bool paused) => CurrentPauseState == (paused ? PauseState.Unpaused : PauseState.Paused);

    protected override void OnPaused(bool paused)
    {
        Log<AppManager>.Info("Paused: {0}, was {1}", paused, CurrentPauseState);
        if (!GetIsPauseStateNot(paused)) return;

        Attempt(pauseFailure, () => SocialEngine?.Pause(paused));
        (timeInFront, inFrontSince) = (TimeInFront, TimeStamp.Clock.GetTimestamp());
        CurrentPauseState = paused ? PauseState.Paused : PauseState.Unpaused;
        for (var i = 0; i < managers.Count; i++)
        {
            var manager = managers[i].Manager;
            Attempt(pauseFailure, () => manager.OnPause(paused));
        }
        if (paused) OnWentAway();
        else OnCameBack();
    }

    void OnWentAway()
    {
        if (!Context.IsInitialized) return;   // the game has not started yet
        pausedAt = TimeStamp.Now;
        Attempt(pauseFailure, () => SaveHere("app-pause"));
    }

    /// <summary>
    /// After a long time the game begins anew, as it does when the last save got lost. Whoever is watching an ad for a reward closes it and is
    /// paid before.
    /// </summary>
    void OnCameBack()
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

    /// <summary>Whether a save turns out only now to have got lost during the last pause.</summary>
    bool DidSaveTimeOut() => CurrentPauseState == PauseState.Unpaused && !IsLoading && PlayerDataManager.DidTimeoutDuringPause
        && (TimeStamp.Now - unpauseAt).TotalSeconds < LateTimeout;

    /// <summary>Saves the player, if there is anything new to save.</summary>
    void SaveHere(string flow)
    {
        if (Context.ShouldSaveLocal && Context.TrySaveLocalBlob() is { IsSuccessful: false } failed)
            Log<AppManager>.Warn($"Local save unsuccessful in {flow} flow: {{0}}", failed.ErrorInfo);
    }

    // ---- Starting anew ----

    /// <summary>Ends the game and begins it again, with the same objects in the same scene.</summary>
    public void Restart()
    {
        Log<AppManager>.Info("Restarting, Load? {0}", IsLoading);
        if (IsLoading) CancelLoading();
        UniqueTask.Reset();
        Attempt(restartFailure, () => AppReloadStart?.Invoke());
        Attempt(restartFailure, () => SaveHere("app-restart"));
        DestroyManagers();
        quarro?.Dispose();
        RememberAgain();
        ModelDatabase.Shutdown();
        if (LoadingError is not null) Preparations = Preparations.Begin();   // what was read may be why
        (LoadingError, BuildError, CurrentComplianceState, CurrentGameEvent) = (null, null, null, null);
        (lastLoadingProgressTag, lastExceptionLogged, CurrentPauseState, isRestartDue) = ("", null, PauseState.Unpaused, false);
        StartApp();
    }

    /// <summary>Whether all has been forgotten, and the game has not begun anew since.</summary>
    public bool HasForgotten => emptied is not null;

    /// <summary>
    /// Makes this computer forget its player, their account and all their settings, at once. Restart the game soon: what still runs until
    /// then is written nowhere, so that nothing of the old life comes back.
    /// </summary>
    public void ForgetEverything()
    {
        if (emptied is not null) return;
        emptied = Preferences.Current;
        Preferences.Current = new();
        Context.FinishWriting();
        emptied.DeleteAll();
        emptied.Save();
    }

    /// <summary>The same for players who ask for it. Whoever can sign in again finds there what they have won last, if it can be uploaded.</summary>
    public async Task UploadAndForget()
    {
        if (quarro is { IsLoggedIn: true, IsLoggedInAnonymous: false })
        {
            try { await PlayerDataManager.SaveRemote(); }
            catch (Exception failure) { Log<AppManager>.Error(failure, "The player could not be uploaded before a reset"); }
        }
        ForgetEverything();
    }

    void RememberAgain()
    {
        if (emptied is null) return;
        (Preferences.Current, emptied) = (emptied, null);
    }

    /// <summary>Shuts all managers down, the last one first, whatever becomes of any of them.</summary>
    public void DestroyManagers()
    {
        managers.Reverse();
        foreach (var (name, manager) in managers)
            if (manager is not Component { IsDestroyed: true }) Attempt($"Exception while destroying manager {name}", manager.Shutdown);
        foreach (var (name, manager) in managers)
            if (manager is IDisposable disposable) Attempt($"Exception while destroying manager {name}", disposable.Dispose);
        managers.Clear();
    }

    // ---- The end ----

    protected override void OnQuit() => IsShutDown = true;

    protected override void OnDestroyed()
    {
        if (IsDestroying) return;
        IsDestroying = true;
        Attempt(destroyFailure, () => SaveHere("app-destroy"));
        Attempt(destroyFailure, DestroyManagers);
        Attempt(destroyFailure, () => quarro?.Dispose());   // the process ends, and with it whatever the kit has not written
        RememberAgain();

        EngineLog.Written -= HandleLog;
        Device.AddressUnopened = null;
        // What is read anew when the game begins again.
        ModelDatabase.Shutdown();
        Templates.Reset();
        UniqueTask.Reset();
        PlayerState.TimeOffsetInS = 0;
        ReadClockAnew();
        if (singleton == this) (quarro, data) = (null, new(null));
    }

    /// <summary>Does one thing of several that all have to be tried.</summary>
    static void Attempt(string failed, Action action)
    {
        try { action(); }
        catch (Exception failure) { Log<AppManager>.Error(failure, failed); }
    }
}
