/*
 * Checks at which points of a chapter its stories are told, without playing any level. The tests
 * write the number of won levels straight into the chapter's counter, open the chapter with
 * App.StartGame and let ReadStories click through what appears. The ids of completed stories
 * arrive by event in a list, which is cleared between visits so that each visit can be judged
 * alone.
 */
using Tallowmere.App.Events;
using Tallowmere.Levels;
using Tallowmere.Levels.Story;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;

namespace Tallowmere.Tests.Levels.Story;

/// <summary>Tests when the game tells the stories of its chapters.</summary>
public sealed class ToldStoriesTests : ReadyGameTest
{
    readonly List<string> completed = [];

    public ToldStoriesTests() => App.SystemEventManager.Subscribe(SystemEventType.OnNarrativeCompleted, e => completed.Add((string)e.Data!));

    /// <summary>New players start in the first level, so the first chapter's story begins after that.</summary>
    [Theory]
    [InlineData("tallowmere", 1)]
    [InlineData("lagoon", 0)]
    [InlineData("observatory", 0)]
    public void A_chapter_has_a_story_at_its_start_near_its_middle_and_at_its_end(string name, int first)
    {
        var chapter = GameEventManager.GetEventByETID("e_event_" + name)!;
        var (levels, seen) = (chapter.levelList!.Count, new List<(int Won, string Story)>());
        // Visits the chapter with each possible number of won levels, up to and including all of
        // them.
        for (var won = first; won <= levels; won++)
        {
            GameState.GetGameState().setCounter(chapter.GetEventLevelCounter(), won);
            for (var again = 0; again < 2; again++)   // a second visit starts no story again
            {
                // Closes the map left by the visit before, so that StartGame opens it anew.
                UI.LevelMenuController!.CloseImmediate();
                App.StartGame(chapter, null);
                ReadStories();
                seen.AddRange(completed.Select(story => (won, story)));
                completed.Clear();
            }
        }
        // Exactly three entries are allowed over all visits, so a story told twice would fail
        // here. This also makes the indexes below valid.
        Assert.Equal([$"e_story_{name}_start", $"e_story_{name}_turn", $"e_story_{name}_end"], seen.Select(static one => one.Story));
        Assert.Equal((first, levels), (seen[0].Won, seen[2].Won));
        // Both bounds are included and the divisions round down: in a chapter of 20 levels the
        // middle story may come after 6 to 13 wins.
        Assert.InRange(seen[1].Won, levels / 3, levels * 2 / 3);
    }

    [Theory]
    [InlineData("tallowmere", 1, "start")]
    [InlineData("lagoon", 0, "start")]
    [InlineData("lagoon", 6, "start turn")]   // the later one waits for the earlier one
    [InlineData("lagoon", 99, "start turn end")]
    public void A_story_that_was_interrupted_is_told_when_the_map_opens_again(string name, int won, string stories)
    {
        var chapter = GameEventManager.GetEventByETID("e_event_" + name)!;
        // Math.Min turns 99 into the chapter's own number of levels, so the case means that all
        // are won.
        GameState.GetGameState().setCounter(chapter.GetEventLevelCounter(), Math.Min(won, chapter.levelList!.Count));
        // Interrupts the first story on two visits. Each time one completion is reported, and yet
        // the story must be told again from the start on the third visit.
        for (var i = 0; i < 2; i++)
        {
            App.StartGame(chapter, null);
            // Gives the story up to 200 frames, ten seconds, to open.
            for (var wait = 0; !UI.NarrativeController!.IsOpen && wait < 200; wait++) Frames(1, .05);
            App.ScriptableActionManager.InterruptAndCleanup();
            UI.NarrativeController.CloseImmediate();
            Frames(2);
            Assert.Single(completed);
            completed.Clear();
            UI.LevelMenuController!.CloseImmediate();
        }
        App.StartGame(chapter, null);
        ReadStories();
        Assert.Equal(stories.Split(' ').Select(one => $"e_story_{name}_{one}"), completed);
    }

    /// <summary>Runs frames and continues each story that opens, until none has been open for 100 frames.</summary>
    void ReadStories()
    {
        var story = UI.NarrativeController!;
        // The count starts again while a story is open, so the quiet time, about five seconds, has
        // to outlast the gap between one story and the next.
        for (var quiet = 0; quiet < 100; quiet++)
        {
            Frames(1, .05);
            if (!story.IsOpen) continue;
            quiet = 0;
            // While characters move, neither branch applies and the loop only lets time pass.
            if (story.ContinueButton.IsActive) story.ContinueButton.Get<UIButton>()!.Click();
            else if (story.FeedbackPanel.RatingActive && !story.IsAnimating()) Answer(story.FeedbackPanel);
        }
    }

    /// <summary>
    /// Calls the panel's handlers directly, with the highest star or a like, because only getting
    /// past the question matters here.
    /// </summary>
    static void Answer(NarrativeFeedbackPanel question)
    {
        if (question.StarRatingContainer.IsActive) question.OnStarClicked(question.Stars[^1]);
        else question.OnLikeClicked();
    }
}
