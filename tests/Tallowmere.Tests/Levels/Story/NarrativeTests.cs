/*
 * Drives the narrative dialogue through a game without a window and checks what a player would
 * see. Open adds a dialogue record and opens it, Seconds and Continue move time and lines on, and
 * Visible turns both sides of the screen into one string that the tests compare. Completions reach
 * the list named completed through an event that the constructor subscribes to. Questions are
 * answered by taps on the screen, and their results are read from the counts that the game sends.
 */
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Tutorial;
using Tallowmere.Levels.Story;
using Tallowmere.Progress;
using Tallowmere.Tests.App.Tutorial;
using Tallowmere.UI.Elements;
using Vessel.Input;
using static Tallowmere.Levels.Story.FeedbackType;
using static Tallowmere.Levels.Story.NarrativeCharacterPosition;

namespace Tallowmere.Tests.Levels.Story;

/// <summary>Tests dialogues (narratives) between characters at the left and at the right.</summary>
public class NarrativeTests : TutorialTest
{
    /// <summary>
    /// Filled by the event handler from the constructor, one id for each completion, so its length
    /// also shows whether a dialogue was completed twice.
    /// </summary>
    readonly List<string> completed = [];

    /// <summary>
    /// The sides given here decide what the tests expect: witch and fox replace each other at the
    /// left, ghost and owl at the right.
    /// </summary>
    public NarrativeTests()
    {
        StoryCast.Register();
        ModelDatabase.AddModel(new NarrativeCharacterData
        {
            ModelId = "e_narrative_characters",
            Characters = [Person("witch", LEFT), Person("fox", LEFT), Person("ghost", RIGHT), Person("owl", RIGHT)],
        });
        App.SystemEventManager.Subscribe(SystemEventType.OnNarrativeCompleted, e => completed.Add((string)e.Data!));
    }

    static Character Person(string who, NarrativeCharacterPosition side) =>
        new() { CharacterId = who, PrefabPath = $"Prefabs/Story/{who}", TextSpritePath = $"Speech/{who}", NarrativeCharacterPosition = side };

    /// <summary>
    /// Looked up at each use, so it must be read only while the UI manager has a controller.
    /// </summary>
    NarrativeController Dialogue => App.UIManager.NarrativeController!;

    bool CanContinue => Dialogue.ContinueButton.IsActive;

    /// <summary>The visible characters and their lines: left / right.</summary>
    string Visible => $"{Describe(Dialogue.LeftNarrativeElement)} / {Describe(Dialogue.RightNarrativeElement)}";

    /// <summary>
    /// A hidden side gives an empty string, so a witch alone reads "witch: 1 witch / " and an owl
    /// alone reads " / owl: 2 owl".
    /// </summary>
    static string Describe(NarrativeElement side) => side.Hidden ? "" : $"{side.Character?.Name}: {side.Text!.Content}";

    /// <summary>Opens a dialogue. Each line is the number of its frame and its character, for example "0 witch".</summary>
    void Open(string id, IEnumerable<string> lines, params Feedback[] questions)
    {
        // The first character is the frame and the text from the third on is the character, so "2
        // owl" gives frame 2 and "owl". Frames must therefore have one digit. The whole line also
        // serves as the key of its text, and the tests expect to see it unchanged on the screen.
        ModelDatabase.AddModel(new NarrativeConfigData
        {
            ModelId = id,
            Feedbacks = [.. questions],
            NarrativeElementParameters = [.. lines.Select(static line => new NarrativeElementParameters { Frame = line[0] - '0', CharacterId = line[2..], LocKey = line })],
        });
        // The second argument comes back at the end of each feedback count, as in
        // "narrative_feedback,0,lane".
        App.UIManager.OpenNarrativeDialog(id, "lane");
        Frames(2);
    }

    /// <summary>
    /// Time passes in steps of .05, 20 to a second, so Seconds(1.1) runs 22 frames. Rounding keeps
    /// a product just below a whole number from losing a frame.
    /// </summary>
    void Seconds(double seconds) => Frames((int)Math.Round(seconds * 20), .05);

    /// <summary>
    /// Waits up to 60 frames, three seconds, for the button to appear, because it is hidden while
    /// characters move. The two frames afterwards let the click take effect before a test looks.
    /// </summary>
    void Continue()
    {
        for (var i = 0; i < 60 && !CanContinue; i++) Frames(1, .05);
        Assert.True(CanContinue);
        Dialogue.ContinueButton.Get<UIButton>()!.Click();
        Frames(2);
    }

