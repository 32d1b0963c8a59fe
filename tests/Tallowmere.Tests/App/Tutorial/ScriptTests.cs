using Tallowmere.App.Events;
using Tallowmere.App.Tutorial;
using Tallowmere.Progress;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Tooltips;
using static Tallowmere.App.Tutorial.ScriptableActionAdvancementType;
using static Tallowmere.App.Tutorial.ScriptableActionType;

namespace Tallowmere.Tests.App.Tutorial;

public class ScriptTests : TutorialTest
{
    readonly List<string> events = [];

    public ScriptTests()
    {
        foreach (var type in new[] { SystemEventType.OnScriptableActionStarted, SystemEventType.OnScriptableActionCompleted })
            App.SystemEventManager.Subscribe(type, e => events.Add($"{(type == SystemEventType.OnScriptableActionStarted ? "start" : "end")} {((ScriptableActionData)e.Data!).ModelId}"));
    }

    // ---- Writing scripts ----

    static ScriptableSystemEvent On(SystemEventType type, string? data = null) => new() { SystemEvent = type.ToString(), EventData = data };

    static ScriptableActionAdvancementParams After(int milliseconds) => new() { Type = Timed, TimedMs = milliseconds };

    static ScriptableActionAdvancementParams Until(params SystemEventType[] types) => new() { Type = Event, SystemEvents = [.. types.Select(static type => On(type))] };

    static ScriptableActionAdvancementParams Touch(string id) => new() { Type = TapFocusElement, FocusElementId = id };

    static ScriptableActionConfig Do(ScriptableActionType type, params ScriptableActionAdvancementParams[] ways) =>
        new() { Type = type, AdvancementParams = ways.Length == 0 ? null : [.. ways] };

    static ScriptableActionConfig Pages(params ScriptableActionTooltip[] pages) => new() { Type = Tooltip, TooltipParams = new() { Pages = [.. pages] } };

    static ScriptableActionTooltip Page(params ScriptableActionAdvancementParams[] ways) => new() { AdvancementParams = [.. ways] };

    ScriptableActionData Script(string id, ScriptableSystemEvent trigger, params ScriptableActionConfig[] steps)
    {
        var script = new ScriptableActionData { ModelId = id, SystemEvents = [trigger], Actions = [.. steps] };
        ModelDatabase.AddModel(script);
        var scripts = Player.Config!.ScriptableActions ??= new() { ScriptableActionEtids = [] };
        scripts.ScriptableActionEtids!.Add(new() { eTID = id });
        return script;
    }

    void RegisterScripts() => Scripts.PopulateScriptableActions(default);

    void Raise(SystemEventType type, object? data = null)
    {
        App.SystemEventManager.RaiseEvent(type, data);
        Frames(2);
    }

    void Play(params ScriptableActionConfig[] steps)
    {
        Script("played", On(SystemEventType.OnShopOpened), steps);
        RegisterScripts();
        Raise(SystemEventType.OnShopOpened);
    }

    bool IsComplete => Scripts.IsScriptComplete("played");

    /// <summary>Steps frames until the script is complete. Returns the time in tenths of a second, or -1 if it takes longer than ten seconds.</summary>
    int TenthsToTheEnd()
    {
        for (var tenths = 0; tenths < 100; tenths++)
        {
            if (IsComplete) return tenths;
            Frames(1, .1);
        }
        return -1;
    }

    // ---- When a script starts ----

    public static TheoryData<string, SystemEventType, object?, bool> Triggers => new()
    {
        { "OnLevelStarted e_level_101", SystemEventType.OnLevelStarted, "e_level_101", true },
        { "OnLevelStarted e_level_101", SystemEventType.OnLevelStarted, "e_level_102", false },
        { "OnLevelStarted", SystemEventType.OnLevelStarted, "e_level_101", false },
        { "OnLevelStarted", SystemEventType.OnLevelStarted, null, false },
        { "OnLevelVictoryStars 3", SystemEventType.OnLevelVictoryStars, 3, true },
        { "OnEnterGameMode bomb", SystemEventType.OnEnterGameMode, GameMode.bomb, true },
        { "OnShopOpened", SystemEventType.OnShopOpened, null, true },
        { "OnShopOpened x", SystemEventType.OnShopOpened, null, false },
        { "OnShopClosed", SystemEventType.OnShopOpened, null, false },   // no such event
        { "51", SystemEventType.OnShopOpened, null, false },
    };

