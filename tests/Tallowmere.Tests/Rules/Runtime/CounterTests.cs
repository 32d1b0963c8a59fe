/*
 * Checks how GameState stores, compares, reports and exports named counters. The part of a name
 * before the first dot picks where the value lives: the level, the system or the player's
 * inventory. Writes to the last two need a loaded app or a registered item, so the tests arrange
 * that first. HeadlessItems supplies such items, and the tests of played levels share it.
 */
using Tallowmere.App.Events;
using Tallowmere.Progress;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Rules.Runtime;

public class CounterTests : GameTest
{
    static GameState State => GameState.GetGameState();

    /// <summary>
    /// A name without a namespace belongs to the level, and a part after the counter's own name is
    /// ignored: levelScore and level.levelScore.extra are one counter.
    /// </summary>
    [Theory]
    [InlineData("levelScore", "level.levelScore.extra")]
    [InlineData("", "level.")]
    [InlineData("system.stars", "system.stars.more")]
    public void Different_names_of_the_same_counter_return_the_same_value(string written, string read)
    {
        State.setCounter(written, int.MaxValue);
        // The addition wraps instead of throwing: int.MaxValue + 1 reads back as int.MinValue.
        State.incrementCounter(written, 1);
        Assert.Equal(int.MinValue, State.getCounter(read));
        State.deleteCounter(read);
        Assert.Equal(0, State.getCounter(written));
    }

    [Theory]
    [InlineData("Level.x", "Unsupported namespace Level in counter name: Level.x")]
    [InlineData(".x", "Unsupported namespace  in counter name: .x")]
    [InlineData("player.purse.x", "Unsupported class purse in counter player.purse.x")]
    public void Names_with_an_unknown_namespace_or_class_throw_an_exception(string name, string message) =>
        Assert.Equal(message, Assert.Throws<NotImplementedException>(() => State.setCounter(name, 1)).Message);

    [Fact]
    public void Without_a_player_only_the_levels_own_counters_work()
    {
        App.Context.Shutdown();
        // The level's own counters need no app, so this write must pass without an exception.
        State.setCounter("moves", 1);
        Assert.Equal("App has not yet loaded, cannot get system counter x", Assert.Throws<InvalidOperationException>(() => State.setCounter("system.x", 1)).Message);
    }

    /// <summary>
    /// The flags belong to the numbers 2, 3 and 4. The counter, 3, stands on the left, so "&lt;"
    /// holds only for 4.
    /// </summary>
    [Theory]
    [InlineData("==", false, true, false)]
    [InlineData("!=", true, false, true)]
    [InlineData("<>", true, false, true)]
    [InlineData("<", false, false, true)]
    [InlineData("<=", false, true, true)]
    [InlineData(">", true, false, false)]
    [InlineData(">=", true, true, false)]
    public void Counters_are_compared_with_numbers(string check, bool withLess, bool withSame, bool withMore)
    {
        State.setCounter("system.stars", 3);
        bool[] holds = [withLess, withSame, withMore];
        Assert.Equal(holds, new[] { 2, 3, 4 }.Select(value => State.checkCounter("system.stars", check, value)));
        // A CounterCheck looks up the bare name "stars" among the system counters, while GameState
        // would take it as a level counter.
        Assert.Equal(holds, new[] { 2, 3, 4 }.Select(value => new CounterCheck { counterName = "stars", check = check, value = value }.evaluate(State)));
    }

    [Fact]
    public void An_unknown_comparison_is_false_and_throws_in_a_CounterCheck()
    {
        // The unset counter reads 0 and is compared with 0, so false can only come from the
        // unknown sign "=".
        Assert.False(State.checkCounter("stars", "=", 0));
        Assert.Equal("Check for stars type = value 0 malformed.",
            Assert.Throws<ArgumentException>(() => new CounterCheck { counterName = "stars", check = "=" }.evaluate(State)).Message);
    }

    [Fact]
    public void Every_write_raises_an_event_and_the_counter_gameMode_changes_the_mode()
    {
        var events = new List<string>();
        foreach (var type in new[] { SystemEventType.OnCounterSet, SystemEventType.OnEnterGameMode })
            App.SystemEventManager.Subscribe(type, e => events.Add($"{e.Data}"));
        State.setCounter("gameMode", 1);
        State.setCounter("gameMode", 1);
        // Events wait in a queue until this call. For each write, the change of mode arrives
        // before the counter's own event, also when the value stays 1.
        App.SystemEventManager.ProcessSystemEvents();
        Assert.Equal(["bomb", "0>1", "bomb", "1>1"], events.Select(static text => text.Contains("prevValue = 0") ? "0>1" : text.Contains("prevValue = 1") ? "1>1" : text));
        Assert.Equal(GameMode.bomb, State.CurrentGameMode);
    }

    [Fact]
    public void Inventory_counters_change_what_the_player_holds()
    {
        HeadlessItems.Register("e_item_hint");
        State.setCounter("player.inventory.e_item_hint", 5);
        State.setCounter("player.inventory.e_item_hint", 5);   // the player already has this amount: no change, and no error
        State.setCounter("player.inventory.e_item_hint", 2);
        // Only the difference counts as removed: going from 5 to 2 adds 3 to the day's counter.
        Assert.Equal((2, 3), (Player.Inventory.GetAmount("e_item_hint"), State.getCounter("day.e_item_hint_removed")));
        Assert.Throws<ArgumentException>(() => State.setCounter("player.inventory.e_nothing", 1));
    }

    [Fact]
    public void All_counters_are_written_as_one_escaped_text()
    {
        Assert.Equal("{}", State.getAllCountersAsJSON());
        State.setCounter("levelScore", 120);
        State.setCounter("levelStars", 1);
        State.setCounter("é, <b>", -1);
        // Commas become "|", even inside a name, and quotes get a backslash, while "é" and "<"
        // stay as they are.
        Assert.Equal("""{\"levelScore\":120|\"levelStars\":1|\"é| <b>\":-1}""", State.getAllCountersAsJSON());
    }
}

static class HeadlessItems
{
    public static void Register(params string[] items)
    {
        foreach (var id in items) ModelDatabase.AddModel(new Tallowmere.Progress.Items.Item { ModelId = id });
    }
}
