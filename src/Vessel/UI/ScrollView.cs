using System.Numerics;
using Vessel.Drawing;
using Vessel.Input;

namespace Vessel.UI;

/// <summary>
/// Shows a part of larger content, which is scrolled by dragging it, by the wheel or by a <see cref="ScrollBar"/>. After a drag it glides on; when
/// dragged beyond its ends, it springs back. Code that moves the content itself, with a tween for example, scrolls the view, too.
/// </summary>
public sealed class ScrollView : LayoutPart, IDragBegin, IDragMove, IDragEnd, IPointerScroll, IGliding, IDragDirections
{
    const float Friction = 2.4f;      // how fast gliding slows down, per second
    const float Spring = 11;          // how fast content that was dragged too far returns, per second
    const float WheelSpeed = 14;      // how fast the content follows the wheel, per second
    const float NotchLength = 170;    // how far one notch of the wheel scrolls, in units
    const float SlowestGlide = 12;    // the speed below which gliding stops, in units per second
    const float AlmostAtRest = 150;   // the speed below which a press is meant for the content, in units per second

    /// <summary>The object that is scrolled. It is visible in the rectangle of its parent, which usually has a <see cref="Mask"/>.</summary>
    public Transform? Content;

    public bool Vertical = true;
    public bool Horizontal;

    /// <summary>Raised with the horizontal and the vertical position whenever one has changed.</summary>
    public ChangeEvent<Vector2> Changed = new();

    // The positions (0 to 1) that code has set. They are kept when the content grows, until the player scrolls.
    [Cloned] Vector2 fixedPositions = new(0, 1);
    [Cloned] bool isFixed = true;

    Vector2 offset;                  // the content's upper left corner, relative to that of the viewport
    (Transform? Item, Vector2 Place) placed;   // the content, and where the view has moved it last
    Vector2 velocity;                // in units per second
    Vector2 wheel;                   // the distance that the wheel still has to scroll
    Vector2 dragged;                 // the distance by which a drag has moved the content since the last frame
    Vector2 grip;                    // the pointer's last position during a drag
    Vector2? raised;                 // the positions with which Changed was raised last
    ScrollView? instead;             // the outer view, while a drag in its direction scrolls that one
    bool isDragged;

    /// <summary>The rectangle in which the content is visible.</summary>
    public Transform Viewport => Content?.Parent ?? Transform;

    /// <summary>The vertical position, from 0 at the bottom to 1 at the top.</summary>
    public float Position { get => Positions.Y; set => SetPositions(new(Positions.X, value)); }

    /// <summary>The horizontal position, from 0 at the left to 1 at the right.</summary>
    public float HorizontalPosition { get => Positions.X; set => SetPositions(new(value, Positions.Y)); }

    /// <summary>The visible share of the content's width and height; 1 for all of it.</summary>
    public Vector2 VisibleShare => Vector2.Min(Viewport.Size / Vector2.Max(ContentSize, new(1)), Vector2.One);

    /// <summary>Whether the view moves so fast that a press is meant to stop it, not to click what is under the pointer.</summary>
    public bool IsGliding => velocity.Length() > AlmostAtRest;

    /// <summary>The directions in which a drag scrolls this view or one that contains it.</summary>
    public Vector2 DragDirections => Vector2.Max(Scrollable, Around?.DragDirections ?? default);

    // ---- Input ----

    public void OnDragBegin(PointerEvent e)
    {
        var way = Vector2.Abs(e.Position - e.PressPosition) * DragDirections;
        instead = (way.X > way.Y ? Scrollable.X : Scrollable.Y) > 0 ? null : Around;
        if (instead is not null) { instead.OnDragBegin(e); return; }
        (isDragged, grip) = (true, e.PlaceIn(Viewport));
        (velocity, wheel, dragged) = (default, default, default);
    }

    public void OnDragMove(PointerEvent e)
    {
        if (instead.Exists()) { instead.OnDragMove(e); return; }
        if (!isDragged) return;
        var now = e.PlaceIn(Viewport);
        var before = offset;
        Move(GiveWay(now - grip));
        dragged += offset - before;
        grip = now;
    }

    public void OnDragEnd(PointerEvent e) => LetGo();

    void LetGo()
    {
        if (instead.Exists()) instead.LetGo();
        (instead, isDragged) = (null, false);
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        LetGo();   // a component that is off does not receive the end of the drag
    }

    public void OnScroll(PointerEvent e)
    {
        var turned = e.Scroll;
        if (!Vertical && turned.X == 0)
        {
            if (Around is { } around) { around.OnScroll(e); return; }
            turned = new(-turned.Y, 0);   // a vertical wheel also scrolls views that are only horizontal
        }
        velocity = default;
        wheel -= turned * NotchLength;
    }

    // ---- Motion ----

