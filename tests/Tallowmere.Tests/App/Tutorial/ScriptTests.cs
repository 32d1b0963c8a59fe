using Tallowmere.App.Events;
using Tallowmere.App.Tutorial;
using Tallowmere.Progress;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Runtime;
using Tallowmere.Tests.Util;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Tooltips;
using static Tallowmere.App.Tutorial.ScriptableActionAdvancementType;
using static Tallowmere.App.Tutorial.ScriptableActionType;

namespace Tallowmere.Tests.App.Tutorial;

public class ScriptTests : TutorialTest
{
    readonly List<string> heard = [];

    public ScriptTests()
    {
        foreach (var type in new[] { SystemEventType.OnScriptableActionStarted, SystemEventType.OnScriptableActionCompleted })
            App.SystemEventManager.Subscribe(type, e => heard.Add($"{(type == SystemEventType.OnScriptableActionStarted ? "start" : "end")} {((ScriptableActionData)e.Data!).ModelId}"));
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

    void Arm() => Scripts.PopulateScriptableActions(default);

    void Happen(SystemEventType type, object? data = null)
    {
        App.SystemEventManager.RaiseEvent(type, data);
        Frames(2);
    }

    void Play(params ScriptableActionConfig[] steps)
    {
        Script("played", On(SystemEventType.OnShopOpened), steps);
        Arm();
        Happen(SystemEventType.OnShopOpened);
    }

    bool IsComplete => Scripts.IsScriptComplete("played");

    /// <summary>Lets time pass until the script is complete, and tells how many tenths of a second that took.</summary>
    int TenthsToTheEnd()
    {
        for (var tenths = 0; tenths < 100; tenths++)
        {
            if (IsComplete) return tenths;
            Frames(1, .1);
        }
        return -1;
    }

    // ---- When a script begins ----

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
    public void A_script_begins_at_its_event(string trigger, SystemEventType happens, object? data, bool begins)
    {
        var parts = trigger.Split(' ');
        Script("one", new() { SystemEvent = parts[0], EventData = parts.ElementAtOrDefault(1) }, Do(Wait));
        Arm();
        Happen(happens, data);
        Assert.Equal(begins, Scripts.IsScriptActive());
    }

    [Fact]
    public void Of_two_scripts_with_one_trigger_the_one_armed_last_begins()
    {
        foreach (var id in new[] { "first", "last" }) Script(id, On(SystemEventType.OnShopOpened));
        Arm();
        Happen(SystemEventType.OnShopOpened);
        Assert.Equal(["end last", "start last"], heard);
    }

    [Fact]
    public void A_script_waits_until_its_requirements_hold()
    {
        var script = Script("late", On(SystemEventType.OnShopOpened));
        script.Requirements = [new() { RequirementType = RequirementType.Item, CheckSubject = "e_item_lamp", CheckAmount = 1 }];
        Arm();
        Happen(SystemEventType.OnShopOpened);
        Assert.Empty(heard);

        script.Requirements.Clear();   // now they do
        GameState.GetGameState().setCounter("system.other", 1);
        Happen(SystemEventType.OnShopOpened);
        Assert.Empty(heard);
        GameState.GetGameState().setCounter("system.unlock_e_item_lamp", 1);
        Frames(1);
        Happen(SystemEventType.OnShopOpened);
        Assert.Equal(["end late", "start late"], heard);
    }

    [Fact]
    public void The_event_that_lets_a_script_in_can_fire_it()
    {
        var script = Script("late", On(SystemEventType.OnLevelStarted, "e_level_01"));
        script.Requirements = [new() { RequirementType = RequirementType.Item, CheckSubject = "e_item_lamp", CheckAmount = 1 }];
        Arm();
        script.Requirements.Clear();
        Happen(SystemEventType.OnLevelStarted, "e_level_01");
        Assert.Equal(["end late", "start late"], heard);
    }

    [Fact]
    public void Many_old_scripts_hold_a_new_one_up_for_a_frame_only()
    {
        for (var i = 0; i < 25; i++) Script($"old {i}", On(SystemEventType.OnShopOpened, $"{i}"));
        Script("new", On(SystemEventType.OnSpellbookOpened), Do(Wait));
        Arm();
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
    public void The_introduction_is_told_to_everybody_once()
    {
        var counts = new SentCounts();
        Tallowmere.App.AppManager.data = counts.Data;
        var intro = Script("intro", On(SystemEventType.OnShopOpened));
        intro.NextScriptableActionId = ["missing", "intro", "next"];
        ModelDatabase.AddModel(new ScriptableActionData { ModelId = "next", Actions = [Do(Wait)] });
        Player.Config!.ScriptableActions!.IntroFtueEtid = "intro";
        Arm();
        for (var i = 0; i < 2; i++) Happen(SystemEventType.OnShopOpened);

        Assert.Equal(["end intro", "start next", "start intro"], heard);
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
    public void A_story_that_nobody_can_tell_holds_up_no_script()
    {
        App.UIManager.NarrativeController = null;
        Play([new() { Type = ScriptableActionType.Narrative, NarrativeId = "tale" }]);
        Assert.Equal(0, TenthsToTheEnd());
    }

    [Theory, MemberData(nameof(Timetables), DisableDiscoveryEnumeration = true)]
    public void Steps_take_their_time(string what, ScriptableActionConfig[] steps, int tenths)
    {
        Play(steps);
        Assert.Equal((what, tenths), (what, TenthsToTheEnd()));
        Frames(20, .1);
        Assert.Equal(tenths < 0, Scripts.IsScriptActive());
    }

    [Theory, InlineData(1), InlineData(500_000)]   // the second one to a year before 1970
    public void A_clock_that_is_set_back_holds_up_no_script(int hours)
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
    public void What_ended_one_page_does_not_end_the_next()
    {
        const SystemEventType page = SystemEventType.OnSpellbookPageViewed;
        var step = Pages(Page(After(1000), Until(page, page), Until(page)), Page(After(1000), Until(page)), Page(After(1000)));
        step.AdvancementParams = [Until(page)];
        Play(step);
        Frames(5, .1);
        Happen(page, "one");   // one page further
        Frames(8, .1);
        Happen(page, "one");   // the timer of the first page would have come before
        Assert.InRange(TenthsToTheEnd(), 9, 10);
    }

    [Fact]
    public void A_script_is_played_by_touches_and_only_once()
    {
        var clicks = 0;
        Thing("spell", 0, -600, () => clicks++).ForwardTouchEvents = false;
        var anywhere = new ScriptableActionAdvancementParams();
        var shown = Page(anywhere);
        shown.FocusParams = new() { ElementId = "spell", Style = FocusStyle.FingerTap };
        Play(Pages(Page(anywhere), shown, Page(Touch("spell"))), Do(Wait, Touch("spell")));
        Tap(300, 300);
        Tap(300, 300);   // beside the light
        Tap(300, 300);   // in the dark
        Assert.Equal((0, false), (clicks, IsComplete));
        Tap(0, -600);
        Tap(0, -600);
        Assert.Equal((2, true, false), (clicks, IsComplete, Focus.FocusContainer!.IsActive));
        Frames(2);

        Arm();
        Happen(SystemEventType.OnShopOpened);
        Assert.False(Scripts.IsScriptActive());
        Assert.Equal(["start played", "end played"], heard);
        Assert.Empty(Errors);
    }

    [Fact]
    public void An_interrupted_script_gives_everything_back_and_may_begin_again()
    {
        Thing("spell", 0, -600).ForwardTouchEvents = false;
        var screens = App.UIManager.DialogCanvasContainer!;
        foreach (var interrupt in new Action[]
        {
            Scripts.InterruptAndCleanup, () => App.UIManager.ShowMessagePopup("A letter", "It is for you", "OK"), () => App.UIManager.ShowErrorPopup("Oops", "The candle went out", "RESTART", null),
        })
        {
            Scene.Find<SimpleMessageModalController>()?.CloseImmediate();
            if (heard.Count == 0) Play(Do(DisableUiInput), Pages(new ScriptableActionTooltip { GridInputEnabled = true, AdvancementParams = [Touch("spell")] }));
            else Happen(SystemEventType.OnShopOpened);
            Assert.Equal((true, true, false), (Scripts.IsScriptActive(), Scripts.GridEnabled, screens.GraphicRaycaster));
            interrupt();
            Assert.Equal((false, false, true), (Scripts.IsScriptActive(), Focus.FocusContainer!.IsActive, screens.GraphicRaycaster));
            Assert.False(IsComplete);
        }

        // Nothing begins above a popup that wants an answer.
        Happen(SystemEventType.OnShopOpened);
        Assert.False(Scripts.IsScriptActive());
    }

    [Fact]
    public void What_a_script_has_left_makes_way_for_what_must_have_an_answer()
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
    public void A_step_that_only_a_tap_could_end_ends_when_there_is_nothing_to_tap()
    {
        var leaving = Thing("leaving", 0, 0);
        leaving.ForwardTouchEvents = false;
        Play(Do(Wait, Touch("nowhere")), Do(Wait, Touch("leaving")), Do(Wait, Touch("nowhere"), After(500)));
        Frames(10, .1);
        Assert.False(IsComplete);
        leaving.CloseImmediate();
        Assert.InRange(TenthsToTheEnd(), 5, 6);
        Assert.Equal(2, Errors.Count(static line => line == "a step of played waits for a tap, and there is nothing to tap: it ends"));
    }
}
