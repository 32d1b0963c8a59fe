using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Story;

/// <summary>Builds the screen of the stories: a place in the town, with a counter or a wall from behind which the characters rise.</summary>
static class StoryTemplate
{
    /// <summary>Creates the screen. The game has a single instance, not clones of a template.</summary>
    public static NarrativeController Make()
    {
        var screen = new SceneObject("Story");
        screen.Transform.Stretch();
        screen.Add<CanvasGroup>();
        var cover = screen.Fill("Cover");
        cover.Add<FillsView>();
        cover.Add<Picture>(static p => p.Tint = Color.Clear);   // blocks presses on the screen behind, even while the room is hidden
        var room = Room(screen);
        var story = screen.Add<NarrativeController>(s => (s.CloseType, s.Scrim) = (CloseTransition.FADE_OUT, room));

        var people = screen.Lower("People");
        (story.TopLeftAnchor, story.TopRightAnchor) = (people.Box("Left", 0, 0, 0, 0).Transform, people.Box("Right", 0, 0, 0, 0).Transform);
        (story.BottomLeftAnchor, story.BottomRightAnchor) = (people.Box("Below left", 0, -1250, 0, 0).Transform, people.Box("Below right", 0, -1250, 0, 0).Transform);
        story.LeftNarrativeElement = Side(people, "Left side", -270, -332, 150);
        story.RightNarrativeElement = Side(people, "Right side", 282, -370, -240);
        var counter = Counter(screen, room);
        story._place = StoryPlaces.AddTo(room.Object.Find("Places")!, counter);
        var before = screen.Lower("Before the counter");
        AddCandle(before, room);
        story.FeedbackPanel = Questions(before);

        story.ContinueButton = before.Box("Continue", 0, -800, 168, 176).Show(Art.Round(Theme.GoldTop, Theme.GoldLow), catches: true);
        story.ContinueButton.Add<CanvasGroup>();
        story.ContinueButton.Add<PopIn>();
        story.ContinueButton.Box("Arrow", 4, 5, 76, 76).Show(Art.Back, Theme.LitBrown).Transform.LocalScale = new(-1, 1, 1);
        story.ContinueButton.Press(story, nameof(story.AdvanceFrame)).Object.Add<EnterButton>(static b => b._worksInScripts = true);
        story.DebugSkipNarrativeButton = screen.BigButton("Skip", "Skip", 430, -880, 170, 90, Art.DimButton);
        story.DebugSkipNarrativeButton.Press(story, nameof(story.OnCloseClicked));
        screen.Add<Conversation>(c => c._story = story);
        screen.SetActive(false);   // else the first frame would show it before it has been set up
        return story;
    }

    // ---- The room ----

    /// <summary>Adds the background. It is the scrim of the story, so a line with <see cref="NarrativeElementParameters.DisableScrim"/> hides it.</summary>
    static UIScrim Room(SceneObject screen)
    {
        var room = screen.Fill("Room");
        room.Fill("Places");
        room.Lower("Candlelight").Box("Light", -210, -280, 1800, 1800).Show(Art.Glow, Color.Hex("#ffa04a").WithAlpha(.3f));
        return room.Add<UIScrim>(s => (s.CanvasGroup, s.ClosesOnClick, s.Darkness) = (room.Add<CanvasGroup>(), false, 1));
    }

    static SceneObject Counter(SceneObject screen, UIScrim room)
    {
        var view = screen.Fill("Counter");
        view.Add<FillsView>();
        return view.Fill("Standing").RiseWith(room);
    }

    static void AddCandle(SceneObject before, UIScrim room)
    {
        var counter = before.Fill("On the counter").RiseWith(room);
        counter.Box("Plate", -20, Rooms.CounterTop - 8, 140, 34).Show(Rooms.Plate);
        counter.Candle(-20, Rooms.CounterTop - 6, 70, 120, isLit: true);
    }

    static SceneObject RiseWith(this SceneObject item, UIScrim room)
    {
        item.Add<RisesWithRoom>(s => s._room = room.CanvasGroup!);
        return item;
    }

    /// <summary>Raises its object while the room fades in, before the characters come, and lowers it while the room fades out.</summary>
    sealed class RisesWithRoom : Component
    {
        [Cloned] internal CanvasGroup _room = null!;

