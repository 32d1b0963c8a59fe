using System.Globalization;
using Tallowmere.App.Kit;
using Tallowmere.Levels;
using Tallowmere.Progress.Requirements;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.App;

/// <summary>Starts play: selects a chapter, and opens its map or a level.</summary>
public partial class AppManager
{
    const string sessionKey = "has_previous_session";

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
}
