/*
 * Runs small rules on tiny boards and checks what they leave behind. Start, which is inherited,
 * loads a board and rules written as arrays in the order type, name, definitions, preconditions,
 * effects and fail effects. A test then calls a rule directly with Evaluate, or submits an action,
 * and lets Frames advance the engine through its queued, deferred and engine rules. Rules record
 * what they did in counters, which the indexer reads back. The tests of a level's end describe the
 * level by a settings object instead and finish it with Engine.GameOver.
 */
using Quarro.Core.Tests;
using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.Leaderboards;
using Tallowmere.Levels;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Rules.Runtime;

public class RuleEngineTests : HeadlessLevel
{
    /// <summary>
    /// Texts are rows and characters are columns, so E is the tile at x = 2, y = 1. The two
    /// adjacent A's give lastConsecutiveTile a run to follow.
    /// </summary>
    static readonly string[] board = ["AAB", "CDE"];

    /// <summary>
    /// Runs the named rule at once, without submitting it as an action, and returns false if its
    /// preconditions fail. The caller is what the rule sees as "this"; without one it is the
    /// GameState, so isTile this fails by default.
    /// </summary>
    bool Evaluate(string name, object? caller = null) =>
        Engine.executeAction(Engine.CurrentRules!.getRuleByName(name)!, caller ?? State, checkPreconditionOnly: false);

    /// <summary>
    /// A counter that was never set, or was deleted, reads as 0. The tests rely on this to show
    /// that effects did not run.
    /// </summary>
    int this[string counter] => State.getCounter(counter);

    // ---- Single rules ----

    [Theory]
    [InlineData("x = tileX t; y = tileY t;", "setCounter 'a' x; setCounter 'b' y;", 2, 1)]
    [InlineData("x = above t; y = tileX x;", "setCounter 'a' y; setCounter 'b' 7;", 2, 7)]
    [InlineData("s = tileScore t; c = combineStrings '_' 'a' 'b'; ", "setCounter 'a' s; setCounter c 1; setCounter 'b' 3;", 1, 3)]
    [InlineData("p = findTile 'B'; l = lastConsecutiveTile 'left' 'A' p; x = tileX l;", "setCounter 'a' x; setCounter 'b' 1;", 0, 1)]
    [InlineData("v = firstTileOfGroup 'up' 'vowels' t; g = firstTileOfGroup 'left' 'vowels' t;", "setCounter 'a' 4; setCounter 'b' 2;", 4, 2)]
    public void Definitions_read_values_from_the_board(string definitions, string effects, int a, int b)
    {
        // The shared first definition makes t the E at (2, 1). In the second case, above t is
        // therefore the B at (2, 0), and its column 2 ends up in 'a'.
        Start(board, ["UserAction", "rule", "t = findTile 'E'; " + definitions, "", effects]);
        Evaluate("rule");
        Assert.Equal((a, b), (this["a"], this["b"]));
    }

    [Fact]
    public void When_a_precondition_fails_the_fail_effects_run_instead()
    {
        // The caller is the GameState, so the first two conditions hold and isTile this fails. The
        // last one would throw an exception because isAction takes no parameters, so this also
        // proves that checking stops at the first failure.
        Start(board, ["UserAction", "rule", "", "isGameState this; !isTile this; isTile this; isAction 1;", "setCounter 'passed' 1;", "setCounter 'failed' 1;"]);
        Assert.False(Evaluate("rule"));
        Assert.Equal((0, 1), (this["passed"], this["failed"]));
    }

