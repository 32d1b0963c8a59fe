using Tallowmere.UI.Motion;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Story;

/// <summary>
/// Lays out the speech boxes of a story: they fit their texts, and the left one is above the right one. If both characters have a line, they speak in
/// turn, and one listens to the other.
/// </summary>
sealed class Conversation : Component
{
    /// <summary>The usual font size.</summary>
    const float Size = 50;
    const float SmallestSize = 30;
    /// <summary>The greatest height of both texts together, in units. If they are higher, their font is smaller.</summary>
    const float MostHeight = 535;

    /// <summary>The horizontal padding of a box on each side, in units.</summary>
    const float Inside = 64;
    /// <summary>The vertical padding of a box, above and below the text together, in units.</summary>
    const float Margin = 115;
    /// <summary>The gap between the two boxes, in units.</summary>
    const float Between = 70;

    /// <summary>The distance of a box's outer edge from the centre of the screen, in units.</summary>
    const float Side = 500;
    /// <summary>The lowest position of the left box's lower edge, in units above the centre of the screen.</summary>
    const float LeftFoot = 210;
    /// <summary>The position of the right box's lower edge, in units above the centre of the screen.</summary>
    const float RightFoot = 45;
    /// <summary>The highest position of the left box's upper edge, in units above the centre of the screen.</summary>
    const float Top = 885;

    [Cloned] internal NarrativeController _story = null!;

    /// <summary>The contents for which the boxes were last arranged.</summary>
    (string? Left, string? Right, bool LeftHidden, bool RightHidden) arranged;
    /// <summary>The seconds since both lines are shown and nobody moves.</summary>
    float since;
    /// <summary>How long the left character speaks, in seconds.</summary>
    float leftSeconds;
    /// <summary>How long the right character speaks, in seconds. It begins after the left one.</summary>
    float rightSeconds;

    NarrativeElement Left => _story.LeftNarrativeElement;
    NarrativeElement Right => _story.RightNarrativeElement;

    protected override void OnUpdate()
    {
        Appear(Left, _story.TopLeftAnchor, _story.BottomLeftAnchor);
        Appear(Right, _story.TopRightAnchor, _story.BottomRightAnchor);
        var now = (Left.Text!.Content, Right.Text!.Content, Left.Hidden, Right.Hidden);
        if (now != arranged)
        {
            arranged = now;
            Arrange();
        }
        if (!_story.IsAnimating()) since += Scene.Clock.UnscaledDelta;
        TakeTurns();
    }

    /// <summary>Fades in the speech box during the last fifth of its character's way onto the screen.</summary>
    static void Appear(NarrativeElement element, Transform there, Transform away)
    {
        var way = (element.Transform.Position.Y - away.Position.Y) / (there.Position.Y - away.Position.Y);
        var share = Math.Clamp((way - .8f) / .2f, 0, 1);
        element.TextBoxSprite!.Object.Get<CanvasGroup>()!.Alpha = share;
        element.TextBoxSprite.Transform.LocalScale = new(.85f + .15f * share);
    }

    // ---- Layout ----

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

    /// <summary>Fits a text into a box and returns its height. The box becomes wider before it becomes higher than about two lines.</summary>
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
        SetSpeaking(Left, leftSpeaks, rightSpeaks);
        SetSpeaking(Right, rightSpeaks, leftSpeaks);
    }

    static void SetSpeaking(NarrativeElement element, bool speaks, bool otherSpeaks)
    {
        if (element.Character?.GetBelow<Speaker>() is not { } speaker) return;
        speaker.Listens = otherSpeaks;
        speaker.Speaks = speaks;
    }
}
