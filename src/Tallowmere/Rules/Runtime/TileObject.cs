using System.Numerics;
using System.Runtime.CompilerServices;
using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>A tile of the letter grid: its character, its score and the scene object that shows it.</summary>
public class TileObject
{
    public enum TileState { Tile, Empty, Wall, Null, RecentlySpelled, GNCOrb }

    static readonly int[] letterValues = [1, 4, 4, 2, 1, 4, 3, 3, 1, 10, 5, 2, 4, 2, 1, 4, 10, 1, 1, 1, 2, 5, 4, 8, 3, 10];

    readonly TileState state;
    readonly SceneObject? objectRef;
    string character;

    public TileObject(TileState state, SceneObject? objectRef, string character, int x, int y)
    {
        if (state is TileState.Tile or TileState.Wall or TileState.GNCOrb && !objectRef.Exists())
            throw new ArgumentException($"A valid scene object must be passed for the tile state {state}");
        this.state = state;
        this.objectRef = objectRef;
        this.character = character;
        X = x;
        Y = y;
        score = TryGetLetterValue(character, out var value) ? value : 0;
    }

    public int X { get; private set; }
    public int Y { get; private set; }

    /// <summary>The score of the letter without its multiplier.</summary>
    public int score;

    public float scoreMultiplier = 1;

    public bool HasScoreMultiplier { get; set; }

    /// <summary>Whether the tile shows a letter from "A" to "Z".</summary>
    public bool IsLettertile => TryGetLetterValue(character, out _);

    public string GetCharacter() => character;

    public (int x, int y) GetGridCoords() => (X, Y);

    public bool isState(TileState other) => state == other;

    public SceneObject? GetSceneObject() => objectRef;

    /// <summary>Returns the view of the tile, or null.</summary>
    public ITileView? GetTileController() => objectRef.OrNull()?.Get<ITileView>();

    public int GetCalculatedScore() => (int)(score * scoreMultiplier);

    /// <summary>The user action that a tap on the tile submits.</summary>
    public string? GetDefaultAction() => GetTileController()?.actionName;

    /// <summary>The user action that a drag over the tile submits.</summary>
    public string? GetDragAction() => GetTileController()?.dragActionName;

    // ---- Changes ----

    /// <summary>Moves the tile to another cell, and its scene object to a local position unless that is null.</summary>
    public void SetNewGridCoords(int x, int y, Vector3? position)
    {
        (X, Y) = (x, y);
        if (position is not { } place) return;
        if (GetTileController() is { gravity: true } falling) falling.OnTilePositionChanged(place);
        else if (objectRef.Exists()) objectRef.Transform.LocalPosition = place;
    }

    /// <summary>Replaces the letter of the tile. A score multiplier stays in effect.</summary>
    public void SetNewCharacter(string newCharacter, SceneObject? source)
    {
        if (!TryGetLetterValue(newCharacter, out var value)) throw new KeyNotFoundException($"'{newCharacter}' is no letter");
        (score, character) = (value, newCharacter);
        if (source.Exists()) GetTileController()?.OnTileReplaced(source);
    }

    public void SetMultiplier(float multiplier, SceneObject? source)
    {
        (HasScoreMultiplier, scoreMultiplier) = (true, multiplier);
        if (source.Exists()) GetTileController()?.OnScoreMultiplierAdded(source);
    }

    public void setValid() => GetTileController()?.isValid();

    public void setInvalid() => GetTileController()?.isInvalid();

    static bool TryGetLetterValue(string? text, out int value)
    {
        var isLetter = text is [>= 'A' and <= 'Z'];
        value = isLetter ? letterValues[text![0] - 'A'] : 0;
        return isLetter;
    }

    /// <summary>A tile equals itself and the scene object that shows it, so that lookups accept either.</summary>
    public override bool Equals(object? obj) =>
        obj is SceneObject shown && objectRef.Exists() ? ReferenceEquals(shown, objectRef) : ReferenceEquals(obj, this);

    public override int GetHashCode() => RuntimeHelpers.GetHashCode(this);

    public override string ToString() => FormattableString.Invariant($"[TileObject {character} ({X},{Y})]");
}
