using Tallowmere.Board;
using Tallowmere.Rules.Runtime;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>
/// The tray around the board, and the ribbon on its upper edge. The tray shows up to seven rows. When a deeper board scrolls, the tray grows by one row,
/// in which the last row that has scrolled by is shown darkened.
/// </summary>
public sealed class BoardFrame : Component
{
    const int MostRows = 7;
    /// <summary>The space above and below the rows, in units.</summary>
    const float Rim = 12;
    /// <summary>The width of the wood around the opening, in units.</summary>
    const float Wood = 19;
    /// <summary>How far the ribbon's position is above the tray's upper edge, in units.</summary>
    const float RibbonAbove = 83;

    /// <summary>The wooden frame. Its pivot is at its lower edge.</summary>
    [Cloned] internal Transform _tray = null!;
    /// <summary>The opening of the frame. Its pivot is at its lower edge.</summary>
    [Cloned] internal Transform _opening = null!;
    /// <summary>The part of the opening where letters can be touched. Its pivot is at its lower edge.</summary>
    [Cloned] internal Transform _window = null!;
    /// <summary>The shade over the row that has scrolled by.</summary>
    [Cloned] internal Transform _shade = null!;

    [Cloned] internal Transform _ribbon = null!;
    [Cloned] internal GameGridController _grid = null!;

    /// <summary>The height of a row, in units.</summary>
    float row;
    /// <summary>The height of the visible rows with the rim, in units.</summary>
    float height;
    /// <summary>The initial vertical position of the grid, in units.</summary>
    float gridAtStart;
    /// <summary>How far the tray has grown, in units; -1 before it was laid out.</summary>
    float grown = -1;

    public GameGridController Grid => _grid;

    public Transform Tray => _tray;

    public void Setup(GameState state)
    {
        row = (_grid.xMax - _grid.xMin) / (float)state.sizeX;
        height = Math.Min(state.sizeY, MostRows) * row + 2 * Rim;
        _window.Size = _window.Size with { Y = height };
        _grid.Transform.AnchoredPosition = new(0, height - Rim - GameGridController.yMax);
        (gridAtStart, grown) = (_grid.Transform.LocalPosition.Y, -1);
        Grow();
    }

    public void Shake() => Transform.ShakePosition(.5f, 10);

    protected override void OnUpdate() => Grow();

    /// <summary>Enlarges the tray as the board scrolls up, by one row at most.</summary>
    void Grow()
    {
        var room = Math.Clamp(_grid.Transform.LocalPosition.Y - gridAtStart, 0, row);
        if (room == grown) return;
        grown = room;
        _opening.Size = _opening.Size with { Y = height + room };
        _tray.Size = _tray.Size with { Y = height + room + 2 * Wood };
        _shade.Size = _shade.Size with { Y = room };
        _ribbon.AnchoredPosition = new(0, Transform.AnchoredPosition.Y + _tray.Size.Y + RibbonAbove);
    }
}
