using System.Collections;
using System.Globalization;
using Quarro.Core.QLogger;
using Quarro.Metrics.Analytics;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.HUD;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Levels.Map;

/// <summary>
/// The map screen of a chapter, on which the player chooses a level. It also raises the events that start the stories of the chapter's beginning, of each
/// level that was won, and of its end.
/// </summary>
public class LevelMenuController : Dialog
{
    GameEvent? gameEvent;
    GameState? gs;
    NodeMapGenerator? nmg;

    /// <summary>An invisible button that opens the chapter selection. The back key presses it.</summary>
    [Cloned] internal SceneObject? _dummyBackButton;

    /// <summary>An invisible button that asks whether to leave the game. The back key presses it while <see cref="_dummyBackButton"/> is disabled.</summary>
    [Cloned] internal SceneObject? _leaveButton;

    [Cloned] internal MapStep? _step;

    /// <summary>Whether the end of the chapter has been announced, so that the next chapter is shown as soon as the story of the end is over.</summary>
    bool leadsToNextChapter;

    /// <summary>Whether the animation that follows a win is still playing.</summary>
    internal bool IsWinAnimationPlaying => _step is { IsOpen: true };

    public bool HasEvent => gameEvent is not null;

    // ---- The chapter ----

    /// <summary>Shows a chapter and makes it the current one.</summary>
    public void SetupFromEvent(GameEvent gameEvent)
    {
        this.gameEvent = gameEvent;
        _appManager.CurrentGameEvent = gameEvent;
        UI.ShowTownOf(gameEvent);
        RefreshDummyBackButton();
        gameEvent.TryExecuteStartGrants();
        nmg = Object.GetBelow<NodeMapGenerator>();
        nmg?.SetupGenerator(gameEvent, _appManager);
    }

    public void Refresh()
    {
        if (gameEvent is not null) SetupFromEvent(gameEvent);
    }

    /// <summary>
    /// Chooses what the back key does: it opens the chapter selection once the player has unlocked that and can see more than one chapter; else it leaves
    /// the game.
    /// </summary>
    public void RefreshDummyBackButton()
    {
        var leadsBack = _appManager.CurrentGameEvent is not null && !UI.PopupsOpen
            && HudElement.IsEarned(ChapterSelectHUDIcon.Id) && ChapterSelectHUDIcon.HasChoice;
        UIUtils.SafeSetActive(_dummyBackButton, leadsBack);
        UIUtils.SafeSetActive(_leaveButton, !leadsBack);
    }

    public void ReturnToEventsMenu() => UI.ReturnToEventsMenu(IsOpen);

    /// <summary>Closes the map and starts a level. If the level or something that it needs is missing, shows a message and stays on the map.</summary>
    public void StartLevel(string id)
    {
        var engine = _appManager.InGameManager;
        if (engine.LevelManager.FindMissing(id) is { } missing)
        {
            Log<LevelMenuController>.Error(missing);
            UI.ShowMessagePopup("A page is missing", "This level cannot be played.", "OK");
            return;
        }
        UI.OpenDialogPrefab(Levelset.GetLevelByName(id)!.levelPrefab!, new() { PreferredZ = -100 });
        Close();
        engine.StartNewGame(id, autoPlay: true);
    }

    /// <summary>Opens the info popup of a level that the player has just lost, as soon as the map is shown and nothing else is open.</summary>
    internal void OfferRetry(Level level)
    {
        if (level.eTID is { } id && gameEvent?.GetIndexOfLevel(id) >= 0) StartRoutine(Offer());

        IEnumerator Offer()
        {
            yield return Wait.Until(() => !IsOpen || IsIdle && !UI.InputBlocked && !Scene.Input.IsCovered);
            if (IsOpen && !IsClosing) UI.OpenPopupPrefab<LevelInfoController>(LevelInfoTemplate.Path, onOpenCallback: sheet => sheet.Setup(level, locked: false, () => StartLevel(id)));
        }
    }

    // ---- The events that start its stories. Input is blocked until they have been raised. ----

    GameEvent? Chapter => _appManager.CurrentGameEvent;

    int LevelsWon => gs!.getCounter(Chapter!.GetEventLevelCounter());

    bool IsEntered => gs!.getCounter(EnteredMark) != 0;

    /// <summary>Whether all levels are won, but the end of the chapter has not been announced yet.</summary>
    bool IsEndDue => Chapter!.levelList?.Count == Math.Max(LevelsWon, 1) && !Chapter.IsFinished;

    string EnteredMark => $"system.{Chapter!.eTID}_enter_event";

    protected override bool OnInit() => true;

    protected override void OnSubscribe()
    {
        _appManager.SystemEventManager.Subscribe(SystemEventType.OnUiElementClosed, OnOtherClosed);
        _appManager.SystemEventManager.Subscribe(SystemEventType.OnEventEndSequenceCompleted, OnChapterEnded);
    }

    protected override void OnUnsubscribe()
    {
        _appManager.SystemEventManager.Unsubscribe(SystemEventType.OnUiElementClosed, OnOtherClosed);
        _appManager.SystemEventManager.Unsubscribe(SystemEventType.OnEventEndSequenceCompleted, OnChapterEnded);
    }

    /// <summary>Updates the back key, which does not open the chapter selection while a popup is open.</summary>
    void OnOtherClosed(SystemEvent systemEvent) => RefreshDummyBackButton();

