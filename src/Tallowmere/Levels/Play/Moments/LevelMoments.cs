using System.Numerics;
using Tallowmere.Board;
using Tallowmere.Rules.Runtime;
using Tallowmere.Rules.Runtime.Statements;
using Tallowmere.UI.Motion;
using Vessel;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>Starts the moments of a level, and holds what they need of its screen.</summary>
public sealed class LevelMoments : Component
{
    /// <summary>Only one word burns at a time. The one before lands within so many milliseconds.</summary>
    const float MakesWayWithin = 60;

    /// <summary>Where moments are drawn, and below that the pictures of tiles that the rules have removed already.</summary>
    [Cloned] internal MomentLayer _layer = null!;
    [Cloned] internal SceneObject _pieces = null!;

    /// <summary>The place between header and ribbon where words burn: the line on which they stand.</summary>
    [Cloned] internal Transform _sky = null!;
    [Cloned] internal WordRibbon _ribbon = null!;
    [Cloned] internal LandingScore _score = null!;
    [Cloned] internal BoardFrame _board = null!;

    readonly List<TileController> word = [];
    GoldWord? next;
    AcceptedWord? burning;

    public MomentLayer Layer => _layer;

    public LandingScore Score => _score;

    public WordRibbon Ribbon => _ribbon;

    public BoardFrame Board => _board;

    /// <summary>The line on which a word in the sky stands, in the layer's units.</summary>
    public Vector2 Sky => _layer.PlaceOf(_sky);

    /// <summary>Paints the picture of a word while it is still in the ribbon.</summary>
    public void Prepare(string letters, int worth)
    {
        if (next?.Letters == letters && next.Worth == worth) return;
        next?.Dispose();
        next = new(letters, worth);
        next.PaintAhead(Object);
    }

    /// <summary>Remembers the tiles of a word. Call it before the rules change them.</summary>
    public void Take(List<TileObject> tiles)
    {
        word.Clear();
        foreach (var tile in tiles)
            if (tile.GetTileController() is TileController view) word.Add(view);
    }

    /// <summary>The word that was taken has counted.</summary>
    public void Accept()
    {
        if (word.Count == 0) return;
        var letters = string.Concat(word.Select(static view => view.tileObject!.GetCharacter()));
        Prepare(letters, Selection.Score([.. word.Select(static view => view.tileObject!)]));
        burning?.Land(MakesWayWithin);
        _layer.Play(burning = new(this, next!, word));
        next = null;   // the moment disposes of it
    }

    /// <summary>The letters that were taken are no word.</summary>
    /// <param name="isKnown">Whether they are a word that has counted before.</param>
    public void Refuse(bool isKnown)
    {
        if (word.Count > 0) _layer.Play(new RefusedWord(this, word, isKnown));
    }

    /// <summary>Moves a removed tile's picture above the board, and returns it.</summary>
    internal SceneObject? Keep(TileController view) => view.HandOver(_pieces);

    protected override void OnDestroyed() => next?.Dispose();
}
