/*
 * Plays story dialogues by opening them by id and advancing them from code, with waits chosen to
 * stop in the middle of a movement or after it. Dialogues goes through the moves of the characters
 * and the question for a rating in three stories, while StoryBackgrounds reuses its OpenStory to
 * show nine stories one after the other.
 */
using Tallowmere.Levels.Story;
using VisualTests.Shell;

namespace VisualTests.Levels;

/// <summary>Story dialogues: the characters enter, speak in turn, make room for others and leave, and ask the player for a rating.</summary>
public class Dialogues : ShellScene
{
    protected NarrativeController Story => UI.NarrativeController!;

    protected override void Build()
    {
        OpenStory("e_story_tallowmere_start", "characters enter", .62);
        Step("an answer", () => { }, 4.5);
        Step("one character alone", () => { Story.AdvanceFrame(); Story.AdvanceFrame(); }, 2.2);
        Step("both characters leave", () => Story.Close(), .28);

        OpenStory("e_story_lagoon_end", "long lines", 7.5);
        Step("a question", () => { Story.AdvanceFrame(); Story.AdvanceFrame(); }, 2);
        // Stars are counted from 0, so this clicks the fourth.
        Step("rating given", () => Story.FeedbackPanel.OnStarClicked(Story.FeedbackPanel.Stars[3]), .3);
        Step("the question slides out", () => { }, .9);
        Step("the characters have left", () => { }, 2);

        OpenStory("e_story_tallowmere_end", "other characters", 2.5);
        Step("one character makes room", () => Story.AdvanceFrame(), .3);
        Step("another character enters", () => { }, 1.5);
        Step("another question", () => Story.AdvanceFrame(), 2);
        Step("in a wide window", () => Scene.ScreenSize = new(1920, 1080), .2);
    }

    /// <summary>
    /// Only adds a step: the story opens when that step runs, and the seconds pass after that.
    /// </summary>
    protected void OpenStory(string id, string step, double seconds) => Step(step, () => UI.OpenNarrativeDialog(id, ""), seconds);
}

/// <summary>The background of each story.</summary>
public sealed class StoryBackgrounds() : Dialogues
{
    /// <summary>
    /// Does not call the base method, so the steps of Dialogues are left out here.
    /// </summary>
    protected override void Build()
    {
        foreach (var chapter in new[] { "tallowmere", "lagoon", "observatory" })
            foreach (var part in new[] { "start", "turn", "end" }) OpenStory($"e_story_{chapter}_{part}", $"{chapter} {part}", 2.6);
        // The new size stays in force, so the story opened next starts in the wide window.
        Step("in a wide window", () => Scene.ScreenSize = new(1920, 1080), .2);
        OpenStory("e_story_tallowmere_start", "the lane in a wide window", 2.6);
    }
}