    [Theory]
    [InlineData("", "", "log x;", "Unknown variable x")]
    [InlineData("grid = 5;", "", "", "key")]
    [InlineData("", "isAction 1;", "", "isAction takes no paramters")]
    [InlineData("", "", "# 1 'nobody';", "Expected a known rule name in second argument to deferred execution. Instead: nobody")]
    [InlineData("", "", "swapTiles this;", "SwapTiles requires two arguments")]
    [InlineData("", "", "gameOver;", "gameOver takes a single parameter which must be a GameState")]
    [InlineData("x = lastConsecutiveTile 'sideways' 'A' this;", "", "", "LastConsecutiveCharacter third arg must be tile")]
    [InlineData("t = findTile 'A'; x = firstTileOfGroup 'sideways' 'vowels' t;", "", "", "FirstTileOfGroup: Unknown direction sideways")]
    [InlineData("x = getEtid 'board';", "", "", "GetETID Unknown etid switch board")]
    [InlineData("", "checkCounter nowhere.x > 1;", "", "checkCounter parameters were badly formed")]
    [InlineData("", "", "scorePowerup grid 0;", "ApplyScorePowerup second param must be greater than 0")]
    [InlineData("", "", "trackCount 'words';", "TrackCount requires 2 arguments, recieved only 1")]
    [InlineData("a = getCounter 'x';", "", "", null)]
    public void A_mistake_that_is_found_only_when_the_rule_runs_throws_an_exception_that_explains_it(string definitions, string preconditions, string effects, string? message)
    {
        // A null message marks a mistake that is already found while the rules are loaded, so
        // Start itself has to throw.
        if (message is null) { Assert.Throws<ArgumentException>(() => Start(board, ["UserAction", "rule", definitions, preconditions, effects])); return; }
        // Start must succeed here, which shows that these mistakes stay unnoticed until the rule
        // is evaluated.
        Start(board, ["UserAction", "rule", definitions, preconditions, "setCounter 'before' 1; " + effects]);
        Assert.Contains(message, Assert.ThrowsAny<Exception>(() => Evaluate("rule")).Message);
    }

    [Fact]
    public void Preconditions_can_require_that_selected_tiles_touch_or_form_a_line()
    {
        Start(["ABC", "DEF", "GHI"], ["UserAction", "tapLetter", "", "isLinearSelected this;", "toggleSelect this;"], ["UserAction", "dragLetter", "", "isAdjacentLastSelected this;", "toggleSelect this;"]);
        foreach (var (x, y) in new[] { (0, 0), (1, 1), (2, 1), (2, 2) }) { Engine.OnGridDown(x, y, 0, 0); Engine.OnGridDragEnd(x, y); }
        Assert.Equal("AEI", Selected);
    }

    [Fact]
    public void A_removed_tile_can_be_deselected_but_not_selected_again()
    {
        Start(board, ["UserAction", "take", "", "isAdjacentLastSelected this; isLinearSelected this;", "toggleSelect this 'right';"], ["UserAction", "break", "", "", "remove this;"],
            ["UserAction", "drop", "", "", "toggleSelect selected 'down';"]);
        // The object is fetched before the removal, so that the same tile can be the caller before
        // and after it is gone.
        var gone = State.GetTile(0, 0).GetSceneObject();
        Evaluate("take", gone);
        Evaluate("break", gone);
        // Taking the first tile towards the right selected both A's, and removing it leaves the
        // selection as it was.
        Assert.Equal("AA", Selected);
        // Deselects the second A, so that the removed tile is the only one still selected. Its
        // preconditions now fail for "take", while "drop", which has none, can still deselect it.
        State.toggleSelected(1, 0);
        Assert.False(Evaluate("take", gone));
        Evaluate("drop");
        Assert.Equal("", Selected);
    }

    /// <summary>
    /// The effects are inspected but not run: x is undefined in the second case and would throw an
    /// exception. A quoted name counts with or without its "level." prefix. A name held in a
    /// variable, incrementCounter, a deferred rule and the fail effects do not count.
    /// </summary>
    [Theory]
    [InlineData("setCounter 'level.gameMode' 1;", "", true)]
    [InlineData("score 5; setCounter 'gameMode' x;", "", true)]
    [InlineData("setCounter mode 1; incrementCounter 'gameMode' 1; # 1 'rule';", "setCounter 'gameMode' 1;", false)]
    public void A_rule_counts_as_changing_the_game_mode_if_its_effects_set_that_counter_by_name(string effects, string failEffects, bool changes)
    {
        Start(board, ["UserAction", "rule", "", "", effects, failEffects]);
        Assert.Equal(changes, Engine.GetDoesRuleChangeGameMode("rule"));
        Assert.False(Engine.GetDoesRuleChangeGameMode("nobody"));
    }