    // ---- Lines ----

    [Fact]
    public void A_dialogue_is_invisible_until_its_lines_are_set()
    {
        // The record is added directly and not by Open, because Open already runs the two frames
        // before which the dialogue has to be invisible.
        ModelDatabase.AddModel(new NarrativeConfigData { ModelId = "story", NarrativeElementParameters = [new() { CharacterId = "witch", LocKey = "0 witch" }] });
        App.UIManager.OpenNarrativeDialog("story", "lane");
        Assert.Equal(0, Dialogue.CanvasGroup!.Alpha);
        Frames(2);
        Assert.Equal(1, Dialogue.CanvasGroup.Alpha);
    }

    [Fact]
    public void Lines_with_the_same_frame_number_are_shown_together()
    {
        // "nobody" is not among the registered characters, so only the owl shows in frame 2. There
        // is no frame 3, so the dialogue ends there and the fox in frame 4 is not seen.
        Open("story", ["0 witch", "0 ghost", "1 witch", "2 nobody", "2 owl", "4 fox"]);
        var seen = new List<string>();
        // A dialogue stays open while its characters leave, so IsClosing has to end the loop too.
        // Otherwise Continue would wait for a button after the last line.
        while (Dialogue.IsOpen && !Dialogue.IsClosing)
        {
            Seconds(2);
            seen.Add(Visible);
            Continue();
        }
        Assert.Equal(["witch: 0 witch / ghost: 0 ghost", "witch: 1 witch / ", " / owl: 2 owl"], seen);
    }

    [Fact]
    public void A_character_who_also_has_the_next_line_stays_in_place()
    {
        Open("story", ["0 witch", "1 witch", "2 fox"]);
        // The witch must have arrived before her place is noted, or the comparison would catch her
        // on her way.
        Seconds(1.1);
        var place = Dialogue.LeftNarrativeElement.Transform.Position;
        Continue();
        Assert.Equal((place, "witch: 1 witch / ", true), (Dialogue.LeftNarrativeElement.Transform.Position, Visible, CanContinue));
    }

    /// <summary>A press while characters move would skip a line that the player has not seen.</summary>
    [Fact]
    public void The_continue_button_is_hidden_while_characters_move()
    {
        Open("story", ["0 witch", "1 fox", "1 owl", "2 fox"]);
        Assert.False(CanContinue);
        Seconds(1.1);
        Continue();
        // 28 frames are 1.4 seconds, just short of the 1.5 that leaving and appearing take
        // together. The .3 seconds after the loop carry the dialogue past that point.
        for (var i = 0; i < 28; i++)   // characters take half a second to leave and one to appear
        {
            Assert.False(CanContinue);
            Frames(1, .05);
        }
        Seconds(.3);
        Assert.Equal((true, "fox: 1 fox / owl: 1 owl"), (CanContinue, Visible));
    }

    [Fact]
    public void Enter_continues_a_dialogue_also_when_a_script_has_opened_it()
    {
        Open("story", ["0 witch", "1 witch"]);   // only to add its record
        Dialogue.CloseImmediate();
        Frames(2);
        // This time the script manager opens the dialogue, and the key press has to reach it all
        // the same.
        Scripts.TryStartScriptableAction(new() { ModelId = "script", Actions = [new() { Type = ScriptableActionType.Narrative, NarrativeId = "story" }] });
        Seconds(1.1);
        Assert.Equal("witch: 0 witch / ", Visible);
        Scene.Input.TapKey(Key.Enter);
        Frames(2);
        Assert.Equal("witch: 1 witch / ", Visible);
    }

    // ---- The end ----

