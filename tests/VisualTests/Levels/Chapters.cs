/*
 * Replaces the registered chapters with five made-up ones and pages through them, so that one run
 * meets several states of the chapter screen. Build first registers them through Add, with
 * requirements from Time and Gems, and then lines up the steps. The steps share one book and
 * depend on their order, since an arrow click starts from where the book was left.
 */
using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Levels.Chapters;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Runtime;
using VisualTests.Shell;

namespace VisualTests.Levels;

/// <summary>The chapter screen: a page in each of its states, and the transitions between pages and to the map.</summary>
public sealed class Chapters : ShellScene
{
    static GameEvent lane = null!;

    /// <summary>
    /// Compares the current time with a moment some days ahead, in Unix seconds: 2.2 days are
    /// 190,080 seconds. With LessThan the condition holds until that moment, with GreaterThan only
    /// after it.
    /// </summary>
    static RequirementData Time(CheckType check, double days) =>
        new() { RequirementType = RequirementType.Timed, CheckType = check, CheckAmount = (int)(AppManager.CurrentUnixTimeSec + days * 86400) };

    static RequirementData Gems(int amount) => new() { RequirementType = RequirementType.Item, CheckType = CheckType.GreaterThanOrEqual, CheckSubject = "e_item_gem", CheckAmount = amount };

    protected override void Build()
    {
        var book = UI.EventCoordinationController!;
        lane = GameEventManager.GetEventByETID("e_event_tallowmere")!;
        // Must come after the lookup above, because Add takes the levels and the map of the new
        // chapters from lane.
        GameEventManager.Clear();
        Add("Lamplighters’ Lane", "Lane", new() { Active = [Time(CheckType.LessThan, 2.2)] });
        Add("The Wet Feet", "Lagoon", null);
        Add("Second Star on the Left", "Observatory", new() { Unlock = [Gems(50)] });
        Add("The Lagoon by Day", "Lagoon", new() { Active = [Time(CheckType.GreaterThan, 5.5)] });
        // A price of 0 gems puts the chapter up for sale, yet a player without gems can buy it.
        Add("Lane of the Late", "Lane", new() { Cost = [Gems(0)] });
        // The key contains the chapter's eTID, which Add sets to the same text as the name.
        GameState.GetGameState().setCounter("system.The Wet Feet_completed_event", 1);

        Step("a chapter that ends soon", () => UI.OpenDialog(book)!.CreateEventPages(), 1.3);
        Step("a page turns", book.OnRightArrowClick, .08);
        Step("completed chapter", () => { }, .5);
        Step("locked chapter", book.OnRightArrowClick, .5);
        Step("chapter that starts later", book.OnRightArrowClick, .5);
        Step("chapter for sale", book.OnRightArrowClick, .5);
        Step("bought", () => Find("EventPage").GetBelow<EventButtonController>()!.OnClick(), 1.2);
        Step("unlocked chapter", () => Show("Second Star on the Left"), .5);
        Step("previous page", book.OnLeftArrowClick, .1);
        Step("in a wide window", () => Scene.ScreenSize = new(1920, 1080), .5);
        Step("first page again", () =>
        {
            Scene.ScreenSize = new(1080, 1920);
            book.Refresh();
        }, .5);
        Step("map slides in", () => Find("EventPage").GetBelow<EventButtonController>()!.OnClick(), .35);
        Step("map", () => { }, 1.5);
        Step("chapters slide in", () =>
        {
            GameState.GetGameState().setCounter("system.e_hud_chapter_select_hud_element_unlocked", 1);
            UI.ReturnToEventsMenu(open: true);
        }, .35);
        Step("chapters again", () => { }, 1);
    }

    /// <summary>Shows a chapter's page without requirements.</summary>
    void Show(string name)
    {
        // This changes the registered chapter itself, so it stays without requirements after this
        // step. The page is then set up directly, without a call to the book.
        GameEventManager.GetEventByETID(name)!.requirements = null;
        Find("EventPage").Get<EventPageController>()!.Setup(App, GameEventManager.GetEventByETID(name)!);
    }

    /// <summary>
    /// The sortIndex is the number of chapters registered before, so pages follow the order of the
    /// calls, from 0 to 4.
    /// </summary>
    static void Add(string name, string place, RequirementSetData? requirements) => GameEventManager.AddEvent(name, new()
    {
        eTID = name, eventName = name, background = $"Chapters/{place}", eventPagePrefab = ChapterTemplates.Page, sortIndex = GameEventManager.GetEventList().Count,
        requirements = requirements, levelList = lane.levelList, nodeMap = lane.nodeMap,
        endGrants = [new() { Data = "e_item_coin", Amount = 200 }, new() { Data = "e_item_hint", Amount = 3 }, new() { Data = "e_item_gem", Amount = 10 }],
    });
}
