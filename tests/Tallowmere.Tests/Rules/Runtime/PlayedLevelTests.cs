/*
 * Plays whole levels with the game's rulesets and checks scores, stars, endings, falling tiles,
 * power-ups and the counts that are sent. A test registers the items it needs, gives them to the
 * player, starts a level and then alternates drags with actions such as spellWord. Time matters in
 * many rules: Frames advances the game's frames, while some tests also replace TimeStamp.Clock,
 * which tile falls and random letters depend on. The last test plays the same random touches twice
 * and expects equal results.
 */
using System.Globalization;
using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Rules.Runtime;

public class PlayedLevelTests : HeadlessLevel
{
    static readonly string[] letters = ["CATS", "XEIN"];
    static readonly object threeStars = new
    {
        initialCounters = new { wordsLeft = 3, maxTime = 60 },
        starThresholds = new[] { new { counter = "level.levelScore", threshold = 6, xpEarned = 5 }, new { counter = "level.levelScore", threshold = 12, xpEarned = 5 }, new { counter = "level.levelScore", threshold = 90, xpEarned = 5 } },
    };

    [Fact]
    public void Dragged_words_score_until_the_level_is_won_with_its_stars()
    {
        Start("e_rules_words", letters, threeStars);
        Drag((0, 0), (1, 0), (2, 0), (3, 0));
        Assert.Equal(("CATS", true), (Selected, State.getValid()));
        Assert.Equal("valid", ViewOf(State.GetTile(3, 0)).Calls[^1]);

        Press("spellWord");
        // The 7 points pass the first threshold, 6, but not the second, 12, and one of the three
        // words is used up.
        Assert.Equal(("", 7, 1, 2), (Selected, State.getCounter("levelScore"), State.getStars(), State.getCounter("wordsLeft")));

        Drag((0, 0), (1, 0), (2, 0), (3, 0), (2, 0));   // steps back from CATS to CAT
        Assert.Equal("CAT", Selected);
        Press("spellWord");
        Drag((0, 0), (1, 0), (2, 0));
        Assert.False(State.getValid());                 // a word counts once
        // The repeated word is refused: the score stays 7 + 6 = 13 and one word is left. Its
        // letters remain selected, which is why dropWord follows before the next drag.
        Press("spellWord");
        Assert.Equal((13, 1), (State.getCounter("levelScore"), State.getCounter("wordsLeft")));

        Press("dropWord");
        Drag((2, 0), (2, 1), (3, 1));
        Press("spellWord");
        Assert.Equal(GameState.State.GameOver, State.PlayingState);
        // TIN uses the last word and brings the score to 17, enough for two stars but not for the
        // third at 90. Running out of words with a star means the level is won.
        Assert.Equal((1, 2, 17, 1), (State.getCounter("level.won"), State.getCounter("system.stars_level"), State.getCounter("system.score_level"), State.getCounter("system.levels_completed")));
    }

    [Fact]
    public void Taps_select_letters_anywhere_and_a_text_that_is_no_word_does_not_score()
    {
        Start("e_rules_words", letters, threeStars);
        Drag((0, 0));
        Drag((3, 1), (2, 1));
        Drag((0, 0));
        Assert.Equal("NI", Selected);
        Press("spellWord");
        // A text that is no word keeps its selection, so the player has to drop it.
        Assert.Equal(("NI", 0), (Selected, State.getCounter("levelScore")));
        Press("dropWord");
        Assert.Equal("", Selected);
    }

    [Fact]
    public void A_level_without_a_star_is_lost_when_its_time_is_over()
    {
        Start("e_rules_clock", letters, threeStars);
        // The level allows 60 seconds, so one is left after 59 frames of a second each, and two
        // more frames end it.
        Frames(59, seconds: 1);
        Assert.True(Engine.Playing);
        Assert.Equal(1, State.getCounter("time_remaining"));
        Frames(2, seconds: 1);
        Assert.Equal((GameState.State.GameOver, 0, 0), (State.PlayingState, State.getCounter("level.won"), State.getCounter("system.score_level")));
    }

