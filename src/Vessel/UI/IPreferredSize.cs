using System.Numerics;

namespace Vessel.UI;

/// <summary>A component that has a preferred size, such as a text or a row of buttons.</summary>
public interface IPreferredSize
{
    Vector2 PreferredSize { get; }
}
