using System.Numerics;
using Tallowmere.Board;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Motion;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>A light that spreads from one tile over the whole board and fades. Without a graphics card, only the rim of the tray glows.</summary>
/// <param name="level">The level whose board it is.</param>
/// <param name="from">The position at which the light begins, in the layer's units.</param>
sealed class BoardLight(LevelMoments level, Vector2 from)
{
    /// <summary>How long the light takes to spread by 1,000 units, in milliseconds.</summary>
    const float Spreads = 240;
    /// <summary>How long a tile takes to light up, in milliseconds.</summary>
    const float Up = 90;
    /// <summary>How long a tile takes to fade, in milliseconds.</summary>
    const float Down = 360;

    readonly List<(TileController Tile, float Start)> tiles = [];
    float since;

    public bool IsOver { get; private set; }

    /// <summary>Starts the light, which then reaches all tiles that are on the board now.</summary>
    public void Begin()
    {
        if (Painter.DrawsInMemory) return;
        var grid = level.Board.Grid;
        GameState.GetGameState().ForEachRow(grid.winMin, grid.winMax, tile =>
        {
            if (tile.GetTileController() is TileController view) tiles.Add((view, Vector2.Distance(level.Layer.PlaceOf(view.Transform), from) / 1000 * Spreads));
        });
    }

    /// <summary>Updates the light of all tiles.</summary>
    /// <param name="milliseconds">The time since the light began; negative before that.</param>
    public void Show(float milliseconds)
    {
        since = milliseconds;
        IsOver = since > Spreads + Up + Down;
        foreach (var (tile, start) in tiles)
            if (!tile.IsDestroyed) tile.TintGold(IsOver ? 0 : Moment.FlashStrength(since - start, Up, Down));
    }

    public void Draw(Painter painter) => level.DrawRim(painter, Moment.FlashStrength(since, Spreads, Down));
}
