using System.Collections;
using System.Diagnostics;
using System.Globalization;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Tallowmere.Account.Privacy;
using Tallowmere.App.Assets;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Progress.Config;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App;

/// <summary>
/// Loads the game in steps, which are routines that run one after the other. If a step fails, loading ends, and the player sees why and can
/// restart the game.
/// </summary>
public partial class AppManager
{
    const string loadFailure = "Exception during load";

    /// <summary>The routines of the loading steps. <see cref="CancelLoading"/> stops them.</summary>
    readonly List<Routine> transientLoadingRoutines = [];
    Func<IEnumerator>[] loadingQueue = [];
    int loadingQueueIndex;
    Routine? loadingRoutine;
    string lastLoadingProgressTag = "";
    TimeSpan loadStart;
    bool tosAccepted;

    /// <summary>Why loading has failed; null if it has not.</summary>
    public ErrorInfo? LoadingError { get; private set; }

    /// <summary>Set if this build is too old to play.</summary>
    public ErrorInfo? BuildError { get; private set; }

    /// <summary>The state of the player's account if it is closed, so that they cannot play; null otherwise.</summary>
    public ComplianceState? CurrentComplianceState { get; private set; }

    /// <summary>Seconds to wait for the kit to provide the player's id before loading fails.</summary>
    public float PlayerIdTimeout { get; set; } = 30;

    bool HasFailed => LoadingError is not null || BuildError is not null || CurrentComplianceState is not null;

    // ---- The queue ----

    public IEnumerator LoadingRoutine()
    {
        (IsLoading, IsDone) = (true, false);
        loadingQueue =
        [
            SetUpScreen, SetUpDataServices, SetupNotifs, SetUpAssets, SetUpBuildCheck, SetUpTOS,
            SetUpCompliance, SetUpVaro, SetUpPlayerAttributes, SetUpWordsDictionary, SetUpPlayerData, SetUpDelay,
        ];
        var (id, total) = (Guid.NewGuid().ToString(), 0d);
        for (loadingQueueIndex = 0; loadingQueueIndex < loadingQueue.Length && !HasFailed; loadingQueueIndex++)
        {
            var start = Stopwatch.GetTimestamp();
            var step = StartLoadingSubroutine(loadingQueue[loadingQueueIndex]);
            yield return step;
            if (step?.Failure is { } failure) LoadingError ??= new(null, loadFailure, exception: failure);
            var seconds = Stopwatch.GetElapsedTime(start).TotalSeconds;
            ReportStep(id, seconds, total += seconds);
        }
        transientLoadingRoutines.Clear();
        finalizeSetup();
    }

    void ReportStep(string id, double seconds, double total) => Attempt("Exception while reporting a step", () => SocialEngine?.Log?.Service.Log("info", new()
    {
        ["logName"] = "loadingProgress",
        ["logLevel"] = "info",
        ["loadingPartId"] = id,
        ["loadingPart"] = lastLoadingProgressTag,
        ["loadingPartIndex"] = loadingQueueIndex.ToString(CultureInfo.InvariantCulture),
        ["loadingPartTime"] = seconds.ToString(CultureInfo.InvariantCulture),
        ["loadingPartTimeTotal"] = total.ToString(CultureInfo.InvariantCulture),
    }));

    public void RaiseLoadingProgress(string tag)
    {
        lastLoadingProgressTag = tag;
        LoadingProgress?.Invoke((loadingQueueIndex + 1) / (float)loadingQueue.Length, tag);
    }

    /// <summary>Starts a loading step as a routine. Returns null if it has already ended. An exception in it becomes the loading error.</summary>
    public Routine? StartLoadingSubroutine(Func<IEnumerator> starter) => StartLoadingSubroutine(starter());

    /// <inheritdoc cref="StartLoadingSubroutine(Func{IEnumerator})"/>
    public Routine? StartLoadingSubroutine(IEnumerator steps)
    {
        var routine = StartRoutine(LoadingRoutineClosure(steps));
        if (routine is not null) transientLoadingRoutines.Add(routine);
        return routine;
    }

    /// <summary>Runs a routine and the routines nested in it. An exception ends them and becomes the loading error.</summary>
    public IEnumerator LoadingRoutineClosure(IEnumerator routine)
    {
        while (true)
        {
            object? awaited;
            try
            {
                if (!routine.MoveNext()) yield break;
                awaited = routine.Current;
            }
            catch (Exception failure)
            {
                LoadingError ??= new(null, loadFailure, exception: failure);
                yield break;
            }
            yield return awaited is IEnumerator inner ? LoadingRoutineClosure(inner) : awaited;
            if (LoadingError is not null) yield break;   // a nested routine has failed
        }
    }

