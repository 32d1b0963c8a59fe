using System.Numerics;
using Vessel.Drawing;
using Vessel.Input;

namespace Vessel.UI;

/// <summary>
/// Shows a part of something larger, which a finger drags, the wheel turns and a <see cref="ScrollBar"/> moves. Let go,
/// it glides on; beyond its ends it gives way and springs back. Whoever moves the content itself, as with a tween, scrolls
/// the view too.
/// </summary>
public sealed class ScrollView : LayoutPart, IDragBegin, IDragMove, IDragEnd, IPointerScroll, IGliding
{
    const float Friction = 2.4f, Spring = 11, WheelSpeed = 14, NotchLength = 170, SlowestGlide = 12, AlmostAtRest = 150;

    /// <summary>What moves. It is seen in the rectangle of its parent, on which a <see cref="Mask"/> usually lies.</summary>
    public Transform? Content;

    public bool Vertical = true, Horizontal;

    /// <summary>Tells the positions across and up whenever they change.</summary>
    public ChangeEvent<Vector2> Changed = new();

    // Where it was put by code, as shares; it stays there when the content grows, until the player moves it.
    [Cloned] Vector2 put = new(0, 1);
    [Cloned] bool isPut = true;

    Vector2 offset;                  // of the content's upper left corner from the viewport's
    (Transform? Item, Vector2 Place) left;   // the content where the view left it
    Vector2 velocity, wheel, dragged, grip;
    Vector2? told;
    ScrollView? instead;             // the view around this one, where a drag is along its way
    bool isDragged;

    /// <summary>The rectangle in which the content is seen.</summary>
    public Transform Viewport => Content?.Parent ?? Transform;

    /// <summary>From 0 at the bottom to 1 at the top.</summary>
    public float Position { get => Positions.Y; set => Put(new(Positions.X, value)); }

    /// <summary>From 0 at the left to 1 at the right.</summary>
    public float HorizontalPosition { get => Positions.X; set => Put(new(value, Positions.Y)); }

    /// <summary>Which part of the content is seen across and up; 1 for all of it.</summary>
    public Vector2 VisibleShare => Vector2.Min(Viewport.Size / Vector2.Max(ContentSize, new(1)), Vector2.One);

    /// <summary>Whether it moves so fast that a finger means to stop it, and not to press what is below.</summary>
    public bool IsGliding => velocity.Length() > AlmostAtRest;

    // ---- What the player does ----

    public void OnDragBegin(PointerEvent e)
    {
        var way = Vector2.Abs(e.Position - e.PressPosition);
        instead = (way.X > way.Y ? Horizontal : Vertical) ? null : Around;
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
        LetGo();   // the pointer does not reach what is off
    }

    public void OnScroll(PointerEvent e)
    {
        var turned = e.Scroll;
        if (!Vertical && turned.X == 0)
        {
            if (Around is { } around) { around.OnScroll(e); return; }
            turned = new(-turned.Y, 0);   // a plain wheel turns a row as well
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
            velocity = default;   // a finger stops it
        var beyond = offset - Inside(offset);
        if (velocity == default && wheel == default && beyond == default) return;

        var turn = wheel * (1 - MathF.Exp(-WheelSpeed * seconds));
        wheel = wheel.Length() < 1 ? default : wheel - turn;
        var back = beyond * (1 - MathF.Exp(-Spring * seconds));
        if (beyond.Length() < .5f) back = beyond;
        var turned = Inside(offset + turn) - Inside(offset);   // the wheel does not reach beyond the ends
        Move(velocity * seconds + turned - back);

        velocity *= new Vector2(Slowing(beyond.X), Slowing(beyond.Y));
        if (velocity.Length() < SlowestGlide) velocity = default;

        float Slowing(float outside) => MathF.Exp(-(outside == 0 ? Friction : 2 * Spring) * seconds);
    }

    /// <summary>Beyond its ends the content follows the finger less and less.</summary>
    Vector2 GiveWay(Vector2 by)
    {
        var (beyond, view) = (offset - Inside(offset), Viewport.Size);
        return new(Resist(by.X, beyond.X, view.X), Resist(by.Y, beyond.Y, view.Y));

        static float Resist(float by, float beyond, float view) =>
            by * beyond <= 0 ? by : by * .55f * Math.Max(0, 1 - Math.Abs(beyond) / (view * .4f));
    }

    void Move(Vector2 by)
    {
        isPut = false;
        offset += by * Ways;
        Arrange();
    }

    void Put(Vector2 positions)
    {
        (put, isPut) = (Vector2.Clamp(positions, Vector2.Zero, Vector2.One), true);
        (velocity, wheel, left) = (default, default, default);
        Arrange();
    }

    /// <summary>Takes over what others did to the content since the view left it.</summary>
    void Follow(Transform content)
    {
        if (left.Item != content) return;
        var by = (content.AnchoredPosition - left.Place) * Ways;
        if (by == default) return;
        (isPut, velocity, wheel) = (false, default, default);
        offset += by;
    }

    // ---- Places ----

    Vector2 Ways => new(Horizontal ? 1 : 0, Vertical ? 1 : 0);

    Vector2 ContentSize => Content is null ? default : Content.Size * new Vector2(Content.LocalScale.X, Content.LocalScale.Y);

    /// <summary>How much of the content is out of sight, across and up.</summary>
    Vector2 Hidden => Vector2.Max(ContentSize - Viewport.Size, Vector2.Zero);

    Vector2 Positions
    {
        get
        {
            if (isPut) return put;
            var (hidden, at) = (Hidden, Inside(offset));
            return new(hidden.X == 0 ? 0 : -at.X / hidden.X, hidden.Y == 0 ? 1 : 1 - at.Y / hidden.Y);
        }
    }

    Vector2 Inside(Vector2 place)
    {
        var hidden = Hidden;
        return new(Math.Clamp(place.X, -hidden.X, 0), Math.Clamp(place.Y, 0, hidden.Y));
    }

    ScrollView? Around => Object.Parent?.GetAbove<ScrollView>();

    internal override void Arrange()
    {
        if (Content is null) return;
        Follow(Content);
        if (isPut) offset = Hidden * new Vector2(-put.X, 1 - put.Y);
        var (view, size, pivot, before) = (Viewport.Rect, ContentSize, Content.Pivot, Content.LocalPosition);
        Content.LocalPosition = new(
            Horizontal ? view.X + offset.X + size.X * pivot.X : before.X,
            Vertical ? view.MaxY + offset.Y - size.Y * (1 - pivot.Y) : before.Y,
            before.Z);
        left = (Content, Content.AnchoredPosition);

        var positions = Positions;
        if (positions == told) return;
        var isNews = told is not null;
        told = positions;
        if (isNews) Changed.Raise(positions);
    }
}
