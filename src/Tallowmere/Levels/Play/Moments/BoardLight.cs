using System.Numerics;
using Tallowmere.Board;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Motion;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>Light that runs from one tile over the whole board and ebbs. Where the processor draws, only the tray's rim glows.</summary>
/// <param name="level">The level whose board it is.</param>
/// <param name="from">The place in which it begins, in the layer's units.</param>
sealed class BoardLight(LevelMoments level, Vector2 from)
{
    /// <summary>Milliseconds in which it reaches a tile 1,000 units away, in which a tile lights up, and in which it fades.</summary>
    const float Spreads = 240, Up = 90, Down = 360;

    readonly List<(TileController Tile, float Start)> tiles = [];
    float since;

    public bool IsOver { get; private set; }

    /// <summary>Finds the tiles that are on the board now.</summary>
    public void Begin()
    {
        if (Painter.DrawsInMemory) return;
        var grid = level.Board.Grid;
        GameState.GetGameState().ForEachRow(grid.winMin, grid.winMax, tile =>
        {
            if (tile.GetTileController() is TileController view) tiles.Add((view, Vector2.Distance(level.Layer.PlaceOf(view.Transform), from) / 1000 * Spreads));
        });
    }

    /// <param name="milliseconds">Since it began; below 0 it has not.</param>
    public void Show(float milliseconds)
    {
        since = milliseconds;
        IsOver = since > Spreads + Up + Down;
        foreach (var (tile, start) in tiles)
            if (!tile.IsDestroyed) tile.Warm(IsOver ? 0 : Moment.Struck(since - start, Up, Down));
    }

    public void Draw(Painter painter) => level.DrawRim(painter, Moment.Struck(since, Spreads, Down));
}
