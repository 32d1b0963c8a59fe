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

/// <summary>The way from the title into the levels, and what may stand in it.</summary>
public partial class AppManager
{
    const string sessionKey = "has_previous_session", clusterKey = "inkvale_dataservice.player_cluster";

    /// <summary>The event whose levels are being played.</summary>
    public GameEvent? CurrentGameEvent { get; set; }

    // ---- Playing ----

    /// <summary>Whether somebody has begun to play on this computer.</summary>
    public static bool HasPreviousSession => Preferences.Current.GetInt(sessionKey) == 1;

    /// <summary>Lets a returning player go on. With one event there is nothing to choose.</summary>
    public void Play()
    {
        PackageProvider.AuthCallbacksHandler = null;
        var events = PlayableEvents();
        if (events.Count == 0) ShowNothingToPlay();
        else if (events.Count == 1 || UIManager.EventCoordinationController is not { } pager) StartGame(events[0], UIManager.LoadingController);
        else UIManager.OpenDialog(pager)!.ShowChapter(null);
    }

    /// <summary>Leads a new player straight into the first level of all.</summary>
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

    /// <summary>Leads from a screen to an event's levels.</summary>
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

    /// <summary>Opens a level's screen, and begins to play.</summary>
    public void TryStartLevel(Level level)
    {
        UIManager.OpenDialogPrefab(level.levelPrefab!);
        if (UIManager.LoadingController is { IsOpen: true } title) UIManager.Slide(title, UIManager.AnchorPositions.TOP);
        InGameManager.StartNewGame(level.eTID!, autoPlay: true);
    }

    void ShowNothingToPlay() => OfferRestart($"An error occured (NoLevels). Please try restarting. ({GetPlayerId()})");

    // ---- Events ----

    /// <summary>Those that the player sees and that have something to play, in their order.</summary>
    List<GameEvent> PlayableEvents()
    {
        var events = GetEvents(GameEventManager.GetEventList(), RequirementSetType.Visible).FindAll(ev => FirstLevel(ev) is not null);
        events.Sort();
        return events;
    }

    /// <summary>The first level of an event that lacks nothing.</summary>
    string? FirstLevel(GameEvent ev) => ev.levelList?.Find(id => InGameManager.LevelManager.FindMissing(id) is null);

    /// <summary>The events whose conditions of a kind the player meets.</summary>
    public static List<GameEvent> GetEvents(List<GameEvent> events, RequirementSetType type) => events.FindAll(ev =>
        ev.requirements is not { } set || singleton.RequirementManager.CheckRequirements(type switch
        {
            RequirementSetType.Visible => set.Visible,
            RequirementSetType.Unlock => set.Unlock,
            RequirementSetType.Active => set.Active,
            _ => set.Cost,
        }));

    /// <summary>Whether a time is now, or begins within a day. One that cannot be read always is.</summary>
    public static bool IsEventActive(string? startDate, string? endDate) =>
        !TryRead(startDate, out var start) || !TryRead(endDate, out var end) || start <= DateTime.Now.AddDays(1) && end > DateTime.Now;

    static bool TryRead(string? date, out DateTime read) => DateTime.TryParse(date, CultureInfo.InvariantCulture, out read);

    // ---- What may stand in the way ----

    /// <summary>Tells the player that there is no network, and offers to start the game again.</summary>
    public void SetOffline()
    {
        Log<AppManager>.Warn("SetOffline Called");
        if (IsLoading) CancelLoading();
        var (title, body) = Texts is { } texts ? (texts.Localize("offline_header"), texts.Localize("offline_body"))
            : ("No Connection", "You appear to be offline. Please check your network connectivity and restart the game.");
        UIManager.ShowErrorPopup(title, body, "RESTART", Restart);
    }

    /// <summary>Asks whether the game may follow the player, where and when the publisher wants it to. Tells whether it does.</summary>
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

    /// <summary>What kind of player this is: as the maker says, or one of four by the player id.</summary>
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

    /// <summary>Stops everything that moves, where it is. Only screens and music get to where they were going: nobody could lead them on. The argument has no meaning.</summary>
    public void flip(bool removePage)
    {
        UIManager.Arrive();
        AudioManager.Arrive();
        Scene.Tweens.KillAll();
        UniqueTask.Reset();   // what would have ended it has been stopped
    }

    /// <inheritdoc cref="flip"/>
    public void flipBack(bool removePage) => flip(removePage);

    /// <summary>The game plays with the content that it came with.</summary>
    public void disableLiveUpdate() => IsLiveUpdate = false;
}
