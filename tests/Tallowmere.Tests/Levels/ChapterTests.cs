using Tallowmere.App.Events;
using Tallowmere.Levels;
using Tallowmere.Levels.Chapters;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Runtime;
using Tallowmere.Tests.UI;
using Tallowmere.UI.Elements;
using Tallowmere.Util;

namespace Tallowmere.Tests.Levels;

/// <summary>The book of chapters, and its pages.</summary>
public sealed class ChapterTests : ScreenTest
{
    const int Now = 1_000_000;

    readonly Item gem = new() { ModelId = "e_item_gem" };
    readonly List<string> viewed = [];

    public ChapterTests()
    {
        TimeStamp.Clock = new WallClock { Time = TimeSpan.FromSeconds(Now) };
        ModelDatabase.AddModel(gem);
        Player.Inventory.AddItem(gem, 5);
        App.SystemEventManager.Subscribe(SystemEventType.EventPageViewed, e => viewed.Add((string)e.Data!));
    }

    EventCoordinationController Book => UI.EventCoordinationController!;

    EventPageController Page => Book.Content.GetAllBelow<EventPageController>().Single(static page => page.Object.IsActive);

    static RequirementData Gems(int amount) => new() { RequirementType = RequirementType.Item, CheckType = CheckType.GreaterThanOrEqual, CheckSubject = "e_item_gem", CheckAmount = amount };

    static RequirementData Time(CheckType check, int inSeconds) => new() { RequirementType = RequirementType.Timed, CheckType = check, CheckAmount = Now + inSeconds };

    static void Add(string id, int place, RequirementSetData? requirements = null) => GameEventManager.AddEvent(id, new()
    {
        eTID = id, eventName = id, sortIndex = place, eventPagePrefab = ChapterTemplates.Page, requirements = requirements, levelList = [],
        endGrants = [new() { Data = "e_item_gem", Amount = 7 }, new() { Data = "system.something", Amount = 1 }],
    });

    void Open()
    {
        UI.OpenDialog(Book)!.CreateEventPages();
        Frames(2);
    }

    // ---- Turning pages ----

    [Fact]
    public void Pages_turn_in_a_ring_of_the_chapters_that_the_player_knows_of()
    {
        Add("C", 3);
        Add("hidden", 2, new() { Visible = [Gems(6)] });
        Add("A", 1);
        Add("B", 2);
        Open();
        foreach (var turn in new Action[] { Book.OnRightArrowClick, Book.OnRightArrowClick, Book.OnRightArrowClick, Book.OnLeftArrowClick, Book.OnLeftArrowClick })
        {
            turn();
            Frames(30);
            Assert.Equal(viewed[^1], Page.EventTitle.Content);
        }
        Assert.Equal(["A", "B", "C", "A", "C", "B"], viewed);
        Assert.Equal(3, Book.Content.Transform.ChildCount);   // the page and its neighbours
    }

    [Theory]
    [InlineData("A", "")]
    [InlineData("B", "A")]
    [InlineData("D", "AB")]   // C has not begun yet
    [InlineData("D", "ABD")]
    public void Players_find_the_book_open_at_the_chapter_that_they_have_not_finished(string shown, string finished)
    {
        foreach (var (place, chapter) in "ABCD".Index()) Add($"{chapter}", place, chapter == 'C' ? new() { Active = [Time(CheckType.GreaterThan, 60)] } : null);
        foreach (var chapter in finished) GameState.GetGameState().setCounter($"system.{chapter}_completed_event", 1);
        UI.OpenDialog(Book)!.ShowChapter(null);
        Frames(2);
        Assert.Equal((shown, shown), (Page.EventTitle.Content, Assert.Single(viewed)));
        Book.OnRightArrowClick();
        Frames(30);
        Assert.Equal(shown == "D" ? "A" : $"{(char)(shown[0] + 1)}", Page.EventTitle.Content);
    }

    [Fact]
    public void During_a_flip_neither_arrow_does_anything()
    {
        Add("A", 1);
        Add("B", 2);
        Open();
        Book.OnRightArrowClick();
        Frames(3);
        Book.OnLeftArrowClick();
        Book.OnRightArrowClick();
        Frames(30);
        Assert.Equal("B", Page.EventTitle.Content);
        Assert.Equal(["A", "B"], viewed);

        Book.OnRightArrowClick();
        Book.Refresh();   // the player came back from a chapter meanwhile
        Frames(30);
        Assert.Equal("A", Page.EventTitle.Content);
        Assert.True(Book.LeftButton.Interactable && Book.RightButton.Interactable);
    }

    [Fact]
    public void A_single_chapter_has_no_neighbours()
    {
        Add("A", 1);
        Open();
        Assert.Equal((1, false, false), (Book.Content.Transform.ChildCount, Book.RightButton.Object.IsActive, Book.NextCard.Object.IsActive));
    }

    [Fact]
    public void A_page_that_cannot_be_made_is_named()
    {
        GameEventManager.AddEvent("A", new() { eTID = "A", eventPagePrefab = "Prefabs/Gone" });
        Assert.StartsWith("Failed to render event page 0 for A (page? False:Prefabs/Gone controller? False): ", Assert.Throws<InvalidOperationException>(Open).Message);
    }

    // ---- A page ----

