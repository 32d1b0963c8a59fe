using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Tutorial;
using Tallowmere.Levels.Story;
using Tallowmere.Progress;
using Tallowmere.Tests.App.Tutorial;
using Tallowmere.Tests.Util;
using Tallowmere.UI.Elements;
using static Tallowmere.Levels.Story.FeedbackType;
using static Tallowmere.Levels.Story.NarrativeCharacterPosition;

namespace Tallowmere.Tests.Levels.Story;

/// <summary>Short dialogues between two people at the left and two at the right.</summary>
public class NarrativeTests : TutorialTest
{
    readonly List<string> completed = [];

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

    NarrativeController Teller => App.UIManager.NarrativeController!;

    bool CanGoOn => Teller.ContinueButton.IsActive;

    /// <summary>Who is seen, and what they say.</summary>
    string Scenery => $"{Said(Teller.LeftNarrativeElement)} / {Said(Teller.RightNarrativeElement)}";

    static string Said(NarrativeElement side) => side.Hidden ? "" : $"{side.Character?.Name}: {side.Text!.Content}";

    /// <summary>Tells a story whose lines are written as "0 witch".</summary>
    void Tell(string id, IEnumerable<string> lines, params Feedback[] questions)
    {
        ModelDatabase.AddModel(new NarrativeConfigData
        {
            ModelId = id,
            Feedbacks = [.. questions],
            NarrativeElementParameters = [.. lines.Select(static line => new NarrativeElementParameters { Frame = line[0] - '0', CharacterId = line[2..], LocKey = line })],
        });
        App.UIManager.OpenNarrativeDialog(id, "lane");
        Frames(2);
    }

    void Seconds(double seconds) => Frames((int)Math.Round(seconds * 20), .05);

    void GoOn()
    {
        for (var i = 0; i < 60 && !CanGoOn; i++) Frames(1, .05);
        Assert.True(CanGoOn);
        Teller.ContinueButton.Get<UIButton>()!.Click();
        Frames(2);
    }

    // ---- Lines ----

    [Fact]
    public void Nothing_is_seen_before_it_is_known_which_story_is_told()
    {
        ModelDatabase.AddModel(new NarrativeConfigData { ModelId = "story", NarrativeElementParameters = [new() { CharacterId = "witch", LocKey = "0 witch" }] });
        App.UIManager.OpenNarrativeDialog("story", "lane");
        Assert.Equal(0, Teller.CanvasGroup!.Alpha);
        Frames(2);
        Assert.Equal(1, Teller.CanvasGroup.Alpha);
    }

    [Fact]
    public void Lines_of_one_number_are_seen_together()
    {
        Tell("story", ["0 witch", "0 ghost", "1 witch", "2 nobody", "2 owl", "4 fox"]);
        var seen = new List<string>();
        while (Teller.IsOpen && !Teller.IsLeaving)
        {
            Seconds(2);
            seen.Add(Scenery);
            GoOn();
        }
        Assert.Equal(["witch: 0 witch / ghost: 0 ghost", "witch: 1 witch / ", " / owl: 2 owl"], seen);
    }

    [Fact]
    public void Who_goes_on_speaking_stays_where_they_are()
    {
        Tell("story", ["0 witch", "1 witch", "2 fox"]);
        Seconds(1.1);
        var place = Teller.LeftNarrativeElement.Transform.Position;
        GoOn();
        Assert.Equal((place, "witch: 1 witch / ", true), (Teller.LeftNarrativeElement.Transform.Position, Scenery, CanGoOn));
    }

    /// <summary>A press in the meantime would skip a line that nobody has seen.</summary>
    [Fact]
    public void One_can_only_go_on_when_nobody_moves()
    {
        Tell("story", ["0 witch", "1 fox", "1 owl", "2 fox"]);
        Assert.False(CanGoOn);
        Seconds(1.1);
        GoOn();
        for (var i = 0; i < 28; i++)   // half a second to leave, one to come
        {
            Assert.False(CanGoOn);
            Frames(1, .05);
        }
        Seconds(.3);
        Assert.Equal((true, "fox: 1 fox / owl: 1 owl"), (CanGoOn, Scenery));
    }