    [Theory, MemberData(nameof(Triggers))]
    public void A_script_starts_when_its_event_is_raised_with_its_data(string trigger, SystemEventType happens, object? data, bool begins)
    {
        var parts = trigger.Split(' ');
        Script("one", new() { SystemEvent = parts[0], EventData = parts.ElementAtOrDefault(1) }, Do(Wait));
        RegisterScripts();
        Raise(happens, data);
        Assert.Equal(begins, Scripts.IsScriptActive());
    }

    [Fact]
    public void Of_two_scripts_with_the_same_trigger_the_last_registered_one_starts()
    {
        foreach (var id in new[] { "first", "last" }) Script(id, On(SystemEventType.OnShopOpened));
        RegisterScripts();
        Raise(SystemEventType.OnShopOpened);
        Assert.Equal(["end last", "start last"], events);
    }

    [Fact]
    public void A_script_can_start_only_after_its_requirements_are_met()
    {
        var script = Script("late", On(SystemEventType.OnShopOpened));
        script.Requirements = [new() { RequirementType = RequirementType.Item, CheckSubject = "e_item_lamp", CheckAmount = 1 }];
        RegisterScripts();
        Raise(SystemEventType.OnShopOpened);
        Assert.Empty(events);

        script.Requirements.Clear();   // now they are met, but they are checked again only when the item's counter changes
        GameState.GetGameState().setCounter("system.other", 1);
        Raise(SystemEventType.OnShopOpened);
        Assert.Empty(events);
        GameState.GetGameState().setCounter("system.unlock_e_item_lamp", 1);
        Frames(1);
        Raise(SystemEventType.OnShopOpened);
        Assert.Equal(["end late", "start late"], events);
    }

    [Fact]
    public void The_event_at_which_the_requirements_are_first_met_can_start_the_script()
    {
        var script = Script("late", On(SystemEventType.OnLevelStarted, "e_level_01"));
        script.Requirements = [new() { RequirementType = RequirementType.Item, CheckSubject = "e_item_lamp", CheckAmount = 1 }];
        RegisterScripts();
        script.Requirements.Clear();
        Raise(SystemEventType.OnLevelStarted, "e_level_01");
        Assert.Equal(["end late", "start late"], events);
    }

    [Fact]
    public void Many_completed_scripts_delay_a_new_one_by_only_one_frame()
    {
        for (var i = 0; i < 25; i++) Script($"old {i}", On(SystemEventType.OnShopOpened, $"{i}"));
        Script("new", On(SystemEventType.OnSpellbookOpened), Do(Wait));
        RegisterScripts();
        for (var i = 0; i < 25; i++) App.SystemEventManager.RaiseEvent(SystemEventType.OnShopOpened, $"{i}");
        App.SystemEventManager.RaiseEvent(SystemEventType.OnSpellbookOpened);
        App.SystemEventManager.ProcessSystemEvents();
        Scripts.DebugSetAllScriptableActions(true);
        Scripts.DebugSetScriptableAction("new", false);
        Scripts.FrameUpdate();
        Assert.False(Scripts.IsScriptActive());
        Scripts.FrameUpdate();
        Assert.Equal("new", Scripts.Executor.GetActiveScriptId());
    }