    public static TheoryData<string, RequirementSetData?, EventPageState, string, string> States => new()
    {
        { "nothing is asked for", null, EventPageState.Active, "", "" },
        { "locked", new() { Unlock = [Gems(9), Gems(10)] }, EventPageState.Locked, "It costs 9 gems", "" },
        { "too dear", new() { Cost = [Gems(8)] }, EventPageState.Locked, "It costs 8 gems", "" },
        { "not yet", new() { Active = [Time(CheckType.GreaterThan, 7300)] }, EventPageState.Inactive, "This page is still blank", "Opens in 2h 1m" },
        { "over", new() { Active = [Time(CheckType.LessThan, -9)] }, EventPageState.Inactive, "This page is still blank", "" },
        { "with an end", new() { Active = [Time(CheckType.GreaterThan, -9), Time(CheckType.LessThan, 2 * 86400 + 3700)] }, EventPageState.ActiveCountdown, "", "Ends in 2d 1h" },
        { "for sale", new() { Cost = [Gems(5)] }, EventPageState.CanAfford, "", "" },
        { "for sale, though it is locked", new() { Unlock = [Gems(9)], Cost = [Gems(5)] }, EventPageState.CanAfford, "It costs 9 gems", "" },
        { "for sale later", new() { Active = [Time(CheckType.GreaterThan, 7300)], Cost = [Gems(5)] }, EventPageState.Inactive, "This page is still blank", "Opens in 2h 1m" },
        { "for sale until it was over", new() { Active = [Time(CheckType.LessThan, -9)], Cost = [Gems(5)] }, EventPageState.Inactive, "This page is still blank", "" },
        { "without a price", new() { Cost = [] }, EventPageState.Active, "", "" },
    };

    [Theory, MemberData(nameof(States))]
    public void A_page_says_whether_its_chapter_can_be_played(string what, RequirementSetData? requirements, EventPageState state, string note, string time)
    {
        Add("A", 1);
        Add("B", 2, requirements);   // made while its page is hidden
        Open();
        Book.OnRightArrowClick();
        Frames(30);
        var shownNote = Page.LockedTextContainer.IsActive ? Page.LockedText.Content : "";
        var shownTime = Page.CountdownTimer.Object.IsActive ? $"{Page.CountdownText.Content} {Page.CountdownTimer._timerText!.Content}" : "";
        Assert.Equal((what, state.ToString(), note, time), (what, Page.StateSwitch.State, shownNote, shownTime));
        Assert.Equal(state is EventPageState.Active or EventPageState.ActiveCountdown, Page.Image.Tint.A == 1);
    }

    [Fact]
    public void A_page_changes_when_its_chapter_begins_and_when_that_is_over()
    {
        Add("A", 1, new() { Active = [Time(CheckType.GreaterThan, 10), Time(CheckType.LessThan, 30)] });
        Open();
        Assert.Equal(("Inactive", "Opens in", true), (Page.StateSwitch.State, Page.CountdownText.Content, Page.LockedTextContainer.IsActive));
        Pass(11);
        Assert.Equal(("ActiveCountdown", "Ends in", false, 1), (Page.StateSwitch.State, Page.CountdownText.Content, Page.LockedTextContainer.IsActive, Page.Image.Tint.A));
        Pass(20);
        Assert.Equal(("Inactive", false, true), (Page.StateSwitch.State, Page.CountdownTimer.Object.IsActive, Page.LockedTextContainer.IsActive));
        Page.EventButtonController.OnClick();
        Assert.Null(App.CurrentGameEvent);

        void Pass(int seconds)
        {
            ((WallClock)TimeStamp.Clock).Time += TimeSpan.FromSeconds(seconds);
            Frames(3);
        }
    }

    [Fact]
    public void A_page_that_was_made_while_the_book_was_closed_counts_down_too()
    {
        Add("A", 1, new() { Active = [Time(CheckType.LessThan, 7300)] });
        Book.Refresh();
        UI.OpenDialog(Book);
        Frames(3);
        Assert.Equal("2h 1m", Page.CountdownTimer._timerText!.Content);
    }

    [Fact]
    public void What_the_end_brings_and_whether_it_was_reached()
    {
        Add("A", 1, new() { Unlock = [Gems(9)] });
        GameState.GetGameState().setCounter("system.A_completed_event", 1);
        Open();
        Assert.True(Page.EventPageIndicator.IsActive);
        var rewards = new List<string>();
        Page.RewardList.ForEach<ItemIconLabel>(label => rewards.Add(label._amount!.Content));
        Assert.Equal(["x7"], rewards);
    }

    [Fact]
    public void A_chapter_is_paid_once_and_then_opens_its_levels()
    {
        Add("A", 1, new() { Cost = [Gems(2)] });
        Open();
        var button = Page.EventButtonController;
        Player.Inventory.RemoveItem(gem, 4);   // spent in the shop meanwhile
        button.OnClick();
        Assert.Equal((1, false), (Player.Inventory.GetAmount(gem), GameEventManager.GetEventByETID("A")!.CheckEventPurchased()));
        Player.Inventory.AddItem(gem, 4);
        button.OnClick();
        Assert.Equal((3, true, "Active"), (Player.Inventory.GetAmount(gem), GameEventManager.GetEventByETID("A")!.CheckEventPurchased(), Page.StateSwitch.State));
        Frames(70);
        Assert.Equal(1, Page.Image.Tint.A);

        button.OnClick();
        Assert.Equal((3, "A"), (Player.Inventory.GetAmount(gem), App.CurrentGameEvent!.eTID));
        Assert.True(UI.LevelMenuController!.IsOpen);
        Frames(120);
        Assert.False(Book.IsOpen);
        Assert.False(App.FocusElementManager.GetIsRegistered("event_button", button.FocusElement!));
    }

    [Fact]
    public void Closed_chapters_do_not_open()
    {
        Add("A", 1, new() { Unlock = [Gems(9)] });
        Open();
        Page.EventButtonController.OnClick();
        Assert.Null(App.CurrentGameEvent);
    }
}
