using Tallowmere.Levels.Story;
using VisualTests.Shell;

namespace VisualTests.Levels;

/// <summary>People who talk to one another: how they come, take turns, make room and leave, and what they ask.</summary>
public class Dialogues : ShellScene
{
    protected NarrativeController Story => UI.NarrativeController!;

    protected override void Build()
    {
        Tell("e_story_tallowmere_start", "on their way", .62);
        Step("he answers", () => { }, 4.5);
        Step("one alone", () => { Story.AdvanceFrame(); Story.AdvanceFrame(); }, 2.2);
        Step("both leave", () => Story.Close(), .28);

        Tell("e_story_lagoon_end", "long lines", 7.5);
        Step("a question", () => { Story.AdvanceFrame(); Story.AdvanceFrame(); }, 2);
        Step("its answer", () => Story.FeedbackPanel.OnStarClicked(Story.FeedbackPanel.Stars[3]), .3);
        Step("it slides away", () => { }, .9);
        Step("and they with it", () => { }, 2);

        Tell("e_story_tallowmere_end", "others", 2.5);
        Step("one makes room", () => Story.AdvanceFrame(), .3);
        Step("for another", () => { }, 1.5);
        Step("the other question", () => Story.AdvanceFrame(), 2);
        Step("in a wide window", () => Scene.ScreenSize = new(1920, 1080), .2);
    }

    protected void Tell(string id, string step, double seconds) => Step(step, () => UI.OpenNarrativeDialog(id, ""), seconds);
}

/// <summary>The place of each story.</summary>
public sealed class StoryRooms() : Dialogues
{
    protected override void Build()
    {
        foreach (var chapter in new[] { "tallowmere", "lagoon", "observatory" })
            foreach (var part in new[] { "start", "turn", "end" }) Tell($"e_story_{chapter}_{part}", $"{chapter} {part}", 2.6);
        Step("in a wide window", () => Scene.ScreenSize = new(1920, 1080), .2);
        Tell("e_story_tallowmere_start", "the lane in a wide window", 2.6);
    }
}
