using System.Numerics;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace VisualTests.Levels;

/// <summary>Simulates touches in a level. Each call runs the frames of its touch at once, while a <c>Finger</c> moves visibly as the scene runs.</summary>
public sealed class LevelTouches(Scene scene)
{
    static GameState State => GameState.GetGameState();

    /// <summary>Drags over cells, one per frame.</summary>
    /// <param name="lifts">Whether to lift the finger at the end.</param>
    /// <param name="cells">The cells, in this order.</param>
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

    /// <summary>Taps the object with this name.</summary>
    public void Press(string name) => scene.Input.Tap(scene.FindByName(name)!.PlaceOnScreen(), Frame);

    /// <summary>Runs one frame.</summary>
    public void Frame() => scene.Step(TimeSpan.FromSeconds(1 / 60d));

    /// <summary>The position of a cell's tile on the screen.</summary>
    public static Vector2 ScreenPlace((int X, int Y) cell) => State.GetTile(cell.X, cell.Y).GetSceneObject()!.PlaceOnScreen();

    /// <summary>Returns neighbouring cells that spell a word; null if the board has none.</summary>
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
