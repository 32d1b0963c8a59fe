/*
 * Checks when the points of the last word, and those for unused words or seconds, reach the score
 * that the player sees. The rules add all points to the counters at once, while the header follows
 * later, so the tests compare State.getCounter with the texts Score and WordsLeft at chosen times.
 * Most of them begin a level on the same small board, spell a word that ends it, and wait with
 * Until for the end before they count milliseconds.
 */
using System.Numerics;
using SkiaSharp;
using Tallowmere.Levels.Play;

namespace Tallowmere.Tests.Levels.Play;

public sealed class LastWordTests : MomentTest
{
    static readonly string[] board = ["FLAME", "CHAND", "TEALR"];

    /// <summary>
    /// Is null until the level is over, despite the operator that hides this from the compiler. The
    /// tests wait for it to become something else.
    /// </summary>
    GameOverController Sheet => Scene.Find<GameOverController>()!;

    string WordsLeft => Read(Screen.TimerGameModifier!);

    [Fact]
    public void Unused_words_fly_to_the_score_one_by_one()
    {
        Begin("e_rules_words", board, ("threeStars", 5), ("wordsLeft", 4));
        Spell("FLAME");
        var word = State.getPreviouslySpelledList()[0].score;
        Until(() => Sheet is not null);
        // One of four words was spelled, so the three others bring 10 points each, 30 in all. The
        // counters have them already, though the header still shows 0 points and 3 words.
        Assert.Equal((word + 30, 0), (State.getCounter("levelScore"), State.getCounter("wordsLeft")));
        Milliseconds(500);
        Assert.Equal(("0", "3"), (Score, WordsLeft));
        Milliseconds(320);
        // The shown words run ahead of the shown score, because a word is taken off when its
        // points depart and these are added when they arrive.
        Assert.Equal(($"{word}", "1"), (Score, WordsLeft));
        Milliseconds(100);
        Assert.Equal($"{word + 10}", Score);
        Milliseconds(300);
        Assert.Equal(($"{word + 30}", "0"), (Score, WordsLeft));
    }

    [Fact]
    public void The_points_of_the_last_word_are_added_to_the_shown_score_once()
    {
        Begin("e_rules_words", board, ("oneStar", 5), ("wordsLeft", 2));
        Spell("FLAME");
        Milliseconds(1500);
        var before = State.getCounter("levelScore");
        Assert.Equal(($"{before}", "1"), (Score, WordsLeft));
        Spell("HAND");
        Milliseconds(100);
        Assert.Equal(($"{before}", "0"), (Score, WordsLeft));
        Milliseconds(700);
        Assert.Equal($"{State.getCounter("levelScore")}", Score);
    }

    [Fact]
    public void In_a_lost_level_the_header_stays_until_the_last_word_has_reached_the_score()
    {
        Begin("e_rules_words", board, ("oneStar", 500), ("wordsLeft", 1));
        Spell("FLAME");
        Until(() => Screen.GameOver);
        Milliseconds(300);
        // One word cannot reach the 500 points for a star, so the level is lost. The header has to
        // stay, since its score still lacks the points of that word.
        Assert.Equal((true, "0"), (Screen._moments.KeepsHeader, Score));
        Milliseconds(400);
        Assert.Equal((false, $"{State.getCounter("levelScore")}"), (Screen._moments.KeepsHeader, Score));
    }

    [Fact]
    public void The_points_for_unused_seconds_fly_to_the_score_as_one_number()
    {
        Begin("e_rules_clock", board, ("threeStars", 5), ("maxTime", 60));
        Spell("FLAME");
        Until(() => Sheet is not null);
        var (all, word) = (State.getCounter("levelScore"), State.getPreviouslySpelledList()[0].score);
        // The range leaves room for the seconds that pass while the level starts and the word is
        // spelled.
        Assert.InRange(all - word, 50, 60);
        Milliseconds(840);
        Assert.Equal($"{word}", Score);
        Milliseconds(80);
        Assert.Equal($"{all}", Score);
    }

    [Theory]
    [InlineData(400, false)]   // ignored, because the player may have meant the next letter
    [InlineData(700, true)]
    public void A_press_anywhere_adds_all_points_at_once_and_shows_the_panel(int after, bool counts)
    {
        Begin("e_rules_words", board, ("threeStars", 5), ("wordsLeft", 4));
        Spell("FLAME");
        Until(() => Sheet is not null);
        Milliseconds(after);
        Scene.Input.PressPointer(new Vector2(100, 100));
        // One frame passes between press and release, so that the scene sees the pointer down.
        Milliseconds(20);
        Scene.Input.ReleasePointer(new Vector2(100, 100));
        Milliseconds(60);
        Assert.Equal(counts, Score == $"{State.getCounter("levelScore")}");
        Milliseconds(1000);
        // An ignored press must not bring the panel later either, so its place is checked in both
        // cases.
        Assert.Equal(counts, Sheet.Panel!.Transform.LocalPosition.Y == 0);
    }

    [Fact]
    public void Points_that_belong_to_no_word_are_shown_within_half_a_second()
    {
        Begin("e_rules_words", board, ("wordsLeft", 4));
        State.incrementCounter("levelScore", 10);
        Milliseconds(500);
        Assert.Equal("10", Score);
    }

    [Fact]
    public void Nothing_is_allocated_while_the_board_lights_up()
    {
        Begin("e_rules_words", board, ("threeStars", 5), ("wordsLeft", 4));
        using var surface = SKSurface.Create(new SKImageInfo(540, 960));
        Spell("FLAME");
        // The first 42 frames are not measured, so whatever is created at the start of the
        // animation does not count. Only the two frames after them have to do without allocations.
        Show(42);
        Assert.Equal(0, Garbage.Of(() => Show(2)));

        void Show(int frames)
        {
            for (; frames > 0; frames--)
            {
                Frames();
                Scene.Draw(surface.Canvas, 540, 960);
            }
        }
    }
}
