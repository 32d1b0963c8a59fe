/*
 * Follows the way from the title through the choice of an event to its map or first level. The
 * constructor loads the game, then each test rearranges the list in GameEventManager or the state
 * of the app before it calls Play, StartFirstTimeGameFlow or a helper of AppManager. The
 * transitions take time, so some tests run many short frames before they look at the controllers.
 */
using System.Globalization;
using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Progress.Requirements;
using Tallowmere.UI.Popups;
using Tallowmere.Util;

namespace Tallowmere.Tests.App;

/// <summary>Tests how the game gets from the title to the map or into a level.</summary>
public sealed class EntryTests : StartTest
{
    public EntryTests()
    {
        Begin();
        Load();
    }

    [Fact]
    public void With_one_visible_event_its_map_opens_at_once()
    {
        LeaveOneEvent();
        // The requirement of the second event is not met, so only one event is visible and the
        // player has nothing to choose.
        GameEventManager.AddEvent("hidden", new() { requirements = new() { Visible = [new() { CheckAmount = 1 }] } });
        App.Play();
        for (var i = 0; i < 200; i++) Frame(.02);
        Assert.Equal("e_event_tallowmere", App.CurrentGameEvent!.eTID);
        Assert.Equal((true, false), (App.UIManager.LevelMenuController!.IsOpen, App.UIManager.LoadingController!.IsOpen));
    }

    [Fact]
    public void With_two_events_the_player_chooses_one()
    {
        // Both events get a page and share the same levels, so either could be opened; no event
        // may become the current one before the player chooses.
        var first = GameEventManager.GetEventList()[0];
        GameEventManager.AddEvent("second", new() { eTID = "second", sortIndex = -9, levelList = first.levelList, eventPagePrefab = "Prefabs/Events/EventPage" });
        first.eventPagePrefab = "Prefabs/Events/EventPage";
        App.Play();
        Frame();
        Assert.True(App.UIManager.EventCoordinationController is { IsOpen: true });
        Assert.Null(App.CurrentGameEvent);
    }

    [Fact]
    public void Events_are_selected_by_their_requirements_of_the_given_kind()
    {
        // Each kind of requirement is checked alone: "hidden" fails only the test for visibility,
        // "locked" only the one for unlocking, and "free" has none and passes both.
        List<GameEvent> events = [new() { eTID = "free" }, new() { eTID = "hidden", requirements = new() { Visible = [new() { CheckAmount = 1 }] } }, new() { eTID = "locked", requirements = new() { Unlock = [new() { CheckAmount = 1 }] } }];
        Assert.Equal(["free", "locked"], AppManager.GetEvents(events, RequirementSetType.Visible).Select(static ev => ev.eTID));
        Assert.Equal(["free", "hidden"], AppManager.GetEvents(events, RequirementSetType.Unlock).Select(static ev => ev.eTID));
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void Without_an_event_a_message_is_shown(bool isNew)
    {
        // The list is emptied after loading, so new and returning players both reach the choice of
        // an event with nothing in it.
        GameEventManager.Clear();
        if (isNew) App.StartFirstTimeGameFlow();
        else App.Play();
        Assert.True(Scene.Find<SimpleMessageModalController>() is { IsOpen: true });
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void Without_event_pages_the_first_event_that_has_a_level_opens(bool isNew)
    {
        App.UIManager.EventCoordinationController = null;
        // By sortIndex, an event without levels and one whose level does not exist come first and
        // must be skipped, while "late" comes last and must not be reached. A new player then
        // lands in the level, a returning one on the map.
        GameEventManager.AddEvent("empty", new() { eTID = "empty", sortIndex = -2 });
        GameEventManager.AddEvent("broken", new() { eTID = "broken", sortIndex = -1, levelList = ["e_level_lost"] });
        GameEventManager.AddEvent("late", new() { eTID = "late", sortIndex = 99, levelList = ["e_level_102"] });
        if (isNew) App.StartFirstTimeGameFlow();
        else App.Play();
        for (var i = 0; i < 200; i++) Frame(.02);
        Assert.Equal(("e_event_tallowmere", isNew, !isNew), (App.CurrentGameEvent!.eTID, App.InGameManager.Playing, App.UIManager.LevelMenuController!.IsOpen));
    }

    [Fact]
    public void The_map_still_opens_if_all_tweens_are_stopped_on_the_way()
    {
        LeaveOneEvent();
        App.Play();
        // Ten frames of .02 make a fifth of a second, so the tweens are stopped while the map is
        // still on its way.
        for (var i = 0; i < 10; i++) Frame(.02);
        App.flip(false);
        Assert.Equal((false, false), (UniqueTask.IsTaskInProgress, App.UIManager.LoadingController!.IsOpen));
        for (var i = 0; i < 20; i++) Frame(.02);
        Assert.True(App.UIManager.LevelMenuController!.IsOpen);
    }

    [Fact]
    public void An_event_cannot_be_set_up_without_a_valid_player()
    {
        App.Context.SetContextFaulted(new(null, "gone"));
        Assert.Equal("Context invalid, cannot start game", Assert.Throws<InvalidOperationException>(() => App.SetupEvent(new())).Message);
    }

    /// <summary>
    /// The numbers are hours from now: a start in 23 hours lies within the day before, one in 25
    /// does not. Without an end, the text "some day" is passed, which is no date and therefore sets
    /// no limit.
    /// </summary>
    [Theory]
    [InlineData(23, 48, true)]    // events are shown from a day before their start
    [InlineData(25, 48, false)]
    [InlineData(-48, -1, false)]
    [InlineData(-48, null, true)]
    public void An_event_is_active_from_a_day_before_its_start_until_its_end(int start, int? end, bool isActive) => Assert.Equal(isActive, AppManager.IsEventActive(In(start), end is { } hours ? In(hours) : "some day"));

    /// <summary>
    /// The event is fetched before the list is cleared and then added again under its own id, which
    /// leaves it as the only one.
    /// </summary>
    static void LeaveOneEvent()
    {
        var first = GameEventManager.GetEventByETID("e_event_tallowmere")!;
        GameEventManager.Clear();
        GameEventManager.AddEvent(first.eTID!, first);
    }

    /// <summary>
    /// Writes local time in the invariant culture, so the text does not depend on the language of
    /// the machine.
    /// </summary>
    static string In(int hours) => DateTime.Now.AddHours(hours).ToString(CultureInfo.InvariantCulture);
}
