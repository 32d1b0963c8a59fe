using System.Globalization;
using Quarro.Core.QLogger;
using Tallowmere.App.Kit;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Config;
using Tallowmere.Progress.Requirements;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.App;

/// <summary>Starts play: selects a chapter, opens its map or a level, and handles what can interrupt that.</summary>
public partial class AppManager
{
    const string sessionKey = "has_previous_session", clusterKey = "inkvale_dataservice.player_cluster";

    /// <summary>The chapter whose levels are being played; null until one is selected.</summary>
    public GameEvent? CurrentGameEvent { get; set; }

    // ---- Playing ----

    /// <summary>Whether a first game has been started on this computer before.</summary>
    public static bool HasPreviousSession => Preferences.Current.GetInt(sessionKey) == 1;

    /// <summary>Continues a returning player's game: opens the map of the only chapter, or lets the player choose one.</summary>
    public void Play()
    {
        PackageProvider.AuthCallbacksHandler = null;
        var events = PlayableEvents();
        if (events.Count == 0) ShowNothingToPlay();
        else if (events.Count == 1 || UIManager.EventCoordinationController is not { } pager) StartGame(events[0], UIManager.LoadingController);
        else UIManager.OpenDialog(pager)!.ShowChapter(null);
    }

    /// <summary>Starts the first level of the first chapter, for a new player.</summary>
    public void StartFirstTimeGameFlow()
    {
        if (PlayableEvents() is not [var first, ..])
        {
            ShowNothingToPlay();
            return;
        }
        SetupEvent(first);
        TryStartLevel(Levelset.GetLevelByName(FirstLevel(first))!);
        Preferences.Current.SetInt(sessionKey, 1);
    }

    /// <summary>Selects a chapter and replaces the given screen with its map.</summary>
    public void StartGame(GameEvent ev, UIElement? source)
    {
        SetupEvent(ev);
        UIManager.TransitionScreens(UIManager.LevelMenuController, source);
    }

    public void SetupEvent(GameEvent ev)
    {
        if (!Context.IsValid) throw new InvalidOperationException("Context invalid, cannot start game");
        CurrentGameEvent = ev;
        UIManager.LevelMenuController?.SetupFromEvent(ev);
    }

    /// <summary>Opens a level's screen and starts the level.</summary>
    public void TryStartLevel(Level level)
    {
        UIManager.OpenDialogPrefab(level.levelPrefab!);
        if (UIManager.LoadingController is { IsOpen: true } title) UIManager.Slide(title, UIManager.AnchorPositions.TOP);
        InGameManager.StartNewGame(level.eTID!, autoPlay: true);
    }

    void ShowNothingToPlay() => OfferRestart($"An error occured (NoLevels). Please try restarting. ({GetPlayerId()})");

    // ---- Chapters ----

    /// <summary>Returns the visible chapters that have a playable level, in their order.</summary>
    List<GameEvent> PlayableEvents()
    {
        var events = GetEvents(GameEventManager.GetEventList(), RequirementSetType.Visible).FindAll(ev => FirstLevel(ev) is not null);
        events.Sort();
        return events;
    }

    /// <summary>Returns the id of a chapter's first level whose content is complete; null if there is none.</summary>
    string? FirstLevel(GameEvent ev) => ev.levelList?.Find(id => InGameManager.LevelManager.FindMissing(id) is null);

    /// <summary>Returns the chapters whose requirements of a type the player meets.</summary>
    public static List<GameEvent> GetEvents(List<GameEvent> events, RequirementSetType type) => events.FindAll(ev =>
        ev.requirements is not { } set || singleton.RequirementManager.CheckRequirements(type switch
        {
            RequirementSetType.Visible => set.Visible,
            RequirementSetType.Unlock => set.Unlock,
            RequirementSetType.Active => set.Active,
            _ => set.Cost,
        }));

    /// <summary>Whether the current time lies between two dates, or the first date is less than a day away. Also true if a date cannot be parsed.</summary>
    public static bool IsEventActive(string? startDate, string? endDate) =>
        !TryRead(startDate, out var start) || !TryRead(endDate, out var end) || start <= DateTime.Now.AddDays(1) && end > DateTime.Now;

    static bool TryRead(string? date, out DateTime read) => DateTime.TryParse(date, CultureInfo.InvariantCulture, out read);

    // ---- Network and tracking consent ----

    /// <summary>Tells the player that there is no network, and offers to start the game again.</summary>
    public void SetOffline()
    {
        Log<AppManager>.Warn("SetOffline Called");
        if (IsLoading) CancelLoading();
        var (title, body) = Texts is { } texts ? (texts.Localize("offline_header"), texts.Localize("offline_body"))
            : ("No Connection", "You appear to be offline. Please check your network connectivity and restart the game.");
        UIManager.ShowErrorPopup(title, body, "RESTART", Restart);
    }

    /// <summary>Asks for consent to tracking, if the publisher's settings want that at this location. Returns whether the dialog was opened.</summary>
    public bool TryPopATTDialog(ATTPopupLocation fromLocation)
    {
        if (quarro is not { ATTCapable: true } || TuningData?.QuarroIncData is not { } publisher) return false;
        if (publisher.ATTPopupLocation is ATTPopupLocation.Never || publisher.ATTPopupLocation != fromLocation) return false;
        if (!IsValid || !Context.IsValid || Context.Player is not { DidShowNativeATTDialog: false } player) return false;

        var lastTime = player.LastTimeShownATTPreface;
        var delay = publisher.ATTPopupDeclineDelaySeconds;
        if (lastTime > TimeStamp.Zero && (delay < 1 || (TimeStamp.Now - lastTime).TotalSeconds < delay)) return false;
        return UIManager.IsInitialized && UIManager.OpenPopupPrefab<Popup>(UIManager.ATTDialogController, onCloseCallback: UIManager.RunActionQueue) is not null;
    }

    // ---- The player ----

    public PlayerData? getPlayer() => InGameManager.GetPlayerModelData();

    /// <summary>
    /// The player's type: the one that the maker's services have assigned, or one of four derived from the player id. Null without a player id.
    /// </summary>
    public string? getPlayerCluster()
    {
        if (getPlayer()?.getAttribute(clusterKey) is { } known) return $"{known}";
        return GetPlayerId() is not { } id ? null : (id.Value % 4) switch { 0 => "achiever", 1 => "explorer", 2 => "killer", 3 => "socializer", _ => "default" };
    }

    // ---- Moving screens ----

    /// <summary>Slides a screen from one side to another.</summary>
    public static Tween TransitionSceneObject(SceneObject go, UIManager.AnchorPositions from, UIManager.AnchorPositions to)
    {
        var ui = singleton.UIManager;
        go.Transform.Position = ui.GetAnchor(from);
        return ui.Slide(go.Get<UIElement>()!, to);
    }

    public static Tween TransitionSceneObject(SceneObject go, UIManager.AnchorPositions pos) => singleton.UIManager.Slide(go.Get<UIElement>()!, pos);

    /// <summary>
    /// Stops all tweens where they are. Screens and music first jump to their final state, since nothing would continue their transitions. The
    /// parameter has no effect.
    /// </summary>
    public void flip(bool removePage)
    {
        UIManager.CompleteTransitions();
        AudioManager.CompleteFades();
        Scene.Tweens.KillAll();
        UniqueTask.Reset();   // the tweens that would have ended a running task are stopped
    }

    /// <inheritdoc cref="flip"/>
    public void flipBack(bool removePage) => flip(removePage);

    /// <summary>Turns off content downloads: the game uses the content that it was shipped with.</summary>
    public void disableLiveUpdate() => IsLiveUpdate = false;
}
