using System.Numerics;
using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>Whatever shows a tile. It hangs on the tile's scene object.</summary>
public interface ITileView
{
    TileObject? tileObject { get; }

    /// <summary>The user actions that a tap on the tile and a drag over it submit.</summary>
    string? actionName { get; }
    string? dragActionName { get; }

    /// <summary>The tile is seen falling when it moves.</summary>
    bool gravity { get; }

    void isValid();
    void isInvalid();
    void OnTileReplaced(SceneObject sourceGO);
    void OnScoreMultiplierAdded(SceneObject sourceGO);
    void OnTilePositionChanged(Vector3 newPos);
    void ToggleWildcard(bool on);

    /// <summary>Shows the tile as the <paramref name="index"/>th of a hint, reached from where the one before it lies.</summary>
    void sparkle(int index, SceneObject? sourceGO);

    /// <summary>The tile has left the grid: its view takes its leave and destroys itself.</summary>
    void pop();
}
