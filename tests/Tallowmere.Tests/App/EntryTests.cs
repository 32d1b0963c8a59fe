/*
 * Follows the route from the title to the map or into a level. Play is the start for a known
 * player and StartFirstTimeGameFlow the one for a new player, and both choose from the static list
 * in GameEventManager. The constructor begins and loads a game; a test then rearranges that list,
 * starts, and steps frames until the screens have settled. The rules for conditions and times are
 * tested directly on AppManager.
 */
using System.Globalization;
using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Progress.Requirements;
using Tallowmere.UI.Popups;
using Tallowmere.Util;

namespace Tallowmere.Tests.App;

/// <summary>The way from the title into the levels.</summary>
public sealed class EntryTests : StartTest
{
    public EntryTests()
    {
        Begin();
        Load();
    }

    [Fact]
    public void With_one_event_there_is_nothing_to_choose()
    {
        LeaveOneEvent();
        // Its condition of visibility is not met, so it does not count as a second choice.
        GameEventManager.AddEvent("hidden", new() { requirements = new() { Visible = [new() { CheckAmount = 1 }] } });
        App.Play();
        // 200 steps of .02 make 4 in all, enough for the loading screen to come and go.
        for (var i = 0; i < 200; i++) Frame(.02);
        Assert.Equal("e_event_tallowmere", App.CurrentGameEvent!.eTID);
        Assert.Equal((true, false), (App.UIManager.LevelMenuController!.IsOpen, App.UIManager.LoadingController!.IsOpen));
    }

    [Fact]
    public void With_two_the_player_chooses()
    {
        var first = GameEventManager.GetEventList()[0];
        // It borrows the first event's levels so that it can be played, and both events get a page
        // because the choice is made between pages.
        GameEventManager.AddEvent("second", new() { eTID = "second", sortIndex = -9, levelList = first.levelList, eventPagePrefab = "Prefabs/Events/EventPage" });
        first.eventPagePrefab = "Prefabs/Events/EventPage";
        App.Play();
        Frame();
        Assert.True(App.UIManager.EventCoordinationController is { IsOpen: true });
        // No event is set until the player has picked one.
        Assert.Null(App.CurrentGameEvent);
    }

    [Fact]
    public void An_event_is_taken_when_its_conditions_of_the_kind_hold()
    {
        // Each of the last two fails a condition of one kind. The filter looks at the kind it is
        // asked for, so the locked event is visible and the hidden one counts as unlocked.
        List<GameEvent> events = [new() { eTID = "free" }, new() { eTID = "hidden", requirements = new() { Visible = [new() { CheckAmount = 1 }] } }, new() { eTID = "locked", requirements = new() { Unlock = [new() { CheckAmount = 1 }] } }];
        Assert.Equal(["free", "locked"], AppManager.GetEvents(events, RequirementSetType.Visible).Select(static ev => ev.eTID));
        Assert.Equal(["free", "hidden"], AppManager.GetEvents(events, RequirementSetType.Unlock).Select(static ev => ev.eTID));
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void Without_an_event_the_player_is_told(bool isNew)
    {
        GameEventManager.Clear();
        if (isNew) App.StartFirstTimeGameFlow();
        else App.Play();
        Assert.True(Scene.Find<SimpleMessageModalController>() is { IsOpen: true });
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void An_event_without_a_level_is_passed_over_and_without_pages_the_first_one_is_played(bool isNew)
    {
        // Without the controller for the pages no choice can be offered, so the game has to pick
        // an event itself.
        App.UIManager.EventCoordinationController = null;
        GameEventManager.AddEvent("empty", new() { eTID = "empty", sortIndex = -2 });
        // This one has a level list, but its level does not exist. The negative sort indices put
        // both unplayable events first, so they would be taken if they were not passed over.
        GameEventManager.AddEvent("broken", new() { eTID = "broken", sortIndex = -1, levelList = ["e_level_lost"] });
        GameEventManager.AddEvent("late", new() { eTID = "late", sortIndex = 99, levelList = ["e_level_102"] });
        if (isNew) App.StartFirstTimeGameFlow();
        else App.Play();
        for (var i = 0; i < 200; i++) Frame(.02);
        // A new player lands in the level itself, a known one on the map.
        Assert.Equal(("e_event_tallowmere", isNew, !isNew), (App.CurrentGameEvent!.eTID, App.InGameManager.Playing, App.UIManager.LevelMenuController!.IsOpen));
    }

    [Fact]
    public void What_moves_can_be_stopped_on_the_way_to_the_map()
    {
        LeaveOneEvent();
        App.Play();
        for (var i = 0; i < 10; i++) Frame(.02);
        // Ten steps in, the loading screen is still on its way. Stopping the movement must end the
        // running task and close that screen, and the map must open all the same.
        App.flip(false);
        Assert.Equal((false, false), (UniqueTask.IsTaskInProgress, App.UIManager.LoadingController!.IsOpen));
        for (var i = 0; i < 20; i++) Frame(.02);
        Assert.True(App.UIManager.LevelMenuController!.IsOpen);
    }

    [Fact]
    public void An_event_needs_a_player()
    {
        // The faulted context is found before anything is read from the event, so an empty one
        // will do.
        App.Context.SetContextFaulted(new(null, "gone"));
        Assert.Equal("Context invalid, cannot start game", Assert.Throws<InvalidOperationException>(() => App.SetupEvent(new())).Message);
    }

    /// <summary>
    /// Hours are counted from now. An event shows from 24 hours before its start, so 23 is active
    /// and 25 is not. An end that cannot be read as a date, used here for null, sets no limit.
    /// </summary>
    [Theory]
    [InlineData(23, 48, true)]    // it shows a day ahead
    [InlineData(25, 48, false)]
    [InlineData(-48, -1, false)]
    [InlineData(-48, null, true)]
    public void Events_have_their_time(int start, int? end, bool isActive) => Assert.Equal(isActive, AppManager.IsEventActive(In(start), end is { } hours ? In(hours) : "some day"));

    static void LeaveOneEvent()
    {
        // Taken out before the list is cleared, since it could not be looked up afterwards.
        var first = GameEventManager.GetEventByETID("e_event_tallowmere")!;
        GameEventManager.Clear();
        GameEventManager.AddEvent(first.eTID!, first);
    }

    /// <summary>
    /// The invariant culture keeps the text the same whatever the machine's settings are.
    /// </summary>
    static string In(int hours) => DateTime.Now.AddHours(hours).ToString(CultureInfo.InvariantCulture);
}