    // ---- The end ----

    [Theory]
    [InlineData("0 witch")]
    [InlineData("0 ghost")]
    [InlineData("0 witch", "0 ghost")]
    public void It_ends_once_and_the_next_story_can_follow_at_once(params string[] lines)
    {
        ScriptableActionConfig Story(string id) => new() { Type = ScriptableActionType.Narrative, NarrativeId = id };
        var script = new ScriptableActionData { ModelId = "script", Actions = [Story("first"), Story("second")] };
        ModelDatabase.AddModel(new NarrativeConfigData { ModelId = "second", NarrativeElementParameters = [new() { CharacterId = "owl", LocKey = "next" }] });
        Tell("first", lines);   // only to write it down
        Teller.CloseImmediate();
        Frames(2);
        completed.Clear();

        Scripts.TryStartScriptableAction(script);
        GoOn();
        Seconds(.4);
        Assert.Empty(completed);   // they are still leaving
        Seconds(1.5);
        Assert.Equal(("first", true, " / owl: next"), (string.Join(' ', completed), Teller.IsOpen, Scenery));
        GoOn();
        Seconds(1);
        Assert.Equal(("first second", false, false), (string.Join(' ', completed), Teller.IsOpen, Scripts.IsScriptActive()));
    }

    [Fact]
    public void A_story_that_nobody_knows_can_be_left()
    {
        App.UIManager.OpenNarrativeDialog("missing", "");
        Frames(2);
        GoOn();
        Seconds(1);
        Assert.Equal((false, 1), (Teller.IsOpen, completed.Count));
    }

    [Fact]
    public void A_story_makes_way_for_what_the_player_has_to_answer()
    {
        Tell("story", ["0 witch"]);
        App.UIManager.ShowErrorPopup("Error", "The owl is lost.", "RESTART", null);
        Seconds(1);
        Assert.Equal((false, 1), (Teller.IsOpen, completed.Count));
    }

    // ---- Questions ----

    [Fact]
    public void Questions_are_asked_again_and_again()
    {
        var counts = new SentCounts();
        AppManager.data = counts.Data;
        Tell("story", ["0 witch", "1 witch", "2 witch", "3 witch"], Ask(STAR_RATING, 0), Ask(STAR_RATING, 1), Ask(BINARY_RATING, 2));
        Answer(4);
        Assert.Equal([4], Lit.Select(static star => star.Rating).TakeLast(1));
        Seconds(1.8);
        Assert.Equal("witch: 0 witch / ", Scenery);
        Seconds(.4);
        Assert.Equal("witch: 1 witch / ", Scenery);   // without a press

        Assert.Empty(Lit);
        Answer(2);
        Seconds(2.2);
        Press(Teller.FeedbackPanel.BinaryRatingContainer.Find("snowflake")!.Get<UIButton>()!);
        Seconds(2.2);
        Assert.Equal((true, "witch: 3 witch / "), (CanGoOn, Scenery));
        Assert.Equal(["game 4 narrative_feedback,0,lane", "game 2 narrative_feedback,1,lane", "game -1 narrative_feedback,2,lane"],
            counts.Sent.Where(static sent => sent.Contains("feedback", StringComparison.Ordinal)));
    }

    static Feedback Ask(FeedbackType type, int frame) => new() { FeedbackType = type, FeedbackKey = $"{frame}", Frame = frame };

    IEnumerable<FeedbackStar> Lit => Teller.FeedbackPanel.Stars.Where(static star => star.Active!.IsActiveSelf);

    void Answer(int stars) => Press(Teller.FeedbackPanel.Stars[stars - 1].Object.Get<UIButton>()!);

    void Press(UIButton button)
    {
        Seconds(1.1);
        Assert.False(CanGoOn);
        var place = button.Object.PlaceOnScreen();
        Tap(place.X - Vessel.Drawing.Canvas.Size.X / 2, place.Y - Vessel.Drawing.Canvas.Size.Y / 2);
    }
}