    [Fact]
    public void The_game_mode_decides_which_action_a_touch_submits()
    {
        Start(board, ["UserAction", "tapLetter", "", "", "incrementCounter 'taps' 1;"], ["UserAction", "dragLetter", "", "", "incrementCounter 'drags' 1;"],
            ["UserAction", "explode", "", "", "incrementCounter 'explosions' 1; setCounter 'gameMode' 0;"]);
        // Has to follow Start, which loads the ruleset that is changed here. Only "tap" is mapped,
        // so in this mode a drag submits no action and the lookup returns null.
        Engine.CurrentRules!.TileSettings.GameModes[GameMode.bomb] = new() { Actions = [new() { ActionType = "tap", ActionName = "explode" }] };
        State.setCounter("gameMode", (int)GameMode.bomb);
        Assert.Null(Engine.GetGameModeActionForInputType("drag", "dragLetter"));
        // In bomb mode this touch runs "explode", which sets the mode back to 0. The next touch
        // therefore uses the ordinary actions and adds one tap and one drag.
        Drag((0, 0));
        Drag((0, 0), (1, 0));
        Assert.Equal((1, 1, 1), (this["explosions"], this["taps"], this["drags"]));
    }

    // ---- Engine rules and deferred rules ----

    [Fact]
    public void After_an_action_one_engine_rule_runs_per_frame()
    {
        // "second" is listed before "first" but cannot apply until "first" has set the step to 2,
        // so the counters show exactly how many engine rules have run.
        Start(board,
            ["UserAction", "go", "", "", "setCounter 'tick.step' 1;"],
            ["EngineAction", "second", "", "checkCounter tick.step == 2;", "setCounter 'tick.step' 3; incrementCounter 'done' 1;"],
            ["EngineAction", "first", "", "checkCounter tick.step == 1;", "setCounter 'tick.step' 2;"]);
        Engine.submitAction("go", Engine.Object);
        // submitAction runs the action and one engine rule within the call: the step goes from 1
        // to 2. "second" would apply now, but has to wait for the next frame.
        Assert.Equal((2, 0), (this["tick.step"], this["done"]));
        Frames(1);
        Assert.Equal(1, this["done"]);
        Frames(3);
        Assert.Equal(0, this["tick.step"]);   // the counters of a tick are deleted when no rule applies any more
    }

    [Fact]
    public void The_counters_of_a_tick_are_kept_until_no_rule_applies_any_more()
    {
        // "once" guards itself by tick.done. If that counter were deleted while 'open' is still 1,
        // "once" would run again and 'times' would exceed 1. After "close" has set tick.done to 2
        // neither rule applies, and only then does it return to 0.
        Start(board, ["UserAction", "wait", "", "", ""], ["UserAction", "open", "", "", "setCounter 'open' 1;"],
            ["EngineAction", "once", "", "checkCounter open == 1; checkCounter tick.done == 0;", "setCounter 'tick.done' 1; incrementCounter 'times' 1;"],
            ["EngineAction", "close", "", "checkCounter tick.done == 1;", "setCounter 'open' 0; setCounter 'tick.done' 2;"]);
        Engine.submitAction("wait", Engine.Object);
        Engine.submitAction("open", Engine.Object);   // queued until the other action has ended
        Frames(3);
        Assert.Equal((1, 0, 0), (this["times"], this["open"], this["tick.done"]));
    }

    [Fact]
    public void A_deferred_rule_runs_after_its_number_of_ticks_with_the_same_caller()
    {
        Start(board,
            ["UserAction", "go", "", "", "# 3 'later';"],
            ["UserAction", "later", "x = tileX this;", "isTile this;", "setCounter 'column' x;"]);
        // The caller is the tile in column 2. "later" needs a tile as "this" and copies its
        // column, so a final value of 2 proves that the caller was kept during the delay.
        Evaluate("go", State.GetTile(2, 0).GetSceneObject());
        // Frames of Clock.FixedStep seconds make the ticks pass. After two of them the delay of
        // three ticks cannot be over yet.
        Frames(2, Clock.FixedStep);
        Assert.Equal(0, this["column"]);
        Frames(4, Clock.FixedStep);
        Assert.Equal(2, this["column"]);
    }