    /// <summary>Starts a routine that is independent of loading: it continues when loading is cancelled.</summary>
    public Routine? StartDelegatedRoutine(IEnumerator routine) => StartRoutine(routine);

    /// <summary>Stops loading without a message. The managers are updated from now on.</summary>
    public void CancelLoading()
    {
        loadingRoutine?.Stop();
        loadingRoutine = null;
        foreach (var routine in transientLoadingRoutines) routine.Stop();
        (IsLoading, IsDone) = (false, true);
    }

    /// <summary>Ends loading: the game can be played, or the player sees why not.</summary>
    void finalizeSetup()
    {
        (loadingRoutine, IsLoading, IsDone) = (null, false, true);
        if (!HasFailed) CompleteLoading();
        if (LoadingError is not null)
            OfferRestart($"An error occured while loading the game. Please try restarting. ({GetPlayerId()})", LoadingError);
        else if (CurrentComplianceState is not null) UIManager.OpenComplianceDialog(CurrentComplianceState);
        else if (BuildError is not null)
            UIManager.ShowBlockingPopup("Update Available", "There's a new version of the game! Please update in order to play");
        else if (PlayerDataManager.LostLogin is { } reason) ShowLostLogin(reason);
    }

    void CompleteLoading()
    {
        Attempt("Exception while reporting the load time", () =>
        {
            var seconds = (UnpausedTime - loadStart).TotalSeconds - UIManager.TimeSpentInAuthFlow;
            AnalyticsService?.Count("performance", (int)Math.Round(Math.Max(0, seconds)), "load_time", "load_screen", "exclude_auth");
            AnalyticsService?.OnStartInteractive();
        });
        try
        {
            LoadingComplete?.Invoke();
            TryPopATTDialog(ATTPopupLocation.Loading);
        }
        catch (Exception failure) { LoadingError = new(null, loadFailure, exception: failure); }
    }

    // ---- The steps ----

    IEnumerator SetUpScreen()
    {
        lastLoadingProgressTag = "splash";
        UIManager.OpenDialog(UIManager.LoadingController);
        yield break;
    }

    IEnumerator SetUpDataServices()
    {
        RaiseLoadingProgress("Data Services");
        if (quarro is not null) yield return new WaitForTask(quarro.AutoLogin(), 0);
        Log<AppManager>.Info("Setting up Data Service");
        data = new(SocialEngine);
        yield return Wait.EndOfFrame;
    }

    IEnumerator SetupNotifs()
    {
        RaiseLoadingProgress("Notifs");
        yield return NotificationManager.SetupNotifs();
    }

    IEnumerator SetUpAssets()
    {
        RaiseLoadingProgress("Assets");
        Log<AppManager>.Info("Starting Asset Ingestion");
        StopwatchStack.Start("LoadAssets", null);
        yield return AssetManager.loadAssets(host, IsLiveUpdate);
        Log<AppManager>.Info("Asset loading complete");
        if (ContentDeliveryManager.DidFailFetch) data.countCall("app", "content_ingestion_failed");
        else data.countCall("app", "content_ingestion_complete", ContentDeliveryManager.KilnHash);
        RaiseAssetsLoaded();
        StopwatchStack.StopPopAndLog(false);
        StopwatchStack.PrintAllAndClear();
        StopwatchStack.StopAndClearAll();
    }

    IEnumerator SetUpBuildCheck()
    {
        RaiseLoadingProgress("Checking for updates");
        BuildError = BuildCheck.Refuse(EnvironmentSettings.build_number, TuningData?.lowestVersion);
        yield return Wait.EndOfFrame;
    }

    IEnumerator SetUpTOS()
    {
        TryShowTermsOfService();
        while (!tosAccepted) yield return Wait.EndOfFrame;
    }

    /// <summary>Asks the player to accept the terms of service, if there are new ones. Returns whether the popup was opened.</summary>
    public bool TryShowTermsOfService()
    {
        tosAccepted = UIManager.TermsOfServiceController is null || !TermsOfServiceManager.ShouldPrompt();
        if (!tosAccepted && UIManager.OpenPopupPrefab<Popup>(UIManager.TermsOfServiceController, onCloseCallback: () => tosAccepted = true) is null)
            throw new InvalidOperationException("The terms of service cannot be shown.");   // otherwise loading would wait for ever
        return !tosAccepted;
    }