    protected override void OnUpdate()
    {
        var seconds = Scene.Clock.UnscaledDelta;
        if (seconds <= 0) return;
        if (isDragged)
        {
            velocity = Vector2.Lerp(velocity, dragged / seconds, 1 - MathF.Exp(-20 * seconds));
            dragged = default;
            return;
        }

        if (velocity != default && Scene.Input.IsPointerHeld && Camera.Showing(Object)?.IsOver(Scene.Input.PointerPosition, Viewport) == true)
            velocity = default;   // a press stops the view
        var beyond = offset - Inside(offset);
        if (velocity == default && wheel == default && beyond == default) return;

        var turn = wheel * (1 - MathF.Exp(-WheelSpeed * seconds));
        wheel = wheel.Length() < 1 ? default : wheel - turn;
        var back = beyond * (1 - MathF.Exp(-Spring * seconds));
        if (beyond.Length() < .5f) back = beyond;
        var turned = Inside(offset + turn) - Inside(offset);   // the wheel does not scroll beyond the ends
        Move(velocity * seconds + turned - back);

        velocity *= new Vector2(Slowing(beyond.X), Slowing(beyond.Y));
        if (velocity.Length() < SlowestGlide) velocity = default;

        float Slowing(float outside) => MathF.Exp(-(outside == 0 ? Friction : 2 * Spring) * seconds);
    }

    /// <summary>Returns how far a drag moves the content. Beyond the content's ends, that becomes less and less.</summary>
    Vector2 GiveWay(Vector2 by)
    {
        var (beyond, view) = (offset - Inside(offset), Viewport.Size);
        return new(Resist(by.X, beyond.X, view.X), Resist(by.Y, beyond.Y, view.Y));

        static float Resist(float by, float beyond, float view) =>
            by * beyond <= 0 ? by : by * .55f * Math.Max(0, 1 - Math.Abs(beyond) / (view * .4f));
    }

    void Move(Vector2 by)
    {
        isFixed = false;
        offset += by * Directions;
        Arrange();
    }

    void SetPositions(Vector2 positions)
    {
        (fixedPositions, isFixed) = (Vector2.Clamp(positions, Vector2.Zero, Vector2.One), true);
        (velocity, wheel, placed) = (default, default, default);
        Arrange();
    }

    /// <summary>Scrolls the view by the distance that other code has moved the content since the view has placed it.</summary>
    void Follow(Transform content)
    {
        if (placed.Item != content) return;
        var by = (content.AnchoredPosition - placed.Place) * Directions;
        if (by == default) return;
        (isFixed, velocity, wheel) = (false, default, default);
        offset += by;
    }

    // ---- Positions ----

    /// <summary>1 for each direction in which the view scrolls, 0 for the other.</summary>
    Vector2 Directions => new(Horizontal ? 1 : 0, Vertical ? 1 : 0);

    /// <summary>The same, but 0 also for a direction in which the whole content is visible.</summary>
    Vector2 Scrollable => Directions * new Vector2(Hidden.X > 0 ? 1 : 0, Hidden.Y > 0 ? 1 : 0);

    Vector2 ContentSize => Content is null ? default : Content.Size * new Vector2(Content.LocalScale.X, Content.LocalScale.Y);

    /// <summary>By how much the content is wider and higher than the viewport.</summary>
    Vector2 Hidden => Vector2.Max(ContentSize - Viewport.Size, Vector2.Zero);

    Vector2 Positions
    {
        get
        {
            if (isFixed) return fixedPositions;
            var (hidden, at) = (Hidden, Inside(offset));
            return new(hidden.X == 0 ? 0 : -at.X / hidden.X, hidden.Y == 0 ? 1 : 1 - at.Y / hidden.Y);
        }
    }

    /// <summary>Limits an offset to the ends of the content.</summary>
    Vector2 Inside(Vector2 place)
    {
        var hidden = Hidden;
        return new(Math.Clamp(place.X, -hidden.X, 0), Math.Clamp(place.Y, 0, hidden.Y));
    }

    /// <summary>The view that contains this one; null for none.</summary>
    ScrollView? Around => Object.Parent?.GetAbove<ScrollView>();

    internal override void Arrange()
    {
        if (Content is null) return;
        Follow(Content);
        if (isFixed) offset = Hidden * new Vector2(-fixedPositions.X, 1 - fixedPositions.Y);
        var (view, size, pivot, before) = (Viewport.Rect, ContentSize, Content.Pivot, Content.LocalPosition);
        Content.LocalPosition = new(
            Horizontal ? view.X + offset.X + size.X * pivot.X : before.X,
            Vertical ? view.MaxY + offset.Y - size.Y * (1 - pivot.Y) : before.Y,
            before.Z);
        placed = (Content, Content.AnchoredPosition);

        var positions = Positions;
        if (positions == raised) return;
        var isChange = raised is not null;
        raised = positions;
        if (isChange) Changed.Raise(positions);
    }
}
