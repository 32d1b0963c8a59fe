/*
 * Drives the book of chapters through a real dialog and checks which page it shows and what that
 * page says. The constructor stops the wall clock at Now, gives the player five gems and records
 * the id of each viewed page in viewed. A test adds its chapters first, then opens the book, since
 * the pages are built from the chapters known at that moment. It then clicks, lets frames pass
 * until the turn or fade is over, and reads the active page through Page.
 */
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

/// <summary>Tests the book in which players choose a chapter, and its pages.</summary>
public sealed class ChapterTests : ScreenTest
{
    /// <summary>
    /// The starting time in seconds. Time counts its offsets from here, so a requirement can lie a
    /// known distance ahead or behind.
    /// </summary>
    const int Now = 1_000_000;

    readonly Item gem = new() { ModelId = "e_item_gem" };
    readonly List<string> viewed = [];

    public ChapterTests()
    {
        TimeStamp.Clock = new WallClock { Time = TimeSpan.FromSeconds(Now) };
        ModelDatabase.AddModel(gem);
        // Five gems divide the cases: Gems(5) and less are met, Gems(6) and more are not.
        Player.Inventory.AddItem(gem, 5);
        App.SystemEventManager.Subscribe(SystemEventType.EventPageViewed, e => viewed.Add((string)e.Data!));
    }

    EventCoordinationController Book => UI.EventCoordinationController!;

    /// <summary>
    /// Looked up again at each use, so it follows a turn of the page. Single throws unless exactly
    /// one page is active, so read it only when a turn is over.
    /// </summary>
    EventPageController Page => Book.Content.GetAllBelow<EventPageController>().Single(static page => page.Object.IsActive);

    static RequirementData Gems(int amount) => new() { RequirementType = RequirementType.Item, CheckType = CheckType.GreaterThanOrEqual, CheckSubject = "e_item_gem", CheckAmount = amount };

    /// <summary>
    /// GreaterThan sets a beginning and LessThan an end: GreaterThan with 60 is met from 61 seconds
    /// after Now, while LessThan with -9 has already failed.
    /// </summary>
    static RequirementData Time(CheckType check, int inSeconds) => new() { RequirementType = RequirementType.Timed, CheckType = check, CheckAmount = Now + inSeconds };

    /// <summary>
    /// The place becomes the sort index, which orders the pages. Of the two grants at the end, one
    /// is an item and one a counter, which the test of the reward list relies on.
    /// </summary>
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
    public void The_arrows_turn_the_pages_in_an_endless_loop_without_invisible_chapters()
    {
        // Added out of order, so that the order must come from the sort index. The hidden chapter
        // needs six gems, one more than the player has.
        Add("C", 3);
        Add("hidden", 2, new() { Visible = [Gems(6)] });
        Add("A", 1);
        Add("B", 2);
        Open();
        foreach (var turn in new Action[] { Book.OnRightArrowClick, Book.OnRightArrowClick, Book.OnRightArrowClick, Book.OnLeftArrowClick, Book.OnLeftArrowClick })
        {
            turn();
            // Lets the turn end, because a click during a turn is ignored.
            Frames(30);
            Assert.Equal(viewed[^1], Page.EventTitle.Content);
        }
        // The first A comes from opening the book. Three turns to the right give B, C and, past
        // the end, A; two to the left give C, past the beginning, and B.
        Assert.Equal(["A", "B", "C", "A", "C", "B"], viewed);
        Assert.Equal(3, Book.Content.Transform.ChildCount);   // the current page and its neighbours
    }

    [Theory]
    [InlineData("A", "")]
    [InlineData("B", "A")]
    [InlineData("D", "AB")]   // C has not begun yet
    [InlineData("D", "ABD")]
    public void The_book_opens_at_the_first_unfinished_chapter_that_has_begun_or_else_at_the_last_one(string shown, string finished)
    {
        // C stays visible but begins in 60 seconds. With A and B finished, the book therefore
        // skips C and opens at D; with D finished too, no chapter qualifies and the last one is
        // shown.
        foreach (var (place, chapter) in "ABCD".Index()) Add($"{chapter}", place, chapter == 'C' ? new() { Active = [Time(CheckType.GreaterThan, 60)] } : null);
        foreach (var chapter in finished) GameState.GetGameState().setCounter($"system.{chapter}_completed_event", 1);
        // Null names no chapter and leaves the choice to the book, so this test does not use Open.
        UI.OpenDialog(Book)!.ShowChapter(null);
        Frames(2);
        // Assert.Single returns the only element, so this also fails if opening the book reports a
        // second page as viewed.
        Assert.Equal((shown, shown), (Page.EventTitle.Content, Assert.Single(viewed)));
        Book.OnRightArrowClick();
        Frames(30);
        // From B the arrow leads to C: a chapter that has not begun is passed over on opening, but
        // not when turning pages.
        Assert.Equal(shown == "D" ? "A" : $"{(char)(shown[0] + 1)}", Page.EventTitle.Content);
    }

