using System.Numerics;

namespace Vessel.UI;

/// <summary>Something that knows how large it would like to be: a text, a row of buttons.</summary>
public interface IPreferredSize
{
    Vector2 PreferredSize { get; }
}
