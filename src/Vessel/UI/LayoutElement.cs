using System.Numerics;

namespace Vessel.UI;

/// <summary>What an object asks of the layout that it stands in.</summary>
public sealed class LayoutElement : Component, IPreferredSize
{
    /// <summary>The layout leaves the object where it is, and leaves no room for it.</summary>
    public bool IgnoresLayout;

    /// <summary>Wished size; NaN where the object's content decides.</summary>
    public float Width = float.NaN, Height = float.NaN;

    /// <summary>Its share of the room that is left over, next to its siblings' shares.</summary>
    public float Stretch;

    public Vector2 PreferredSize => new(Width, Height);
}
