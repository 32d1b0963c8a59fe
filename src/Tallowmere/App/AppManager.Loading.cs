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
/// Brings the game up in steps, one after the other, each a routine. A step that fails is the last one: the player is told, and can start
/// the game anew.
/// </summary>
public partial class AppManager
{
    const string loadFailure = "Exception during load";

    readonly List<Routine> transientLoadingRoutines = [];
    Func<IEnumerator>[] loadingQueue = [];
    int loadingQueueIndex;
    Routine? loadingRoutine;
    string lastLoadingProgressTag = "";
    TimeSpan loadStart;
    bool tosAccepted;

    /// <summary>Why loading has failed.</summary>
    public ErrorInfo? LoadingError { get; private set; }

    /// <summary>This build is too old to play.</summary>
    public ErrorInfo? BuildError { get; private set; }

    /// <summary>What became of the player's account, when it closes the game to them.</summary>
    public ComplianceState? CurrentComplianceState { get; private set; }

    /// <summary>How long the kit may take to say who is playing.</summary>
    public float PlayerIdPatience { get; set; } = 30;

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

    /// <summary>Starts a step. Null when it ended at once; what it throws is a loading error.</summary>
    public Routine? StartLoadingSubroutine(Func<IEnumerator> starter) => StartLoadingSubroutine(starter());

    /// <inheritdoc cref="StartLoadingSubroutine(Func{IEnumerator})"/>
    public Routine? StartLoadingSubroutine(IEnumerator steps)
    {
        var routine = StartRoutine(LoadingRoutineClosure(steps));
        if (routine is not null) transientLoadingRoutines.Add(routine);
        return routine;
    }

    /// <summary>Goes through the steps of a routine, and takes what they throw as the error with which loading ends.</summary>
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
            if (LoadingError is not null) yield break;   // an inner one has failed
        }
    }

    /// <summary>Starts a routine that has nothing to do with loading.</summary>
    public Routine? StartDelegatedRoutine(IEnumerator routine) => StartRoutine(routine);

    /// <summary>Ends loading where it stands, without a word. The managers are updated from now on.</summary>
    public void CancelLoading()
    {
        loadingRoutine?.Stop();
        loadingRoutine = null;
        foreach (var routine in transientLoadingRoutines) routine.Stop();
        (IsLoading, IsDone) = (false, true);
    }

    /// <summary>Tells how loading has ended.</summary>
    void finalizeSetup()
    {
        (loadingRoutine, IsLoading, IsDone) = (null, false, true);
        if (!HasFailed) LetPlay();
        if (LoadingError is not null)
            OfferRestart($"An error occured while loading the game. Please try restarting. ({GetPlayerId()})", LoadingError);
        else if (CurrentComplianceState is not null) UIManager.OpenComplianceDialog(CurrentComplianceState);
        else if (BuildError is not null)
            UIManager.ShowBlockingPopup("Update Available", "There's a new version of the game! Please update in order to play");
        else if (PlayerDataManager.LostLogin is { } reason) TellOfLostLogin(reason);
    }

    void LetPlay()
    {
        Attempt("Exception while reporting the load time", () =>
        {
            var seconds = (TimeInFront - loadStart).TotalSeconds - (UIManager.TimeSpentInAuthFlow);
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

    /// <summary>Asks the player to accept the terms, if there are new ones. Tells whether it asks.</summary>
    public bool TryShowTermsOfService()
    {
        tosAccepted = UIManager.TermsOfServiceController is null || !TermsOfServiceManager.ShouldPrompt();
        if (!tosAccepted && UIManager.OpenPopupPrefab<Popup>(UIManager.TermsOfServiceController, onCloseCallback: () => tosAccepted = true) is null)
            throw new InvalidOperationException("The terms of service cannot be shown.");   // or everybody would wait for ever
        return !tosAccepted;
    }

    public bool CheckForSessionStartDialog() => TryShowTermsOfService();

    IEnumerator SetUpCompliance()
    {
        RaiseLoadingProgress("Compliance");
        if (SocialEngine?.ServicesCommon.Client is not { } client) yield break;

        var asked = ComplianceState.Get(client);
        _ = asked.ContinueWith(static ended => ended.Exception, TaskScheduler.Default);   // who restarts meanwhile does not look at it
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

        for (var end = Scene.Clock.RealTime + PlayerIdPatience; GetPlayerId() is null;)
        {
            if (Scene.Clock.RealTime > end) throw new TimeoutException("Nobody has signed in.");
            yield return Wait.EndOfFrame;
        }
        var asked = RetrievefromUserData();
        yield return new WaitForTask(asked, 0);
        if (!asked.IsCompletedSuccessfully) LoadingError = new(null, "Error while retrieving player attributes.", exception: CauseOf(asked));
        yield return Wait.EndOfFrame;
    }

    /// <summary>Adds what the maker knows of the player to their configuration. Without settings there is nothing to ask.</summary>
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
        if (quarro is null) PlayerDataManager.EnterPlayer();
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

    IEnumerator SetUpDelay()
    {
        RaiseLoadingProgress("Almost There");
        yield return Wait.Seconds(1);
    }

    static Exception? CauseOf(Task task) => task.Exception?.InnerException ?? task.Exception;
}