    /// <summary>
    /// The frequency is in ticks per second and the rule waits for two ticks: 2 seconds at 1, 0.2
    /// seconds at 10. The two times enclose that moment, with some room for the rounding to whole
    /// frames.
    /// </summary>
    [Theory]
    [InlineData(1, 1.9, 2.2)]
    [InlineData(10, .15, .3)]
    [InlineData(0, .02, .1)]   // the default, as in most levels
    public void The_tick_frequency_of_a_level_determines_when_deferred_rules_run(int frequency, double before, double after)
    {
        Start(board, ["UserAction", "go", "", "", "# 2 'later';"], ["UserAction", "later", "", "", "setCounter 'ran' 1;"]);
        // The level is started again after its frequency was changed, so that the new game runs
        // with it.
        State.GetLevel()!.tickFrequency = frequency;
        Engine.StartNewGame("level", autoPlay: true);
        Evaluate("go");
        Frames((int)(before / Clock.FixedStep), Clock.FixedStep);
        Assert.Equal(0, this["ran"]);
        Frames((int)((after - before) / Clock.FixedStep), Clock.FixedStep);
        Assert.Equal(1, this["ran"]);
    }

    [Fact]
    public void A_new_level_drops_the_queued_and_deferred_rules_of_the_old_one()
    {
        Start(board, ["UserAction", "go", "", "", "# 1 'later';"], ["UserAction", "later", "", "", "incrementCounter 'ran' 1;"],
            ["EngineAction", "restless", "", "checkCounter ran > 0;", "incrementCounter 'tick.turns' 1;"]);   // always applies, so the queue has to wait
        for (var round = 0; round < 2; round++)
        {
            // Two deferred copies compete. The first raises 'ran' to 1, which lets "restless"
            // apply from then on and keeps the second copy waiting, so there is unfinished work
            // when the next level starts.
            Evaluate("go");
            Evaluate("go");
            Frames(5, Clock.FixedStep);
            Assert.Equal((1, true), (this["ran"], this["tick.turns"] > 1));
            Engine.StartNewGame("level", autoPlay: true);
            // Checked before any frame has passed. The second round must then reach the same
            // counts from zero.
            Assert.Equal(0, this["tick.turns"]);
        }
    }

    [Fact]
    public void A_deferred_rule_is_dropped_as_soon_as_its_preconditions_fail()
    {
        Start(board,
            ["UserAction", "go", "", "", "setCounter 'open' 1; # 3 'later';"],
            ["UserAction", "later", "", "checkCounter open == 1;", "setCounter 'ran' 1;", "setCounter 'failed' 1;"]);
        Evaluate("go");
        Frames(2, Clock.FixedStep);
        // The condition is false for a single tick only and true again well before the delay would
        // end. That is enough to drop the rule for good, and its fail effects do not run either.
        State.setCounter("open", 0);
        Frames(1, Clock.FixedStep);
        State.setCounter("open", 1);
        Frames(5, Clock.FixedStep);
        Assert.Equal((0, 0), (this["ran"], this["failed"]));
    }

    [Fact]
    public void A_deferred_rule_that_throws_is_logged_and_does_not_delay_the_others()
    {
        // Has to exist before the rule throws, because the exception reaches the test only through
        // the log and not through Frames.
        using var log = new CapturedLog();
        Start(board,
            ["UserAction", "go", "", "", "# 1 'broken'; # 1 'fine';"],
            ["UserAction", "broken", "", "", "incrementCounter 'tries' 1; swapTiles this;"],
            ["UserAction", "fine", "", "", "incrementCounter 'fine' 1;"]);
        Evaluate("go");
        Frames(10, Clock.FixedStep);
        // "broken" counts its attempt before it throws, so 1 shows that it is not tried again
        // during the ten frames. "fine" was due at the same tick and still ran.
        Assert.Equal((1, 1), (this["tries"], this["fine"]));
        Assert.Equal("SwapTiles requires two arguments", log.Lines.Last(static line => line.Exception is not null).Exception!.Message);
    }

    [Fact]
    public void A_rule_that_defers_itself_by_zero_ticks_cannot_freeze_the_game()
    {
        // The caller is no tile, so the precondition fails and the fail effects defer the rule
        // again. Unlike with a longer delay, they do run here.
        Start(board, ["UserAction", "loop", "", "isTile this;", "", "# 0 'loop'; incrementCounter 'turns' 1;"]);
        Evaluate("loop");
        Frames(2, Clock.FixedStep);
        // One run by Evaluate and 10,000 deferred ones. Both frames together add no more than
        // that, so the limit ends the loop.
        Assert.Equal(10_001, this["turns"]);
    }