    [Theory]
    [InlineData("0 witch")]
    [InlineData("0 ghost")]
    [InlineData("0 witch", "0 ghost")]
    public void A_dialogue_completes_once_and_the_next_one_can_start_at_once(params string[] lines)
    {
        ScriptableActionConfig Story(string id) => new() { Type = ScriptableActionType.Narrative, NarrativeId = id };
        var script = new ScriptableActionData { ModelId = "script", Actions = [Story("first"), Story("second")] };
        ModelDatabase.AddModel(new NarrativeConfigData { ModelId = "second", NarrativeElementParameters = [new() { CharacterId = "owl", LocKey = "next" }] });
        Open("first", lines);   // only to add its record
        Dialogue.CloseImmediate();
        Frames(2);
        // Drops what the preparation may have reported, so that only the run of the script is
        // counted.
        completed.Clear();

        Scripts.TryStartScriptableAction(script);
        Continue();
        // .4 seconds is less than the half second in which characters leave, so completion must
        // not have been reported yet.
        Seconds(.4);
        Assert.Empty(completed);   // the characters are still leaving
        // Long enough for the leaving to end and for the script's second dialogue to show its owl.
        Seconds(1.5);
        Assert.Equal(("first", true, " / owl: next"), (string.Join(' ', completed), Dialogue.IsOpen, Visible));
        Continue();
        Seconds(1);
        Assert.Equal(("first second", false, false), (string.Join(' ', completed), Dialogue.IsOpen, Scripts.IsScriptActive()));
    }

    [Fact]
    public void A_dialogue_without_a_record_can_be_closed()
    {
        // No record has this id. The button must still appear, and one completion must be
        // reported, as for any other dialogue.
        App.UIManager.OpenNarrativeDialog("missing", "");
        Frames(2);
        Continue();
        Seconds(1);
        Assert.Equal((false, 1), (Dialogue.IsOpen, completed.Count));
    }

    [Fact]
    public void A_dialogue_closes_when_an_error_popup_opens()
    {
        Open("story", ["0 witch"]);
        App.UIManager.ShowErrorPopup("Error", "The owl is lost.", "RESTART", null);
        Seconds(1);
        // The dialogue counts as completed although nobody has pressed continue.
        Assert.Equal((false, 1), (Dialogue.IsOpen, completed.Count));
    }

    // ---- Questions ----

    [Fact]
    public void Questions_can_follow_each_other_and_each_answer_is_counted()
    {
        var counts = new SentCounts();
        AppManager.data = counts.Data;
        // Frames 0 to 2 each carry a question and frame 3 has none, so the continue button returns
        // only there.
        Open("story", ["0 witch", "1 witch", "2 witch", "3 witch"], Ask(STAR_RATING, 0), Ask(STAR_RATING, 1), Ask(BINARY_RATING, 2));
        Answer(4);
        Assert.Equal([4], Lit.Select(static star => star.Rating).TakeLast(1));
        // An answered line stays for a while and then moves on by itself: it is still there after
        // 1.8 seconds and gone after 2.2.
        Seconds(1.8);
        Assert.Equal("witch: 0 witch / ", Visible);
        Seconds(.4);
        Assert.Equal("witch: 1 witch / ", Visible);   // without a press

        // The four stars of the first answer must not stay lit for the second question.
        Assert.Empty(Lit);
        Answer(2);
        Seconds(2.2);
        Press(Dialogue.FeedbackPanel.BinaryRatingContainer.Find("snowflake")!.Get<UIButton>()!);
        Seconds(2.2);
        Assert.Equal((true, "witch: 3 witch / "), (CanContinue, Visible));
        // Each entry holds the rating, the feedback key and the place. The snowflake button counts
        // as -1.
        Assert.Equal(["game 4 narrative_feedback,0,lane", "game 2 narrative_feedback,1,lane", "game -1 narrative_feedback,2,lane"],
            counts.Sent.Where(static sent => sent.Contains("feedback", StringComparison.Ordinal)));
    }

    static Feedback Ask(FeedbackType type, int frame) => new() { FeedbackType = type, FeedbackKey = $"{frame}", Frame = frame };

    IEnumerable<FeedbackStar> Lit => Dialogue.FeedbackPanel.Stars.Where(static star => star.Active!.IsActiveSelf);

    /// <summary>
    /// Ratings start at 1 and the list at 0, so Answer(4) presses Stars[3].
    /// </summary>
    void Answer(int stars) => Press(Dialogue.FeedbackPanel.Stars[stars - 1].Object.Get<UIButton>()!);

    /// <summary>
    /// Waits for the line to arrive and checks that a question hides the continue button. Tap
    /// measures from the middle of the canvas, so half its size is subtracted: a button in the very
    /// middle is tapped at 0, 0.
    /// </summary>
    void Press(UIButton button)
    {
        Seconds(1.1);
        Assert.False(CanContinue);
        var place = button.Object.PlaceOnScreen();
        Tap(place.X - Vessel.Drawing.Canvas.Size.X / 2, place.Y - Vessel.Drawing.Canvas.Size.Y / 2);
    }
}
