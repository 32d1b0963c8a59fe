using System.Numerics;

namespace Vessel.Immediate;

/// <summary>The pointer's input since the last frame, and the control that it has pressed. Positions are in pixels, with y downwards.</summary>
sealed class GuiPointer
{
    (GuiKind Kind, int Number)? held;

    public Vector2 Place;

    /// <summary>Where the pointer was pressed since the last frame; null if it was not.</summary>
    public Vector2? Pressed;

    /// <summary>Where the pointer was released since the last frame; null if it was not.</summary>
    public Vector2? Released;

    /// <summary>Where the last press began.</summary>
    public Vector2 PressPlace;

    /// <summary>How many notches the wheel was turned since the last frame; positive is up.</summary>
    public float Wheel;

    public bool IsDown;

    /// <summary>During a drag of a view's content: the scroll position plus the pointer's y, in the menu's units. The drag does not change this sum.</summary>
    public float Grip;

    /// <summary>During a drag in a scroll view: whether the scroll bar is dragged, not the content.</summary>
    public bool OnBar;

    public void Press(Vector2 at)
    {
        (Pressed, PressPlace, Place, IsDown) = (at, at, at, true);
        Released = null;
        held = null;
    }

    public void Release(Vector2 at) => (Released, Place, IsDown) = (at, at, false);

    /// <summary>Marks a control as the one that is pressed.</summary>
    public void Take(GuiItem item) => held = (item.Kind, item.Number);

    public bool Holds(GuiItem item) => held == (item.Kind, item.Number);

    /// <summary>Whether a drag may scroll: no control is pressed, or only one that a scrolling drag may cancel.</summary>
    public bool IsFree => held is null or { Kind: GuiKind.Button or GuiKind.Toggle };

    /// <summary>Resets the input at the end of a frame, after all controls have handled it.</summary>
    public void Settle()
    {
        if (!IsDown) held = null;
        (Pressed, Released, Wheel) = (null, null, 0);
    }

    /// <summary>Cancels a press without a click.</summary>
    public void Drop()
    {
        IsDown = false;
        Settle();
    }
}