    public bool CheckForSessionStartDialog() => TryShowTermsOfService();

    IEnumerator SetUpCompliance()
    {
        RaiseLoadingProgress("Compliance");
        if (SocialEngine?.ServicesCommon.Client is not { } client) yield break;

        var asked = ComplianceState.Get(client);
        _ = asked.ContinueWith(static ended => ended.Exception, TaskScheduler.Default);   // marks its exception as observed, because a restart abandons this task
        yield return new WaitForTask(asked, 0);
        if (!asked.IsCompletedSuccessfully) LoadingError = new(null, "Error while retrieving compliance state.", exception: CauseOf(asked));
        else if (asked.Result is { Status: "delete" } closed) CurrentComplianceState = closed;
    }

    IEnumerator SetUpVaro()
    {
        RaiseLoadingProgress("Fetch Varo Data");
        VaroExperimentParser.FetchAssignedExperimentVariants();
        yield return Wait.EndOfFrame;
    }

    IEnumerator SetUpPlayerAttributes()
    {
        RaiseLoadingProgress("PID");
        if (quarro is null) yield break;

        for (var end = Scene.Clock.RealTime + PlayerIdTimeout; GetPlayerId() is null;)
        {
            if (Scene.Clock.RealTime > end) throw new TimeoutException("No player was signed in in time.");
            yield return Wait.EndOfFrame;
        }
        var asked = RetrievefromUserData();
        yield return new WaitForTask(asked, 0);
        if (!asked.IsCompletedSuccessfully) LoadingError = new(null, "Error while retrieving player attributes.", exception: CauseOf(asked));
        yield return Wait.EndOfFrame;
    }

    /// <summary>
    /// Copies the player's attributes from the maker's services to the player's configuration. Does nothing if the settings name no attributes.
    /// </summary>
    async Task RetrievefromUserData()
    {
        if (SocialEngine?.ServicesCommon.Client is not { } client || data.getSettings()?.userAttributes is not { Count: > 0 } names) return;

        var known = await UserAttributes.Get(client, names);
        if (!known.IsSuccessful || getPlayer() is not { } player) return;
        foreach (var (key, value) in known.SuccessValue) player.addAttribute(key, value);
    }

    IEnumerator SetUpWordsDictionary()
    {
        RaiseLoadingProgress("Words");
        var words = Preparations.Words;
        yield return new WaitForTask(words, 0);
        InGameManager.registerDictionaries(words.GetAwaiter().GetResult());
        yield return Wait.EndOfFrame;
    }

    IEnumerator SetUpPlayerData()
    {
        RaiseLoadingProgress("Player Data");
        if (quarro is null) PlayerDataManager.LoadOrCreatePlayer();
        else
        {
            var login = PlayerDataManager.Login();
            yield return new WaitForTask(login, 0);
            if (login.GetAwaiter().GetResult() is { IsSuccessful: false } failed)
            {
                Context.SetContextFaulted(failed.ErrorInfo);
                LoadingError = failed.ErrorInfo;
                yield break;
            }
        }

        var player = Context.Player!;
        if (player.ComplianceStatus is { Length: > 0 } status) CurrentComplianceState = new(status, DateTime.Now);
        CheckDay();
        yield return Wait.EndOfFrame;
        ScriptableActionManager.PopulateScriptableActions(new(SystemEventType.Invalid, null));
        AudioManager.PlayMusic("e_music_theme");
        RaisePlayerLoaded();
        EngineLog.Info($"Player {GetPlayerId()} has {player.Inventory.GetAmount("e_item_coin")} coins");
        data.countCall(StatsCommon.Game, "session_start", player.CurrentExperience.ToString(CultureInfo.InvariantCulture), player.Profile?.PlayerName, player.Inventory.GetAmount("e_item_coin").ToString(CultureInfo.InvariantCulture), (player.CurrentLevel?.Number ?? 0).ToString(CultureInfo.InvariantCulture));
    }

    /// <summary>Waits for a second after the last step.</summary>
    IEnumerator SetUpDelay()
    {
        RaiseLoadingProgress("Almost There");
        yield return Wait.Seconds(1);
    }

    static Exception? CauseOf(Task task) => task.Exception?.InnerException ?? task.Exception;
}
