using Tallowmere.Board;
using Tallowmere.Rules.Runtime;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>
/// The tray in which the letters lie, and the ribbon on its upper edge. It shows up to seven rows. When a deeper board begins to
/// scroll, it grows by one more, where the row that has gone by sleeps.
/// </summary>
public sealed class BoardFrame : Component
{
    const int MostRows = 7;
    const float Rim = 12, Wood = 19, RibbonAbove = 83;

    /// <summary>The wood, the hollow in it, and the part of that where letters can be touched. All stand on their lower edges.</summary>
    [Cloned] internal Transform _tray = null!, _opening = null!, _window = null!;

    /// <summary>The darkness over the row that sleeps.</summary>
    [Cloned] internal Transform _sleep = null!;
    [Cloned] internal Transform _ribbon = null!;
    [Cloned] internal GameGridController _grid = null!;

    float row, height, gridAtStart, grown = -1;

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

    /// <summary>Makes room as the board moves up, but for one row only.</summary>
    void Grow()
    {
        var room = Math.Clamp(_grid.Transform.LocalPosition.Y - gridAtStart, 0, row);
        if (room == grown) return;
        grown = room;
        _opening.Size = _opening.Size with { Y = height + room };
        _tray.Size = _tray.Size with { Y = height + room + 2 * Wood };
        _sleep.Size = _sleep.Size with { Y = room };
        _ribbon.AnchoredPosition = new(0, Transform.AnchoredPosition.Y + _tray.Size.Y + RibbonAbove);
    }
}