    [Fact]
    public void A_treasure_falls_through_gaps_and_is_collected_in_the_bottom_row()
    {
        // This is the item that PlainTileset assigns to "$".
        HeadlessItems.Register("e_item_gem");
        Start("e_rules_treasure", ["S$XX", "CATS", "TTIN"], new { initialCounters = new { wordsLeft = 9 } });
        Drag((0, 1), (1, 1), (2, 1));
        Press("spellWord");
        WaitForFall();
        // CAT leaves a gap in the middle row and the treasure drops into it from the top, which
        // empties its old cell, shown as "-".
        Assert.Equal(("$", "-"), (State.GetTile(1, 1).GetCharacter(), State.GetTile(1, 0).GetCharacter()));
        Assert.Equal(0, State.getCounter("treasures"));

        Drag((1, 2), (2, 2), (3, 2));
        Press("spellWord");
        WaitForFall();
        // TIN opens the cell below. The treasure reaches the bottom row, is counted and
        // disappears, so this cell is empty too.
        Assert.Equal((1, "-"), (State.getCounter("treasures"), State.GetTile(1, 2).GetCharacter()));
    }

    [Theory]
    [InlineData(4, 3, 200)]
    [InlineData(3, 1, 46)]   // 6 for the word, 20 for the orb, 10 for each word that is left
    public void An_orb_that_is_saved_with_a_quarter_of_the_words_left_earns_all_stars(int words, int stars, int score)
    {
        // With four words, three remain after CAT, which meets the quarter of 3, and the score is
        // raised to 200. With three words only two remain, so the score is 6 + 20 + 2 × 10 = 46,
        // which passes the threshold 5 but not 60.
        Start("e_rules_orb", ["$TEA", "CATS"], new
        {
            initialCounters = new { wordsLeft = words, quarter = 3, allDepth = 1, threeStars = 200 },
            starThresholds = new[] { 5, 60, 200 }.Select(static threshold => new { counter = "level.levelScore", threshold, xpEarned = 5 }),
        });
        Drag((0, 1), (1, 1), (2, 1));
        Press("spellWord");
        Assert.Equal((6, 0), (State.getCounter("levelScore"), State.getStars()));   // no star before the level is won
        // The orb stands above the C of CAT, so it reaches the bottom row, and wins the level,
        // only after falling.
        WaitForFall();
        Assert.Equal((1, stars, score), (State.getCounter("level.won"), State.getStars(), State.getCounter("levelScore")));
    }

    [Fact]
    public void A_board_without_words_gets_new_letters_three_times_and_then_the_level_is_lost()
    {
        TimeStamp.Clock = new WallClock();   // the time is the random seed for the new letters, and with some seeds these spell a word
        HeadlessItems.Register("e_item_gem");
        Start("e_rules_treasure", ["XX$", "XXX", "XXX"], new { initialCounters = new { wordsLeft = 9 } });
        Assert.Equal(0, State.getCounter("exchanges"));
        WaitForFall();
        Assert.True(Engine.Playing);   // loose tiles may land first
        Frames(9, seconds: 1);
        Assert.Equal((3, 0, GameState.State.GameOver), (State.getCounter("exchanges"), State.getCounter("level.won"), State.PlayingState));
        Assert.Contains(Tiles, tile => ViewOf(tile).Calls.Contains("replaced"));
    }

    [Theory, InlineData("e_rules_treasure"), InlineData("e_rules_orb")]
    public void After_the_last_word_no_letters_are_exchanged(string rules)
    {
        // Spelling CAT leaves only X on the board. That would call for new letters, but no words
        // are left to spell them with.
        Start(rules, ["CAT", "XXX", "XXX"], new { initialCounters = new { wordsLeft = 1 } });
        Drag((0, 0), (1, 0), (2, 0));
        Press("spellWord");
        Frames(4, seconds: 1);
        Assert.Equal((0, 0), (State.getCounter("wordsLeft"), State.getCounter("exchanges")));
    }

    [Fact]
    public void A_board_with_words_keeps_its_letters_also_when_its_first_frame_is_long()
    {
        Start("e_rules_treasure", ["CA$", "TXX", "XXX"], new { initialCounters = new { wordsLeft = 9 } });
        // Start has already run a frame, so the level is started again to make the frame of 0.2
        // seconds its first. The board can spell CAT, so no letters may be exchanged.
        Engine.StartNewGame("level", autoPlay: true);
        Frames(5, seconds: .2);
        Assert.Equal((0, 9), (State.getCounter("exchanges"), State.getCounter("wordsLeft")));
    }