    [Fact]
    public void Loose_tiles_fall_twice_a_second_also_after_the_clock_was_set_back()
    {
        // Falling is timed by this clock, which stands still unless the test moves it. Five frames
        // therefore bring one fall, not five.
        var clock = new WallClock { Time = TimeSpan.FromHours(1) };
        TimeStamp.Clock = clock;
        Start(["A$"], ["UserAction", "gridItemGravity", "", "", "incrementCounter 'falls' 1;"]);
        Frames(5);
        Assert.Equal(1, this["falls"]);
        clock.Time += TimeSpan.FromSeconds(.6);
        Frames(5);
        Assert.Equal(2, this["falls"]);
        // The last fall now lies an hour in the future. Waiting for half a second to pass since
        // then would stop the tiles for that long, but they have to fall at once.
        clock.Time = TimeSpan.Zero;
        Frames(5);
        Assert.Equal(3, this["falls"]);
    }

    [Fact]
    public void When_a_falling_tile_ends_the_level_no_other_tile_falls()
    {
        // "$" is a loose tile. Three of them could fall in the same turn, but the first one ends
        // the level, so the counter has to stay at 1.
        Start(["$$$"], ["UserAction", "gridItemGravity", "", "", "incrementCounter 'falls' 1; gameOver this;"]);
        Frames(3);
        Assert.Equal((1, GameState.State.GameOver), (this["falls"], State.PlayingState));
    }

    [Fact]
    public void An_engine_that_was_disabled_and_enabled_again_still_runs_one_rule_per_frame()
    {
        // "restless" applies as soon as 'turns' is positive, so the counter grows by one for every
        // engine rule that is run.
        Start(board, ["UserAction", "go", "", "", "setCounter 'turns' 1;"], ["EngineAction", "restless", "", "checkCounter turns > 0;", "incrementCounter 'turns' 1;"]);
        Engine.Enabled = false;
        Engine.Enabled = true;
        Engine.submitAction("go", Engine.Object);
        // The action sets 1 and the engine rule run by the same call makes it 2. Three frames then
        // give 5; a second loop started by enabling the engine would add more. The frames last
        // zero seconds, as rules go by frames and not by time.
        Assert.Equal(2, this["turns"]);
        Frames(3, seconds: 0);
        Assert.Equal(5, this["turns"]);
    }

    // ---- The end of a level ----

    [Fact]
    public void A_win_pays_each_star_and_threshold_once_although_listeners_and_counters_fail()
    {
        HeadlessItems.Register("e_xp", "e_gem");
        Player.Inventory.ItemAddedDetailed += static (_, _, _, _, _, _, _, _, _) => throw new NotSupportedException();   // listeners that fail must not cost the rewards, either
        Player.Inventory.ItemAdded += static _ => throw new NotSupportedException();
        // The player's progress is kept between the rounds. The second round reaches the same
        // thresholds with a score of 11 instead of 10, and must not be paid again.
        for (var round = 0; round < 2; round++)
        {
            // Lets Start define the same level anew with other counters.
            Levelset.Clear();
            Start("e_rules_words", board, new
            {
                initialCounters = new { levelScore = 10 + round, won = 1 },
                completionCounters = new Dictionary<string, int> { ["nowhere.x"] = 1 },   // throws an exception, which must not cost the rewards
                starThresholds = new[] { new { counter = "nowhere.x", threshold = 5, xpEarned = 3 }, new { counter = "levelScore", threshold = 5, xpEarned = 7 } },
                rewardThresholds = new[] { new { counter = "level.levelScore", threshold = 5, maxOccurrences = 1, rewards = new { e_xp = 0, e_gem = 2 } } },
            });
            Engine.GameOver();
            // A repeated call for the same game must neither throw an exception nor pay twice.
            Engine.GameOver();
            // 7 experience comes from the star that can be evaluated, 2 gems from the reward
            // threshold. The star before it throws an exception and pays nothing.
            Assert.Equal((7, 2, 1), (Player.Inventory.GetAmount("e_xp"), Player.Inventory.GetAmount("e_gem"), State.getCounter("system.levels_completed")));
        }
        // The better score of the second round is stored although its rewards were not paid again.
        Assert.Equal(11, State.getCounter("system.score_level"));
    }