        protected override void OnUpdate() => Transform.AnchoredPosition = new(0, -500 * (1 - MathF.Sqrt(Math.Min(1, _room.Alpha * 3))));
    }

    // ---- People and words ----

    /// <summary>Adds one side of the story, a character's place and a speech box, below the screen.</summary>
    /// <param name="parent">The object to which the side is added.</param>
    /// <param name="name">The name of the object.</param>
    /// <param name="faceX">The horizontal position of the character's face.</param>
    /// <param name="faceY">The vertical position of the character's face.</param>
    /// <param name="tail">The distance of the speech box's tail from its left edge, or, if negative, from its right edge.</param>
    static NarrativeElement Side(SceneObject parent, string name, float faceX, float faceY, float tail)
    {
        var side = parent.Box(name, 0, -1250, 0, 0);
        var place = side.Box("Place", faceX, faceY, 0, 0);
        var box = side.Box("Words", 0, 300, 740, 250);
        box.Add<CanvasGroup>();
        var paper = box.Add<Picture>(static p => p.CatchesPointer = false);
        box.Box("Tail", tail, -17, 68, 52).At(tail > 0 ? 0 : 1, 0).Show(Art.NoteTip);
        var words = box.Box("Line", 0, 0, 612, 135).ShowText("", 50, Theme.InkBrown, weight: 700);
        (words.SmallestSize, words.Alignment) = (0, Vessel.UI.Alignment.Left);
        return side.Add<NarrativeElement>(e => (e.CharacterAnchor, e.TextBoxSprite, e.Text, e.ChildAutoOpen) = (place.Transform, paper, words, false));
    }

    // ---- Questions ----

    static NarrativeFeedbackPanel Questions(SceneObject screen)
    {
        var place = screen.Box("Questions", 0, 754, 0, 0);   // far from the Continue button, so that nobody who taps through a story answers by accident
        return place.Add<NarrativeFeedbackPanel>(panel =>
        {
            panel.StarRatingContainer = Question(place, "Stars", 700, out panel._starQuestion);
            panel.Stars = [.. Enumerable.Range(0, 5).Select(i => Star(panel, (i - 2) * 128))];
            panel.BinaryRatingContainer = Question(place, "Like", 420, out panel._binaryQuestion);
            Answer(panel, nameof(panel.OnLikeClicked), -90, "heart", Color.Hex("#ff9a9a"), Color.Hex("#c0405a"));
            Answer(panel, nameof(panel.OnDisikeClicked), 90, "snowflake", Color.Hex("#8fb8f0"), Color.Hex("#4560b3"));
        });
    }

    static SceneObject Question(SceneObject place, string name, float width, out Text words)
    {
        var sheet = place.Box(name, 0, 0, width, 300).Show(Art.Sheet, catches: true);
        sheet.Add<CanvasGroup>();
        sheet.Add<PopIn>();
        words = sheet.Box("Question", 0, 78, width - 80, 70).ShowText("", Theme.Body, Theme.InkBrown, Theme.Serif);
        sheet.SetActive(false);
        return sheet;
    }

    static FeedbackStar Star(NarrativeFeedbackPanel panel, float x)
    {
        var star = panel.StarRatingContainer.Box("Star", x, -42, 126, 140);
        star.Add<Picture>(static p => p.Tint = Color.Clear);
        var rating = star.Add<FeedbackStar>(s => (s.Active, s.Inactive) = (star.Box("Lit", 0, 0, 115, 115).Show(Things.Star), star.Box("Stone", 0, 0, 115, 115).Show(Things.StoneStar)));
        rating.ToggleActive(false);
        star.Add<UIButton>(b => b.Clicked.Bind(panel, nameof(panel.OnStarClicked), rating));
        return rating;
    }

    static void Answer(NarrativeFeedbackPanel panel, string operation, float x, string icon, Color top, Color low)
    {
        var answer = panel.BinaryRatingContainer.Box(icon, x, -42, 132, 138).Show(Art.Round(top, low), catches: true);
        answer.Icon(icon, 0, 4, 78, Theme.Cream);
        answer.Press(panel, operation);
    }
}