    [Fact]
    public void Power_ups_are_used_up_and_change_the_letters_in_view()
    {
        TimeStamp.Clock = new WallClock();
        HeadlessItems.Register("e_item_hint", "e_item_tile_score_multiplier", "e_item_letter_bag");
        Give("e_item_hint", "e_item_tile_score_multiplier", "e_item_letter_bag");
        Start("e_rules_words", letters, threeStars);

        Press("useHint");
        // The number is the position in the hinted word, so "sparkle 0" marks its first letter.
        Assert.Contains(Tiles, tile => ViewOf(tile).Calls.Contains("sparkle 0"));
        Press("useMultiplier");
        Assert.Equal(3, Tiles.Count(tile => tile is { HasScoreMultiplier: true, scoreMultiplier: 2 or 3 } && ViewOf(tile).Calls.Contains("multiplied")));
        Press("useLetterBag");
        Assert.Equal(5, Tiles.Count(tile => ViewOf(tile).Calls.Contains("replaced")));
        Assert.Equal(0, State.getCounter("player.inventory.e_item_hint") + State.getCounter("player.inventory.e_item_letter_bag"));

        // The text holds the grid, the selection and the counters, so comparing it shows that an
        // action without an item changes none of them.
        var before = State.ToString();
        Press("useLetterBag");   // there is none left
        Assert.Equal(before, State.ToString());
    }

    [Theory, MemberData(nameof(Content.Rulesets), MemberType = typeof(Content))]
    public void A_selected_word_becomes_invalid_when_its_letters_are_exchanged(string rules)
    {
        TimeStamp.Clock = new WallClock();
        HeadlessItems.Register("e_item_letter_bag");
        Give("e_item_letter_bag");
        Start(rules, letters, threeStars);
        Drag((0, 0), (1, 0), (2, 0), (3, 0));
        Assert.Equal(("CATS", true), (Selected, State.getValid()));
        Press("useLetterBag");
        // In e_rules_words the bag exchanges five of the eight letters. Only four are unselected,
        // so at least one selected letter is among them.
        Assert.NotEqual("CATS", Selected);
        Assert.False(State.getValid());
    }

    [Fact]
    public void A_level_sends_counts_of_its_start_hints_actions_words_and_end()
    {
        var counts = new SentCounts();
        // The recorder has to be in place before the start, or the count of the level's loading
        // would be missed.
        AppManager.data = counts.Data;
        HeadlessItems.Register("e_item_point", "e_item_hint");
        Give("e_item_hint");
        Start("e_rules_words", ["TIN"], new { initialCounters = new { wordsLeft = 1 }, starThresholds = new[] { new { counter = "levelScore", threshold = 4, xpEarned = 0 } } });
        Press("useHint");
        Drag((0, 0), (1, 0), (2, 0));
        Press("spellWord");
        // The counters in word_spelled are taken after scoring but before the word is used up:
        // levelScore is 4 while wordsLeft is still 1. In game_over wordsLeft is 0 and "won" has
        // been added.
        Assert.Equal(
            [
                "game 1 level_load,level,e_rules_words,,{}",
                "game 0 hint_used,TIN,level,0",
                "game 1 player_action_succeeded,useHint",
                "game 1 player_action_succeeded,tapLetter",
                "game 1 player_action_succeeded,dragLetter",
                "game 1 player_action_succeeded,dragLetter",
                """game 4 word_spelled,tin,level,,{\"wordsLeft\":1|\"system_time\":0|\"time_remaining\":0|\"levelScore\":4|\"levelStars\":1}""",
                "realTime 1 score,4,",
                "realTime 1 word,tin,",
                "game 1 player_action_succeeded,spellWord",
                """game 4 game_over,level,1,1,{\"wordsLeft\":0|\"system_time\":0|\"time_remaining\":0|\"levelScore\":4|\"levelStars\":1|\"won\":1}""",
            ],
            counts.Sent.Where(static count => !count.Contains("hint_generated")));   // it contains the duration of the search
    }