    [Fact]
    public void The_arrows_are_ignored_while_a_page_turns()
    {
        Add("A", 1);
        Add("B", 2);
        Open();
        Book.OnRightArrowClick();
        // Few enough frames that the turn to B is still under way for the next two clicks.
        Frames(3);
        Book.OnLeftArrowClick();
        Book.OnRightArrowClick();
        Frames(30);
        Assert.Equal("B", Page.EventTitle.Content);
        Assert.Equal(["A", "B"], viewed);

        // Refreshes the book in the middle of the turn from B round to A. The turn must still
        // arrive, and the arrows must work again afterwards.
        Book.OnRightArrowClick();
        Book.Refresh();   // as when the player returns from a chapter
        Frames(30);
        Assert.Equal("A", Page.EventTitle.Content);
        Assert.True(Book.LeftButton.Interactable && Book.RightButton.Interactable);
    }

    [Fact]
    public void With_a_single_chapter_there_are_no_arrows_and_no_neighbouring_pages()
    {
        Add("A", 1);
        Open();
        Assert.Equal((1, false, false), (Book.Content.Transform.ChildCount, Book.RightButton.Object.IsActive, Book.NextCard.Object.IsActive));
    }

    [Fact]
    public void A_page_whose_template_is_missing_throws_an_exception_that_names_it()
    {
        // Bypasses Add, which would set a template that exists.
        GameEventManager.AddEvent("A", new() { eTID = "A", eventPagePrefab = "Prefabs/Gone" });
        Assert.StartsWith("Failed to render event page 0 for A (page? False:Prefabs/Gone controller? False): ", Assert.Throws<InvalidOperationException>(Open).Message);
    }

    // ---- A page ----

    public static TheoryData<string, RequirementSetData?, EventPageState, string, string> States => new()
    {
        { "no requirements", null, EventPageState.Active, "", "" },
        { "locked", new() { Unlock = [Gems(9), Gems(10)] }, EventPageState.Locked, "It costs 9 gems", "" },
        { "too expensive", new() { Cost = [Gems(8)] }, EventPageState.Locked, "It costs 8 gems", "" },
        { "begins later", new() { Active = [Time(CheckType.GreaterThan, 7300)] }, EventPageState.Inactive, "This page is still blank", "Opens in 2h 1m" },
        { "has ended", new() { Active = [Time(CheckType.LessThan, -9)] }, EventPageState.Inactive, "This page is still blank", "" },
        { "ends later", new() { Active = [Time(CheckType.GreaterThan, -9), Time(CheckType.LessThan, 2 * 86400 + 3700)] }, EventPageState.ActiveCountdown, "", "Ends in 2d 1h" },
        { "for sale", new() { Cost = [Gems(5)] }, EventPageState.CanAfford, "", "" },
        { "for sale, though it is locked", new() { Unlock = [Gems(9)], Cost = [Gems(5)] }, EventPageState.CanAfford, "It costs 9 gems", "" },
        { "for sale, but begins later", new() { Active = [Time(CheckType.GreaterThan, 7300)], Cost = [Gems(5)] }, EventPageState.Inactive, "This page is still blank", "Opens in 2h 1m" },
        { "for sale, but has ended", new() { Active = [Time(CheckType.LessThan, -9)], Cost = [Gems(5)] }, EventPageState.Inactive, "This page is still blank", "" },
        { "an empty list of costs", new() { Cost = [] }, EventPageState.Active, "", "" },
    };

