using System.Numerics;
using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>The view of a tile: a component on the tile's scene object.</summary>
public interface ITileView
{
    TileObject? tileObject { get; }

    /// <summary>The user action that a tap on the tile submits.</summary>
    string? actionName { get; }
    /// <summary>The user action that a drag over the tile submits.</summary>
    string? dragActionName { get; }

    /// <summary>Whether the tile visibly falls when it moves to another cell.</summary>
    bool gravity { get; }

    void isValid();
    void isInvalid();
    void OnTileReplaced(SceneObject sourceGO);
    void OnScoreMultiplierAdded(SceneObject sourceGO);
    void OnTilePositionChanged(Vector3 newPos);
    void ToggleWildcard(bool on);

    /// <summary>
    /// Highlights the tile as the letter at <paramref name="index"/> (from 0) of a hint. The sparks fly in from
    /// <paramref name="sourceGO"/>: the previous letter, or the hint's button.
    /// </summary>
    void sparkle(int index, SceneObject? sourceGO);

    /// <summary>Plays the animation of a removed tile, then destroys its scene object.</summary>
    void pop();
}