    sealed class Result : Component, ILevelScreen
    {
        /// <summary>
        /// OpenGameOver appends to this text instead of replacing it, so a result that is shown
        /// twice would fail the comparison.
        /// </summary>
        public string Shown = "";

        public void Setup(Level level, GameState gameState) { }
        public void RenderSelectedTileTray(List<TileObject> selected) { }
        public void Shake() { }
        public void OpenGameOver(int won, bool bestScore, bool bestStars, LeaderboardId? leaderboardId, int levelIndex) => Shown += $"{won} {bestScore} {bestStars}";
    }

    [Fact]
    public void The_result_is_shown_although_a_star_and_the_leaderboard_fail()
    {
        // The screen and the leaderboards are in place before the level starts. The level's
        // leaderboard "closed" makes Boards.UploadScore throw an exception.
        var home = Scene.Create("Screen");
        home.Tag = "GameScreen";
        var result = home.Add<Result>();
        App.Leaderboards = Manager<Boards>();
        Start("e_rules_words", board, new
        {
            leaderboardId = "closed", leaderboardEnabled = true,
            initialCounters = new { levelScore = 10, won = 1 },
            starThresholds = new[] { new { counter = "nowhere.x", threshold = 1, xpEarned = 1 }, new { counter = "levelScore", threshold = 5, xpEarned = 1 } },
        });
        Engine.GameOver();
        // One of two stars was earned, as the other has an unknown counter. The text says won,
        // best score and best stars.
        Assert.Equal(("1 True True", 1), (result.Shown, this["system.stars_level"]));
    }

    sealed class Boards : LeaderboardsManager
    {
        public readonly List<string> Uploads = [];

        public override void UploadScore(LeaderboardId leaderboardId, int score)
        {
            // Throws before the upload is recorded, so Uploads holds only those that succeeded.
            if ($"{leaderboardId}" == "closed") throw new InvalidOperationException();
            Uploads.Add($"{leaderboardId} {score}");
        }
    }

    [Fact]
    public void A_won_level_opens_the_next_one_of_its_chapter_and_uploads_each_new_best_score()
    {
        var boards = Manager<Boards>();
        App.Leaderboards = boards;
        GameEventManager.AddEvent("event", App.CurrentGameEvent = new() { eTID = "event", levelList = ["first", "level"] });
        // 10 is no new best after 20, so only 20 and 30 are uploaded. The three wins move the
        // event to index 1 and no further.
        foreach (var score in new[] { 20, 10, 30 })
        {
            Levelset.Clear();
            Start("e_rules_words", board, new { eventETID = "event", initialCounters = new { levelScore = score, won = 1, wordsLeft = 9 } });
            State.GetLevel()!.LeaderboardEnabled = true;
            Engine.GameOver();
        }
        Assert.Equal(["event_1_infinite 20", "event_1_infinite 30"], boards.Uploads);
        Assert.Equal((1, 30), (this["system.event_level_index"], this["system.score_level"]));
    }

    [Fact]
    public void Starting_an_unknown_level_changes_nothing()
    {
        // No level has been started at this point, so there is no game state to end.
        Assert.StartsWith("IngameManager::GameOver called during an invalid state: gs? False, app? True valid? True", Assert.Throws<InvalidOperationException>(Engine.GameOver).Message);
        Start(board, ["UserAction", "go", "", "", "setCounter 'here' 1;"]);
        var state = State;
        Engine.StartNewGame("nowhere", autoPlay: true);
        Assert.Same(state, State);
        Assert.True(Engine.Playing);
    }

    [Fact]
    public void Evaluating_rules_that_do_not_apply_allocates_nothing()
    {
        Start(board);
        QuietRules.Enter(Engine);

        // The result is false because no rule applies. This call and the next stay outside the
        // measurement, so that work done only on first use is not counted.
        Assert.False(Engine.checkAllRules(State));
        Engine.checkAllRules(State);
        Assert.Equal(0, Garbage.Of(() => Engine.checkAllRules(State)));
        // If an effect had run, the measurement would not have been about rules at rest.
        Assert.Equal(0, State.getCounter("fired"));
    }
}
