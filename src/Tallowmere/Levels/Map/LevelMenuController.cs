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

/// <summary>The screen of a chapter: its map, on which the player chooses a level. It tells of the chapter's beginning, of each step on the way, and of its end.</summary>
public class LevelMenuController : Dialog
{
    GameEvent? gameEvent;
    GameState? gs;
    NodeMapGenerator? nmg;

    /// <summary>Leads to the chapters. Nobody sees it: the back key presses it.</summary>
    [Cloned] internal SceneObject? _dummyBackButton;

    /// <summary>Where there is no such way, the key leads out of the game.</summary>
    [Cloned] internal SceneObject? _leaveButton;

    [Cloned] internal MapStep? _step;

    /// <summary>Whether the chapter's end has been told. After its story the way leads to the next chapter.</summary>
    bool leadsOn;

    /// <summary>The picture behind all screens. Nobody sees it behind the map, which is work enough to draw.</summary>
    internal SceneObject? _behind;

    /// <summary>Whether the map still shows what has followed from the last win.</summary>
    internal bool IsOnTheWay => _step is { IsOpen: true };

    public bool HasEvent => gameEvent is not null;

    // ---- The chapter ----

    /// <summary>Binds the menu to a chapter, which becomes the one that is played.</summary>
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

    /// <summary>There is a way to the chapters once the player knows of them and sees more than one.</summary>
    public void RefreshDummyBackButton()
    {
        var leadsBack = _appManager.CurrentGameEvent is not null && !UI.PopupsOpen
            && HudElement.IsEarned(ChapterSelectHUDIcon.Id) && ChapterSelectHUDIcon.HasChoice;
        UIUtils.SafeSetActive(_dummyBackButton, leadsBack);
        UIUtils.SafeSetActive(_leaveButton, !leadsBack);
    }

    public void ReturnToEventsMenu() => UI.ReturnToEventsMenu(IsOpen);

    /// <summary>Leaves the map for a level. If that lacks something, the player stays here.</summary>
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

    /// <summary>Opens the sheet of a level that was lost, as soon as the map has arrived and nothing else is open.</summary>
    internal void OfferAgain(Level level)
    {
        if (level.eTID is { } id && gameEvent?.GetIndexOfLevel(id) >= 0) StartRoutine(Offer());

        IEnumerator Offer()
        {
            yield return Wait.Until(() => !IsOpen || !UI.InputBlocked && !UI.PopupsOpen && !UniqueTask.IsTaskInProgress && !Scene.Input.IsCovered && !_appManager.ScriptableActionManager.IsScriptActive());
            if (IsOpen && !IsLeaving) UI.OpenPopupPrefab<LevelInfoController>(LevelInfoTemplate.Path, onOpenCallback: sheet => sheet.Setup(level, locked: false, () => StartLevel(id)));
        }
    }

    // ---- What is told of it. Until it is over, nobody can press anything. ----

    GameEvent? Chapter => _appManager.CurrentGameEvent;

    int LevelsWon => gs!.getCounter(Chapter!.GetEventLevelCounter());

    bool IsEntered => gs!.getCounter(EnteredMark) != 0;

    /// <summary>Whether the end has come, and was not told of yet.</summary>
    bool IsEndDue => Chapter!.levelList?.Count == Math.Max(LevelsWon, 1) && gs!.getCounter(CompletedMark) == 0;

    string EnteredMark => $"system.{Chapter!.eTID}_enter_event";
    string CompletedMark => $"system.{Chapter!.eTID}_completed_event";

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

    /// <summary>While a popup was open, there was no way back.</summary>
    void OnOtherClosed(SystemEvent systemEvent) => RefreshDummyBackButton();

    /// <summary>After the last chapter and its story, tells the player that this was all, and how many stars are left.</summary>
    void OnChapterEnded(SystemEvent systemEvent)
    {
        var chapters = AppManager.GetEvents(GameEventManager.GetEventList(), RequirementSetType.Visible);
        if (chapters.TrueForAll(static chapter => chapter.IsFinished)) StartRoutine(TellTheEnd());

        IEnumerator TellTheEnd()
        {
            yield return Wait.Until(() => !IsOpen || !UI.PopupsOpen && !UniqueTask.IsTaskInProgress && !_appManager.ScriptableActionManager.IsScriptActive()
                && !IsStoryLeft(systemEvent.EventType, (string?)systemEvent.Data));
            if (!IsOpen || IsLeaving) yield break;
            var (texts, stars) = (_appManager.LocalizationManager, chapters.Sum(static chapter => chapter.StarsLeft));
            UI.ShowMessagePopup(texts.Localize("all_told_header"), stars switch
            {
                0 => texts.Localize("all_told_no_stars"),
                1 => texts.Localize("all_told_one_star"),
                _ => texts.Localize("all_told_stars", [stars.ToString(CultureInfo.InvariantCulture)]),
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
            else if (IsStoryLeft(SystemEventType.OnEventStartSequenceCompleted, chapter.eTID)) UI.InputBlocked = true;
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
        if (leadsOn && IsStoryOver)
        {
            leadsOn = false;
            UI.LeadOn(Chapter!);
        }
        _behind?.SetActive(IsLeaving || UniqueTask.IsTaskInProgress);
        nmg?.WaterRests = IsLeaving || UI.PopupsOpen;
        if (Chapter is not { } chapter || !IsOpen || UI is not { InputBlocked: true, HudAnimationState: HudAnimationState.Showing, OpenAutoPops: 0 } ui || _appManager.Celebrations.IsShowing) return;
        ui.InputBlocked = false;
        _appManager.Celebrations.LandPrize();
        TellWhatIsLeft(chapter);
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
        gs!.setCounter(CompletedMark, 1);
        leadsOn = GameEventManager.FindNext(chapter) is not null;
    }

    /// <summary>Whether the chapter's last story has been heard, and nothing else is going on.</summary>
    bool IsStoryOver => !UniqueTask.IsTaskInProgress && !UI.PopupsOpen && !_appManager.ScriptableActionManager.IsScriptActive()
        && !IsStoryLeft(SystemEventType.OnEventEndSequenceCompleted, Chapter?.eTID);

    /// <summary>Raises the events again whose stories were cut off, in the order of the chapter.</summary>
    void TellWhatIsLeft(GameEvent chapter)
    {
        if (IsEntered) Repeat(SystemEventType.OnEventStartSequenceCompleted, chapter.eTID);
        for (var i = 0; i < LevelsWon; i++)
            if (chapter.GetLevelAtIndex(i) is { } won && (i < LevelsWon - 1 || chapter.GetLevelSeen(won))) Repeat(SystemEventType.OnNodemapSequenceComplete, won);
        if (gs!.getCounter(CompletedMark) != 0 && Repeat(SystemEventType.OnEventEndSequenceCompleted, chapter.eTID)) leadsOn = GameEventManager.FindNext(chapter) is not null;

        bool Repeat(SystemEventType what, string? about)
        {
            if (!IsStoryLeft(what, about)) return false;
            _appManager.SystemEventManager.RaiseEvent(what, about);
            return true;
        }
    }

    /// <summary>Whether an event of the chapter has a story that the player has not heard to its end.</summary>
    bool IsStoryLeft(SystemEventType what, string? about) => _appManager.ScriptableActionManager.IsAwaited(new(what, about));

    protected override void OnBeforeClose()
    {
        leadsOn = false;
        _behind?.SetActive(true);
        UI.InputBlocked = false;
        nmg?.Unsubscribe();
        base.OnBeforeClose();
    }
}