    [Theory]
    [InlineData("tr-TR")]   // the lower case of "I" has no dot
    [InlineData("he-IL")]   // the minus sign of "-1" follows an invisible mark
    [InlineData("fa-IR")]   // and is another character
    public void The_language_of_the_system_changes_no_word_and_no_number(string language)
    {
        // The culture is put back in the finally block, also after a failed assertion, so that it
        // does not leak into other tests.
        var usual = CultureInfo.CurrentCulture;
        CultureInfo.CurrentCulture = new(language);
        try
        {
            HeadlessItems.Register("e_item_hint", "e_item_letter_bag");
            Give("e_item_hint", "e_item_letter_bag");
            Start("e_rules_words", ["TIN"], threeStars);
            Press("useHint");
            Assert.Equal(0, State.getCounter("player.inventory.e_item_hint"));
            Assert.Equal("sparkle 1", ViewOf(State.GetTile(1, 0)).Calls[^1]);
            Drag((0, 0), (1, 0), (2, 0));
            Press("spellWord");
            Assert.Equal([("tin", 4)], State.getPreviouslySpelledList());
            Assert.Equal((2, 1), (State.getCounter("wordsLeft"), State.getCounter("day.letter_used_I")));
            Press("useLetterBag");
            Assert.Equal(0, State.getCounter("player.inventory.e_item_letter_bag"));
        }
        finally { CultureInfo.CurrentCulture = usual; }
    }

    [Theory, MemberData(nameof(Content.Rulesets), MemberType = typeof(Content))]
    public void The_same_seed_and_touches_give_the_same_level(string rules)
    {
        HeadlessItems.Register("e_item_point", "e_item_hint", "e_item_tile_score_multiplier", "e_item_letter_bag");
        using var log = new CapturedEngineLog();
        // Both runs happen in one process, so Play has to reset whatever the first run changed:
        // the random generator, the clock, the levels and the items.
        Assert.Equal(Play(), Play());
        Assert.Empty(log.Errors);

        string Play()
        {
            (SharedRandom.Generator, TimeStamp.Clock) = (new(1), new WallClock());
            Levelset.Clear();
            // The first run may have used these up, and inventory counts belong to the player, not
            // to the level.
            Give("e_item_hint", "e_item_tile_score_multiplier", "e_item_letter_bag");
            Start(rules, ["SEAT$", "C1TSA", "EATIN", "TACSE"], new { initialCounters = new { wordsLeft = 9, maxTime = 60 } });
            // The touches have a generator of their own, so they are the same in both runs however
            // many random numbers the game draws.
            var finger = new QRandom(2);
            for (var i = 0; i < 200; i++)
            {
                Drag((finger.Next(5), finger.Next(4)), (finger.Next(5), finger.Next(4)), (finger.Next(5), finger.Next(4)));
                // Of the 20 numbers, three use a power-up, five (3 to 7) drop the word and twelve
                // spell it. The clock then moves by a fixed 0.1 seconds, so both runs see the same
                // times.
                Press(finger.Next(20) switch { 0 => "useHint", 1 => "useMultiplier", 2 => "useLetterBag", < 8 => "dropWord", _ => "spellWord" });
                ((WallClock)TimeStamp.Clock).Time += TimeSpan.FromSeconds(.1);
            }
            return State.ToString();
        }
    }

    IEnumerable<TileObject> Tiles => from x in Enumerable.Range(0, State.sizeX) from y in Enumerable.Range(0, State.sizeY) select State.GetTile(x, y);

    void Give(params string[] items)
    {
        // This may run before Start, because the amounts are kept in the player's inventory and
        // outlast the change to a new level state.
        foreach (var item in items) GameState.GetGameState().setCounter($"player.inventory.{item}", 1);
    }

    /// <summary>Advances the wall clock by 30 seconds, one per frame, so that loose tiles fall.</summary>
    void WaitForFall()
    {
        // The new clock takes over the present time, so time stamps already stored in the level do
        // not end up in the future.
        var clock = new WallClock { Time = TimeStamp.Now - TimeStamp.Zero };
        TimeStamp.Clock = clock;
        for (var i = 0; i < 30; i++)
        {
            // The clock moves before the frame runs, so each frame already sees the later time.
            clock.Time += TimeSpan.FromSeconds(1);
            Frames(1);
        }
    }
}