    /// <summary>
    /// The times are cut, not rounded: 7300 seconds are 2h 1m 40s and show as "2h 1m". An
    /// affordable cost outranks a lock, though the note remains, and a chapter outside its time
    /// outranks both.
    /// </summary>
    [Theory, MemberData(nameof(States))]
    public void A_page_shows_whether_its_chapter_can_be_played_and_if_not_why(string what, RequirementSetData? requirements, EventPageState state, string note, string time)
    {
        Add("A", 1);
        Add("B", 2, requirements);   // its page is created while it is hidden
        Open();
        Book.OnRightArrowClick();
        Frames(30);
        // Texts count only while their container is active, so one left in a hidden label reads as
        // empty.
        var shownNote = Page.LockedTextContainer.IsActive ? Page.LockedText.Content : "";
        var shownTime = Page.CountdownTimer.Object.IsActive ? $"{Page.CountdownText.Content} {Page.CountdownTimer._timerText!.Content}" : "";
        // The name of the case is on both sides, only so that a failure shows it.
        Assert.Equal((what, state.ToString(), note, time), (what, Page.StateSwitch.State, shownNote, shownTime));
        Assert.Equal(state is EventPageState.Active or EventPageState.ActiveCountdown, Page.Image.Tint.A == 1);
    }

    [Fact]
    public void An_open_page_changes_when_its_chapter_begins_and_when_it_ends()
    {
        // The chapter runs from second 10 to second 30. The passes below reach seconds 11 and 31,
        // just beyond each limit.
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
    public void A_page_that_was_created_while_the_book_was_closed_counts_down_too()
    {
        Add("A", 1, new() { Active = [Time(CheckType.LessThan, 7300)] });
        // Builds the page before the dialog opens, the reverse of the order in Open.
        Book.Refresh();
        UI.OpenDialog(Book);
        Frames(3);
        Assert.Equal("2h 1m", Page.CountdownTimer._timerText!.Content);
    }

    [Fact]
    public void A_page_lists_the_items_for_finishing_its_chapter_and_shows_whether_it_is_finished()
    {
        Add("A", 1, new() { Unlock = [Gems(9)] });
        GameState.GetGameState().setCounter("system.A_completed_event", 1);
        Open();
        Assert.True(Page.EventPageIndicator.IsActive);
        var rewards = new List<string>();
        Page.RewardList.ForEach<ItemIconLabel>(label => rewards.Add(label._amount!.Content));
        // Only the item is listed; the grant for the counter system.something has no label.
        Assert.Equal(["x7"], rewards);
    }

    [Fact]
    public void A_chapter_is_bought_once_and_then_opens_its_map()
    {
        Add("A", 1, new() { Cost = [Gems(2)] });
        Open();
        var button = Page.EventButtonController;
        // Leaves one gem for a price of two, though the page was built when the player could pay.
        // The click has to check again and take nothing.
        Player.Inventory.RemoveItem(gem, 4);   // spent in the shop meanwhile
        button.OnClick();
        Assert.Equal((1, false), (Player.Inventory.GetAmount(gem), GameEventManager.GetEventByETID("A")!.CheckEventPurchased()));
        Player.Inventory.AddItem(gem, 4);
        // With five gems again, the purchase takes two and leaves three. It only unlocks the page;
        // the map needs another click.
        button.OnClick();
        Assert.Equal((3, true, "Active"), (Player.Inventory.GetAmount(gem), GameEventManager.GetEventByETID("A")!.CheckEventPurchased(), Page.StateSwitch.State));
        // The picture brightens gradually after the purchase, so its tint is checked later than
        // the state.
        Frames(70);
        Assert.Equal(1, Page.Image.Tint.A);

        // The amount stays at three, as a chapter that is already bought costs nothing more.
        button.OnClick();
        Assert.Equal((3, "A"), (Player.Inventory.GetAmount(gem), App.CurrentGameEvent!.eTID));
        Assert.True(UI.LevelMenuController!.IsOpen);
        // Gives the book time to close behind the map. Its button must then be gone from the focus
        // elements.
        Frames(120);
        Assert.False(Book.IsOpen);
        Assert.False(App.FocusElementManager.GetIsRegistered("event_button", button.FocusElement!));
    }

    [Fact]
    public void A_locked_chapter_does_not_open_when_clicked()
    {
        Add("A", 1, new() { Unlock = [Gems(9)] });
        Open();
        Page.EventButtonController.OnClick();
        Assert.Null(App.CurrentGameEvent);
    }
}