    [Fact]
    public void The_introduction_is_played_and_reported_only_once()
    {
        var counts = new SentCounts();
        Tallowmere.App.AppManager.data = counts.Data;
        var intro = Script("intro", On(SystemEventType.OnShopOpened));
        intro.NextScriptableActionId = ["missing", "intro", "next"];
        ModelDatabase.AddModel(new ScriptableActionData { ModelId = "next", Actions = [Do(Wait)] });
        Player.Config!.ScriptableActions!.IntroFtueEtid = "intro";
        RegisterScripts();
        for (var i = 0; i < 2; i++) Raise(SystemEventType.OnShopOpened);

        Assert.Equal(["end intro", "start next", "start intro"], events);
        Assert.Equal(["ftue 1 complete,,no_event,intro", "ftue 1 start,,no_event,next", "ftue 1 start,,no_event,intro"], counts.Sent);
        Assert.True(Scripts.IsIntroFtueComplete());
        Assert.Equal(1, GameState.GetGameState().getCounter("system.FTUECompleted"));
    }

    // ---- Its steps ----

    public static TheoryData<string, ScriptableActionConfig[], int> Timetables => new()
    {
        { "a delay, then a timer", [new() { Type = Wait, DelayMs = 500, AdvancementParams = [After(2000), After(50)] }], 25 },
        { "nothing to wait for", [Do(DisableUiInput), Do(EnableUiInput), Do(Wait, After(300))], 3 },
        { "input that is switched later", [Do(DisableUiInput, After(300)), Do(EnableUiInput)], 3 },
        { "pages, the second of them late", [Pages(Page(After(200)), new() { DelayMs = 1500, AdvancementParams = [After(300)] })], 20 },
        { "no steps", [], 0 },
        { "for ever", [Do(Wait)], -1 },
        {
            "three together, and a fourth after the first of them",
            [new() { Type = Wait, NonBlocking = true, AdvancementParams = [After(900)] }, new() { Type = Wait, NonBlocking = true, AdvancementParams = [After(200)] }, Do(Wait, After(800)), Do(Wait, After(300))], 5
        },
        {
            "beside each other, though some end at once",
            [new() { Type = EnableUiInput, NonBlocking = true }, new() { Type = EnableUiInput, NonBlocking = true }, Do(Wait, After(400)), Do(Wait, After(400))], 8
        },
    };

    [Fact]
    public void A_story_without_a_screen_to_show_it_does_not_delay_the_script()
    {
        App.UIManager.NarrativeController = null;
        Play([new() { Type = ScriptableActionType.Narrative, NarrativeId = "tale" }]);
        Assert.Equal(0, TenthsToTheEnd());
    }

    [Theory, MemberData(nameof(Timetables), DisableDiscoveryEnumeration = true)]
    public void Steps_wait_for_their_delays_and_timers(string what, ScriptableActionConfig[] steps, int tenths)
    {
        Play(steps);
        Assert.Equal((what, tenths), (what, TenthsToTheEnd()));
        Frames(20, .1);
        Assert.Equal(tenths < 0, Scripts.IsScriptActive());
    }

    [Theory, InlineData(1), InlineData(500_000)]   // the second case: to a year before 1970
    public void Setting_the_clock_back_does_not_delay_a_script(int hours)
    {
        Play(Do(Wait, After(500)), Pages(new ScriptableActionTooltip { DelayMs = 500, AdvancementParams = [After(500)] }));
        foreach (var _ in Enumerable.Range(0, 3))
        {
            Frames(3, .1);
            Clock.Time -= TimeSpan.FromHours(hours);
        }
        Assert.InRange(TenthsToTheEnd(), 6, 9);
    }

    [Fact]
    public void The_event_or_timer_that_completes_a_page_does_not_complete_the_next_one()
    {
        const SystemEventType page = SystemEventType.OnSpellbookPageViewed;
        var step = Pages(Page(After(1000), Until(page, page), Until(page)), Page(After(1000), Until(page)), Page(After(1000)));
        step.AdvancementParams = [Until(page)];
        Play(step);
        Frames(5, .1);
        Raise(page, "one");   // opens the next page
        Frames(8, .1);
        Raise(page, "one");   // by now, the timer of the first page would have run out
        Assert.InRange(TenthsToTheEnd(), 9, 10);
    }

