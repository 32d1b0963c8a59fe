using System.Numerics;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace VisualTests.Levels;

/// <summary>A finger on the level's screen. A touch is over when its call returns; that of a <c>Finger</c> takes its time, and is seen.</summary>
public sealed class LevelTouches(Scene scene)
{
    static GameState State => GameState.GetGameState();

    /// <summary>Drags over cells, one a frame, and keeps the finger there or lifts it.</summary>
    public void Drag(bool lifts, params ReadOnlySpan<(int X, int Y)> cells)
    {
        scene.Input.PressPointer(ScreenPlace(cells[0]));
        Frame();
        foreach (var cell in cells[1..])
        {
            scene.Input.MovePointer(ScreenPlace(cell));
            Frame();
        }
        if (lifts) scene.Input.ReleasePointer(ScreenPlace(cells[^1]));
        Frame();
    }

    public void Press(string name) => scene.Input.Tap(scene.FindByName(name)!.PlaceOnScreen(), Frame);

    public void Frame() => scene.Step(TimeSpan.FromSeconds(1 / 60d));

    /// <summary>Where a cell's tile is seen.</summary>
    public static Vector2 ScreenPlace((int X, int Y) cell) => State.GetTile(cell.X, cell.Y).GetSceneObject()!.PlaceOnScreen();

    /// <summary>A way of touching cells that spells a word on the board, if it lies there.</summary>
    public static (int X, int Y)[]? Find(string word)
    {
        for (var x = 0; x < State.sizeX; x++)
            for (var y = 0; y < State.sizeY; y++)
                if (Follow([(x, y)]) is { } way) return way;
        return null;

        (int X, int Y)[]? Follow((int X, int Y)[] way)
        {
            var (x, y) = way[^1];
            if (!State.TryGetTile(x, y, out var tile) || tile.GetCharacter() != word[way.Length - 1].ToString() || way[..^1].Contains((x, y))) return null;
            if (way.Length == word.Length) return way;
            for (var dx = -1; dx <= 1; dx++)
                for (var dy = -1; dy <= 1; dy++)
                    if (Follow([.. way, (x + dx, y + dy)]) is { } found) return found;
            return null;
        }
    }
}
