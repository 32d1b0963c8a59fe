using System.Numerics;

namespace Vessel.UI;

/// <summary>Settings for the layout group that contains the object.</summary>
public sealed class LayoutElement : Component, IPreferredSize
{
    /// <summary>Whether the layout group neither moves the object nor reserves space for it.</summary>
    public bool IgnoresLayout;

    /// <summary>The preferred width; NaN if it depends on the object's content.</summary>
    public float Width = float.NaN;

    /// <summary>The preferred height; NaN if it depends on the object's content.</summary>
    public float Height = float.NaN;

    /// <summary>The object's share of the spare space, relative to the shares of its siblings. 0 if it does not grow.</summary>
    public float Stretch;

    public Vector2 PreferredSize => new(Width, Height);
}