    [Fact]
    public void A_script_can_be_completed_by_taps_and_does_not_start_again()
    {
        var clicks = 0;
        AddElement("spell", 0, -600, () => clicks++).ForwardTouchEvents = false;
        var anywhere = new ScriptableActionAdvancementParams();
        var shown = Page(anywhere);
        shown.FocusParams = new() { ElementId = "spell", Style = FocusStyle.FingerTap };
        Play(Pages(Page(anywhere), shown, Page(Touch("spell"))), Do(Wait, Touch("spell")));
        Tap(300, 300);
        Tap(300, 300);   // beside the highlighted element, which is enough for this page
        Tap(300, 300);   // on the dark overlay, which is not enough for the next one
        Assert.Equal((0, false), (clicks, IsComplete));
        Tap(0, -600);
        Tap(0, -600);
        Assert.Equal((2, true, false), (clicks, IsComplete, Focus.FocusContainer!.IsActive));
        Frames(2);

        RegisterScripts();
        Raise(SystemEventType.OnShopOpened);
        Assert.False(Scripts.IsScriptActive());
        Assert.Equal(["start played", "end played"], events);
        Assert.Empty(Errors);
    }

    [Fact]
    public void An_interrupted_script_restores_the_input_and_can_start_again()
    {
        AddElement("spell", 0, -600).ForwardTouchEvents = false;
        var screens = App.UIManager.DialogCanvasContainer!;
        foreach (var interrupt in new Action[]
        {
            Scripts.InterruptAndCleanup, () => App.UIManager.ShowMessagePopup("A letter", "It is for you", "OK"), () => App.UIManager.ShowErrorPopup("Oops", "The candle went out", "RESTART", null),
        })
        {
            Scene.Find<SimpleMessageModalController>()?.CloseImmediate();
            if (events.Count == 0) Play(Do(DisableUiInput), Pages(new ScriptableActionTooltip { GridInputEnabled = true, AdvancementParams = [Touch("spell")] }));
            else Raise(SystemEventType.OnShopOpened);
            Assert.Equal((true, true, false), (Scripts.IsScriptActive(), Scripts.GridEnabled, screens.GraphicRaycaster));
            interrupt();
            Assert.Equal((false, false, true), (Scripts.IsScriptActive(), Focus.FocusContainer!.IsActive, screens.GraphicRaycaster));
            Assert.False(IsComplete);
        }

        // No script starts while a popup waits for an answer.
        Raise(SystemEventType.OnShopOpened);
        Assert.False(Scripts.IsScriptActive());
    }

    [Fact]
    public void A_tooltip_that_a_script_has_left_open_closes_for_a_popup_that_needs_an_answer()
    {
        var note = Pages(new ScriptableActionTooltip { BodyLocKey = "hello", AdvancementParams = [After(100)] });
        note.TooltipParams!.LeaveOpen = true;
        Play(Do(DisableUiInput), note);
        TenthsToTheEnd();
        Assert.Equal((false, true, false), State());
        App.UIManager.ShowErrorPopup("Oops", "The candle went out", "RESTART", null);
        Assert.Equal((false, false, true), State());

        (bool IsRunning, bool IsNoteOpen, bool TakesInput) State() =>
            (Scripts.IsScriptActive(), Scene.Find<ScriptableTooltipController>() is not null, App.UIManager.ModalCanvasContainer!.GraphicRaycaster);
    }

    [Fact]
    public void A_step_that_waits_for_a_tap_ends_if_its_element_does_not_exist()
    {
        var leaving = AddElement("leaving", 0, 0);
        leaving.ForwardTouchEvents = false;
        Play(Do(Wait, Touch("nowhere")), Do(Wait, Touch("leaving")), Do(Wait, Touch("nowhere"), After(500)));
        Frames(10, .1);
        Assert.False(IsComplete);
        leaving.CloseImmediate();
        Assert.InRange(TenthsToTheEnd(), 5, 6);
        Assert.Equal(2, Errors.Count(static line => line == "a step of played waits for a tap, and there is nothing to tap: it ends"));
    }
}
