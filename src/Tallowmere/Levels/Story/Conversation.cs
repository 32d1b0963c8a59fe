using Tallowmere.UI.Motion;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Story;

/// <summary>
/// How a story looks while it is told. Words get the room that they need, the left ones above the right ones; and of two who have
/// a line, one listens while the other speaks.
/// </summary>
sealed class Conversation : Component
{
    const float Size = 50, SmallestSize = 30, Inside = 64, Margin = 115, Between = 70, MostHeight = 535;

    /// <summary>From the middle of the screen: the outer edge of the boxes, where they end below, and how far up they may reach.</summary>
    const float Side = 500, LeftFoot = 210, RightFoot = 45, Top = 885;

    [Cloned] internal NarrativeController _story = null!;

    (string? Left, string? Right, bool LeftHidden, bool RightHidden) seen;
    float since, leftSeconds, rightSeconds;

    NarrativeElement Left => _story.LeftNarrativeElement;
    NarrativeElement Right => _story.RightNarrativeElement;

    protected override void OnUpdate()
    {
        Appear(Left, _story.TopLeftAnchor, _story.BottomLeftAnchor);
        Appear(Right, _story.TopRightAnchor, _story.BottomRightAnchor);
        var now = (Left.Text!.Content, Right.Text!.Content, Left.Hidden, Right.Hidden);
        if (now != seen)
        {
            seen = now;
            Arrange();
        }
        if (!_story.IsAnimating()) since += Scene.Clock.UnscaledDelta;
        TakeTurns();
    }

    /// <summary>The words come when the speaker is nearly there.</summary>
    static void Appear(NarrativeElement element, Transform there, Transform away)
    {
        var way = (element.Transform.Position.Y - away.Position.Y) / (there.Position.Y - away.Position.Y);
        var share = Math.Clamp((way - .8f) / .2f, 0, 1);
        element.TextBoxSprite!.Object.Get<CanvasGroup>()!.Alpha = share;
        element.TextBoxSprite.Transform.LocalScale = new(.85f + .15f * share);
    }

    // ---- Room ----

    void Arrange()
    {
        var (size, left, right) = (Size, 0f, 0f);
        for (; ; size -= 2)
        {
            (left, right) = (Left.Hidden ? 0 : HeightOf(Left.Text!, size), Right.Hidden ? 0 : HeightOf(Right.Text!, size));
            if (left + right <= MostHeight || size <= SmallestSize) break;
        }
        if (!Right.Hidden) Place(Right, right, 1, RightFoot);
        if (!Left.Hidden) Place(Left, left, -1, Math.Min(Right.Hidden ? LeftFoot : Math.Max(LeftFoot, RightFoot + right + Margin + Between), Top - left - Margin));
        (since, leftSeconds, rightSeconds) = (0, SecondsOf(Left), SecondsOf(Right));
    }

    /// <summary>A box becomes wider before it becomes higher.</summary>
    static float HeightOf(Text words, float size)
    {
        words.Size = size;
        foreach (var width in (ReadOnlySpan<float>)[740, 880])
        {
            words.Transform.Size = new(width - 2 * Inside, 0);
            if (words.DrawnSize.Y < size * 3) break;
        }
        return words.DrawnSize.Y;
    }

    static void Place(NarrativeElement element, float height, int side, float foot)
    {
        var (words, box) = (element.Text!.Transform, element.TextBoxSprite!.Transform);
        (words.Size, words.AnchoredPosition) = (words.Size with { Y = height }, new(0, -7));
        box.Size = new(words.Size.X + 2 * Inside, height + Margin);
        box.AnchoredPosition = new(side * (Side - box.Size.X / 2), foot + box.Size.Y / 2);
    }

    // ---- Turns ----

    static float SecondsOf(NarrativeElement element) => element.Hidden ? 0 : Speaker.SecondsFor(element.Text!.Content);

    void TakeTurns()
    {
        var (leftSpeaks, rightSpeaks) = (since > 0 && since < leftSeconds, since > leftSeconds && since < leftSeconds + rightSeconds);
        Tell(Left, leftSpeaks, rightSpeaks);
        Tell(Right, rightSpeaks, leftSpeaks);
    }

    static void Tell(NarrativeElement element, bool speaks, bool otherSpeaks)
    {
        if (element.Character?.GetBelow<Speaker>() is not { } speaker) return;
        speaker.Listens = otherSpeaks;
        speaker.Speaks = speaks;
    }
}
