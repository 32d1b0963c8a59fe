using System.Numerics;

namespace Vessel.Immediate;

/// <summary>What the pointer has done since the last frame, and what it holds. Places are in pixels, y downwards.</summary>
sealed class GuiHand
{
    (GuiKind Kind, int Number)? held;

    public Vector2 Place;

    /// <summary>Where it went down, and up, if it did since the last frame.</summary>
    public Vector2? Pressed, Released;

    /// <summary>Where it went down last.</summary>
    public Vector2 From;

    /// <summary>Notches, upwards.</summary>
    public float Wheel;

    public bool IsDown;

    /// <summary>Where in a thing it has taken hold of it.</summary>
    public float Grip;

    /// <summary>Of a view that scrolls: whether it holds the bar, and not the content.</summary>
    public bool OnBar;

    public void Press(Vector2 at)
    {
        (Pressed, From, Place, IsDown) = (at, at, at, true);
        Released = null;
        held = null;
    }

    public void Release(Vector2 at) => (Released, Place, IsDown) = (at, at, false);

    public void Take(GuiItem item) => held = (item.Kind, item.Number);

    public bool Holds(GuiItem item) => held == (item.Kind, item.Number);

    /// <summary>Whether it holds nothing that would mind being scrolled away.</summary>
    public bool IsFree => held is null or { Kind: GuiKind.Button or GuiKind.Toggle };

    /// <summary>All that has happened was seen.</summary>
    public void Settle()
    {
        if (!IsDown) held = null;
        (Pressed, Released, Wheel) = (null, null, 0);
    }

    public void Drop()
    {
        IsDown = false;
        Settle();
    }
}
