using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using Tallowmere.Rules.Language;
using Vessel;

namespace Tallowmere.Rules.Runtime;

// What the rules know of the board: enough to play a level without one.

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

/// <summary>A component that submits user actions and can say more about those that succeed.</summary>
public abstract class BaseActionController : Component
{
    /// <summary>The parameters under which a success is counted, or null for none.</summary>
    public abstract string?[]? GetActionSuccessStatsCountParams(Rule rule);
}

/// <summary>The tiles that exist in a level, and what is said of each.</summary>
public interface ITileset
{
    /// <summary>The settings of each special tile, by its character.</summary>
    Dictionary<string, Dictionary<string, object?>> TileSettings { get; }

    bool IsCharacterInTileGroup(string character, string group);

    /// <summary>A setting of a special tile, if it is there and of the kind asked for.</summary>
    bool TryGetTileSetting<T>(string character, string setting, [MaybeNullWhen(false)] out T value);
}

/// <summary>Told of touches on the letter grid. A cell can lie outside the level's tiles.</summary>
public interface IGridControlListener
{
    void OnGridDown(int x, int y, float ix, float iy);
    void OnGridDragOver(int x, int y, float ix, float iy);
    void OnGridDragEnd(int x, int y);
}

/// <summary>Builds the board of a level. It hangs on the rules engine's own scene object.</summary>
public interface ILevelBoard
{
    /// <summary>The object that carries the tiles.</summary>
    SceneObject? Grid { get; }

    void SetupLevel(string levelETID, IGridControlListener listener);

    /// <summary>Shows something that a rule asks for: a line, an effect, a text that flies.</summary>
    void Visualize(List<object?> arguments);
}
