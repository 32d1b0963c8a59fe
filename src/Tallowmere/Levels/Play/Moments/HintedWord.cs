using System.Numerics;
using SkiaSharp;
using Tallowmere.Board;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>
/// A hint stays lit until a word is accepted or one of its letters changes. Once all letters are lit their rims breathe, and with each
/// breath a glint shows the order in which to choose them.
/// </summary>
/// <param name="tray">In which the tiles lie. Those that have scrolled out of it have no glint.</param>
sealed class HintedWord(Transform tray) : Moment
{
    /// <summary>Milliseconds in which a rim lights up, one breath, and the rest after the last letter before the breathing begins.</summary>
    const float Lighting = 160, Breath = 3200, Settling = 1100;

    /// <summary>Milliseconds between two glints, between two rims that go out, and until one is out.</summary>
    const float GlintsApart = 250, GoesApart = 60, Going = 300;

    readonly List<Letter> letters = [];
    float? end;

    public bool IsEnding => end is not null;

    /// <summary>Adds a letter that the light has reached.</summary>
    /// <param name="tile">Its tile.</param>
    /// <param name="rim">The object that shows the light. The moment destroys it at its end.</param>
    public void Add(TileController tile, SceneObject rim)
    {
        letters.Add(new(tile, tile.tileObject!.GetCharacter(), rim.Get<Picture>()!, tile.RelativeSize, Now));
        Layer.Flying.Burst(Layer.PlaceOf(tile.Transform), 12, MomentArt.LagoonSpark, speed: 260, life: 700, size: 13, gravity: 60, spread: 60);
    }

    /// <summary>Lets the rims go out, one after the other.</summary>
    public void End() => end ??= Now;

    public override void Land(float within)
    {
        End();
        if (within > 0) return;
        foreach (var letter in letters) letter.Rim.Object.Destroy();
        letters.Clear();
        IsOver = true;
    }

    protected override void Update()
    {
        for (var i = 0; i < letters.Count; i++)
        {
            if (letters[i].HasChanged) End();
            letters[i].Rim.Tint = Color.White.WithAlpha(LightOf(i));
        }
        if (end is { } since && Now > since + letters.Count * GoesApart + Going) Land(0);
    }

    /// <summary>Only the glints: a hint can stay for minutes.</summary>
    protected internal override SKRect? Covers
    {
        get
        {
            var covers = SKRect.Empty;
            for (var i = 0; i < letters.Count; i++)
            {
                if (GlintOf(i) <= 0) continue;
                var (corner, reach) = (GlintPlace(i), MomentArt.Glint.Size.X / 2);
                var glint = new SKRect(corner.X - reach, corner.Y - reach, corner.X + reach, corner.Y + reach);
                covers = covers.IsEmpty ? glint : SKRect.Union(covers, glint);
            }
            return covers;
        }
    }

    protected internal override void Draw(Painter painter)
    {
        for (var i = 0; i < letters.Count; i++)
        {
            var glint = GlintOf(i);
            if (glint <= 0) continue;
            var corner = GlintPlace(i);
            painter.Draw(MomentArt.Glint, corner.X, corner.Y, glint, 0, Math.Min(1, glint * 2));
        }
    }

    float GlintOf(int place)
    {
        var glint = IsEnding || Calm < 0 ? 0 : Struck(Calm % Breath - (place + 1) * GlintsApart, 120, 260);
        return glint > 0 && Layer.PlaceOf(letters[place].Tile.Transform).Y > Layer.PlaceOf(tray).Y - tray.Size.Y / 2 ? glint : 0;
    }

    /// <summary>It follows the tile: the board can scroll.</summary>
    Vector2 GlintPlace(int place) => Layer.PlaceOf(letters[place].Tile.Transform) - new Vector2(44, 46) * letters[place].Scale;

    /// <summary>Milliseconds since all letters are lit; below 0 while more may follow.</summary>
    float Calm => Now - letters[^1].Since - Settling;

    float LightOf(int place)
    {
        var breath = Calm < 0 ? 1 : .825f + .175f * MathF.Cos(Calm / Breath * MathF.Tau);
        return Share(letters[place].Since, Lighting) * breath * (1 - Share((end ?? float.MaxValue) + place * GoesApart, Going));
    }

    /// <param name="Tile">The tile.</param>
    /// <param name="Character">Its letter in the hinted word.</param>
    /// <param name="Rim">The light around it.</param>
    /// <param name="Scale">Its size as a share of the usual one.</param>
    /// <param name="Since">When the light reached it.</param>
    readonly record struct Letter(TileController Tile, string Character, Picture Rim, float Scale, float Since)
    {
        public bool HasChanged => Tile.IsDestroyed || Tile.IsGone || Tile.tileObject!.GetCharacter() != Character;
    }
}
