using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>One cell of the letter grid: what stands in it, and the object that shows it.</summary>
public class TileObject(TileObject.TileState state, SceneObject? objectRef, string character, int x, int y)
{
    public enum TileState { Tile, Empty, Wall, Null, RecentlySpelled, GNCOrb }

    public int X { get; private set; } = x;

    public int Y { get; private set; } = y;

    /// <summary>Whether it carries one of the letters "A" to "Z".</summary>
    public bool IsLettertile => character is [>= 'A' and <= 'Z'];

    public string GetCharacter() => character;

    public SceneObject? GetSceneObject() => objectRef;

    public bool isState(TileState other) => state == other;
}
