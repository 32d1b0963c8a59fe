/*
 * Ends a level by force and checks the result panel: stars, score, best word, items and the events
 * raised. DebugGameOverWin and DebugGameOverLoss stand in for real play, so everything the panel
 * should compare or show, such as an earlier score or spelled words, has to be in State before
 * they are called. Some results are there at once, while stars and events follow the panel's
 * animation and need Seconds.
 */
using Tallowmere.App.Events;
using Tallowmere.Levels.Play;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Vessel.Drawing;

namespace Tallowmere.Tests.Levels.Play;

public sealed class GameOverTests : GameScreenTest
{
    static readonly object threeStars = new
    {
        starThresholds = new[] { 10, 20, 30 }.Select(static points => new { counter = "level.levelScore", threshold = points }),
        endGrants = new[] { new { type = "Item", data = "e_item_gem", amount = 5 } },
    };

    GameOverController Popup => Scene.Find<GameOverController>()!;

    /// <summary>
    /// A star counts as filled once its picture has the sprite Things.Star.
    /// </summary>
    int Filled => Popup.stars.Count(static star => star.Get<Picture>()!.Sprite == Things.Star);

    [Fact]
    public void Stars_land_one_by_one_after_the_panel_has_appeared()
    {
        Listen(SystemEventType.OnLevelVictory, SystemEventType.OnLevelVictoryStars);
        Begin(threeStars);
        Engine.DebugGameOverWin(2);
        Seconds(3.2);
        // After 3.2 seconds neither a star nor an event has come; the first star follows within
        // the next .4 seconds, and the second within one more.
        Assert.Equal((0, 0), (Filled, events.Count));
        Seconds(.4);
        Assert.Equal(1, Filled);
        Seconds(1);
        Assert.Equal(2, Filled);
        Assert.Equal([(SystemEventType.OnLevelVictory, "second"), (SystemEventType.OnLevelVictoryStars, 2)], events);
        // A win with two stars yields 20 points, the second threshold of threeStars.
        Assert.Equal(("Level 2", "20"), (Popup.levelText!.Content, Popup.scoreValue!.Get<Text>()!.Content));
    }

    /// <summary>
    /// The win scores 20. An earlier 0 means there was nothing to beat, 15 is beaten, and an equal
    /// 20 is not.
    /// </summary>
    [Theory]
    [InlineData(0, false)]
    [InlineData(15, true)]
    [InlineData(20, false)]
    public void A_personal_best_is_shown_only_if_an_earlier_score_was_beaten(int before, bool isBest)
    {
        Begin(threeStars);
        // Stored before the win, because the panel compares the new score with the one it finds
        // here.
        State.setCounter(State.GetLevel()!.GetSystemScoreKey(), before);
        Engine.DebugGameOverWin(2);
        Assert.Equal(isBest, Popup.personalBest!.IsActive);
    }

    [Fact]
    public void A_lost_level_shows_no_time_no_stars_and_no_best_and_pays_no_items()
    {
        Listen(SystemEventType.OnLevelFailure, SystemEventType.OnLevelFailureNoData);
        Begin(threeStars);
        var gems = State.getCounter("player.inventory.e_item_gem");
        // Seven seconds are left on purpose: the "0" expected below then shows that a loss hides
        // the remaining time, not that none was left.
        State.setCounter("level.time_remaining", 7);
        Engine.DebugGameOverLoss();
        Seconds(2.5);
        Assert.Equal([(SystemEventType.OnLevelFailure, "second"), (SystemEventType.OnLevelFailureNoData, (object?)null)], events);
        Assert.Equal(("0", 0, false), (Popup.timeValue!.Get<Text>()!.Content, Filled, Popup.personalBest!.IsActive));
        Assert.Equal(gems, State.getCounter("player.inventory.e_item_gem"));
    }

    [Fact]
    public void After_a_loss_the_panel_shows_how_many_points_would_have_won()
    {
        Begin(new { initialCounters = new { oneStar = 38 } });
        Engine.DebugGameOverLoss();
        Seconds(2.5);
        var needed = Popup._failureHeaderGameModifier!.CounterText!;
        Assert.Equal(("38 points to win", true), (needed.Content, needed.Object.IsActive));
    }

    [Fact]
    public void The_continue_button_works_only_after_the_panel_has_appeared()
    {
        Listen(SystemEventType.ReturnToLevelMenu);
        Begin(threeStars);
        Engine.DebugGameOverWin(1);
        // The click after one second comes while the panel is still appearing and is ignored. The
        // one about three seconds later leaves the level, and the event count is the total so far.
        Press(after: 1, leaves: 0);
        Press(after: 3, leaves: 1);

        void Press(double after, int leaves)
        {
            Seconds(after);
            Popup.continueButton!.Get<UIButton>()!.Click();   // as the back key does
            Seconds(.1);
            Assert.Equal(leaves, events.Count);
        }
    }

    /// <summary>
    /// THIRD wins with 6 points. With 4 against 4 the earlier word is kept. If no word scored above
    /// 0, the text stays empty.
    /// </summary>
    [Theory]
    [InlineData("THIRD", "first", 4, "second", 4, "third", 6)]
    [InlineData("FIRST", "first", 4, "second", 4, "third", 1)]
    [InlineData("", "first", 0, "second", 0, "third", 0)]
    public void The_best_word_is_the_first_one_with_the_highest_score(string best, string a, int ofA, string b, int ofB, string c, int ofC)
    {
        Begin(threeStars);
        State.getPreviouslySpelledList().AddRange([(a, ofA), (b, ofB), (c, ofC)]);
        Engine.DebugGameOverWin(1);
        Assert.Equal(best, Popup.bestWordValue!.Get<Text>()!.Content);
    }

    [Fact]
    public void The_items_for_a_win_are_paid_at_once()
    {
        Begin(threeStars);
        var gems = State.getCounter("player.inventory.e_item_gem");
        Engine.DebugGameOverWin(1);
        // No time passes between the win and this check, so the payment cannot depend on the
        // panel's animation or on the continue button.
        Assert.Equal(gems + 5, State.getCounter("player.inventory.e_item_gem"));
    }
}