    /// <summary>After the last chapter and its story, shows a message that this was the end of the game, how many stars can still be earned, and where most of them are.</summary>
    void OnChapterEnded(SystemEvent systemEvent)
    {
        var chapters = AppManager.GetEvents(GameEventManager.GetEventList(), RequirementSetType.Visible);
        if (chapters.TrueForAll(static chapter => chapter.IsFinished)) StartRoutine(ShowEndMessage());

        IEnumerator ShowEndMessage()
        {
            yield return Wait.Until(() => !IsOpen || IsStoryOver);
            if (!IsOpen || IsClosing) yield break;
            var (texts, stars) = (_appManager.LocalizationManager, chapters.Sum(static chapter => chapter.StarsLeft));
            var richest = chapters.MaxBy(static chapter => chapter.StarsLeft)?.eventName ?? "";
            UI.ShowMessagePopup(texts.Localize("all_told_header"), stars switch
            {
                0 => texts.Localize("all_told_no_stars"),
                1 => texts.Localize("all_told_one_star", [richest]),
                _ => texts.Localize("all_told_stars", [stars.ToString(CultureInfo.InvariantCulture), richest]),
            }, "OK");
        }
    }

    protected override void OnBeforeOpen()
    {
        gs = GameState.GetGameState();
        if (Chapter is { } chapter)
        {
            if (LevelsWon > 0) Initiate(SystemEventType.OnNodemapSequenceInitiated, chapter.GetLevelAtIndex(LevelsWon - 1));
            if (IsEndDue) Initiate(SystemEventType.OnEventEndSequenceInitiated, chapter.eTID);
            if (!IsEntered) Initiate(SystemEventType.OnEventStartSequenceInitiated, chapter.eTID);
            else if (IsStoryUnfinished(SystemEventType.OnEventStartSequenceCompleted, chapter.eTID)) UI.InputBlocked = true;
            if (chapter.GetLevelAtIndex(LevelsWon - 1) is { } won && !chapter.GetLevelSeen(won)) _step?.Play(LevelsWon);
        }
        nmg?.Subscribe();
        _appManager.SocialEngine?.SetGamePhase(GamePhase.InLevelSelection);
        base.OnBeforeOpen();
    }

    void Initiate(SystemEventType what, string? about)
    {
        _appManager.SystemEventManager.RaiseEvent(what, about);
        UI.InputBlocked = true;
    }

    protected override void OnShown()
    {
        if (leadsToNextChapter && IsStoryOver)
        {
            leadsToNextChapter = false;
            UI.AdvanceToNextChapter(Chapter!);
        }
        nmg?.IsWaterPaused = IsClosing || UI.PopupsOpen;
        if (Chapter is not { } chapter || !IsOpen || UI is not { InputBlocked: true, HudAnimationState: HudAnimationState.Showing, OpenAutoPops: 0 } ui || _appManager.Celebrations.IsShowing) return;
        ui.InputBlocked = false;
        _appManager.Celebrations.ReleasePrize();
        RepeatUnfinishedStories(chapter);
        var bus = _appManager.SystemEventManager;
        if (chapter.GetLevelAtIndex(LevelsWon - 1) is { } won && !chapter.GetLevelSeen(won))
        {
            bus.RaiseEvent(SystemEventType.OnNodemapSequenceComplete, won);
            chapter.SetLevelSeen(won);
        }
        if (!IsEntered)
        {
            bus.RaiseEvent(SystemEventType.OnEventStartSequenceCompleted, chapter.eTID);
            gs!.setCounter(EnteredMark, 1);
        }
        if (!IsEndDue) return;
        bus.RaiseEvent(SystemEventType.OnEventEndSequenceCompleted, chapter.eTID);
        chapter.SetFinished();
        leadsToNextChapter = GameEventManager.FindNext(chapter) is not null;
    }

    /// <summary>Whether no transition, popup or script is active.</summary>
    bool IsIdle => !UniqueTask.IsTaskInProgress && !UI.PopupsOpen && !_appManager.ScriptableActionManager.IsScriptActive();

    /// <summary>Whether the story of the chapter's end is over and nothing else is active.</summary>
    bool IsStoryOver => IsIdle && !IsStoryUnfinished(SystemEventType.OnEventEndSequenceCompleted, Chapter?.eTID);

    /// <summary>Raises the events again whose stories were interrupted, in the order of the chapter.</summary>
    void RepeatUnfinishedStories(GameEvent chapter)
    {
        if (IsEntered) Repeat(SystemEventType.OnEventStartSequenceCompleted, chapter.eTID);
        for (var i = 0; i < LevelsWon; i++)
            if (chapter.GetLevelAtIndex(i) is { } won && (i < LevelsWon - 1 || chapter.GetLevelSeen(won))) Repeat(SystemEventType.OnNodemapSequenceComplete, won);
        if (chapter.IsFinished && Repeat(SystemEventType.OnEventEndSequenceCompleted, chapter.eTID)) leadsToNextChapter = GameEventManager.FindNext(chapter) is not null;

        bool Repeat(SystemEventType what, string? about)
        {
            if (!IsStoryUnfinished(what, about)) return false;
            _appManager.SystemEventManager.RaiseEvent(what, about);
            return true;
        }
    }

    /// <summary>Whether a story that starts with this event has not been completed yet.</summary>
    bool IsStoryUnfinished(SystemEventType what, string? about) => _appManager.ScriptableActionManager.WouldStartTutorial(new(what, about));

    protected override void OnBeforeClose()
    {
        leadsToNextChapter = false;
        UI.InputBlocked = false;
        nmg?.Unsubscribe();
        base.OnBeforeClose();
    }
}
