using System.Numerics;
using SkiaSharp;
using Tallowmere.Board;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>
/// The animation of a hint, which stays lit until a word is accepted or one of its letters changes. Once all letters are lit, their rims pulse, and with
/// each pulse a glint runs over the letters in the order in which to select them.
/// </summary>
/// <param name="tray">The tray of the board. Tiles that have scrolled out of it have no glint.</param>
sealed class HintedWord(Transform tray) : Moment
{
    /// <summary>How long a rim takes to light up, in milliseconds.</summary>
    const float LightUpTime = 160;
    /// <summary>How long a pulse of the rims lasts, in milliseconds.</summary>
    const float Pulse = 3200;
    /// <summary>Milliseconds between the last letter and the first pulse.</summary>
    const float PulseDelay = 1100;
    /// <summary>Milliseconds between the glints of two letters.</summary>
    const float GlintDelay = 250;
    /// <summary>Milliseconds between two rims that begin to fade out.</summary>
    const float GoesApart = 60;
    /// <summary>How long a rim takes to fade out, in milliseconds.</summary>
    const float Going = 300;

    readonly List<Letter> letters = [];
    float? end;

    public bool IsEnding => end is not null;

    /// <summary>Adds a letter to the hint, when the flying light has reached its tile.</summary>
    /// <param name="tile">The tile of the letter.</param>
    /// <param name="rim">The object that shows the light. The moment destroys it at its end.</param>
    public void Add(TileController tile, SceneObject rim)
    {
        letters.Add(new(tile, tile.tileObject!.GetCharacter(), rim.Get<Picture>()!, tile.RelativeSize, Now));
        Layer.Particles.Burst(Layer.PlaceOf(tile.Transform), 12, MomentArt.LagoonSpark, speed: 260, life: 700, size: 13, gravity: 60, spread: 60);
    }

    /// <summary>Fades the rims out, one after the other.</summary>
    public void End() => end ??= Now;

    public override void Complete(float within)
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
        if (end is { } since && Now > since + letters.Count * GoesApart + Going) Complete(0);
    }

    /// <summary>The area of the glints only. A hint can stay for minutes, so as little as possible is redrawn.</summary>
    protected internal override SKRect? DrawnArea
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
        var glint = IsEnding || SincePulsing < 0 ? 0 : FlashStrength(SincePulsing % Pulse - (place + 1) * GlintDelay, 120, 260);
        return glint > 0 && Layer.PlaceOf(letters[place].Tile.Transform).Y > Layer.PlaceOf(tray).Y - tray.Size.Y / 2 ? glint : 0;
    }

    /// <summary>The position of a letter's glint, which follows the tile because the board can scroll.</summary>
    Vector2 GlintPlace(int place) => Layer.PlaceOf(letters[place].Tile.Transform) - new Vector2(44, 46) * letters[place].Scale;

    /// <summary>Milliseconds since the first pulse began; negative before that, when more letters may follow.</summary>
    float SincePulsing => Now - letters[^1].Since - PulseDelay;

    float LightOf(int place)
    {
        var brightness = SincePulsing < 0 ? 1 : .825f + .175f * MathF.Cos(SincePulsing / Pulse * MathF.Tau);
        return Share(letters[place].Since, LightUpTime) * brightness * (1 - Share((end ?? float.MaxValue) + place * GoesApart, Going));
    }

    /// <param name="Tile">The tile.</param>
    /// <param name="Character">Its letter in the hinted word.</param>
    /// <param name="Rim">The light around it.</param>
    /// <param name="Scale">The size of the tile as a share of the usual one.</param>
    /// <param name="Since">When the light reached the tile, in milliseconds.</param>
    readonly record struct Letter(TileController Tile, string Character, Picture Rim, float Scale, float Since)
    {
        public bool HasChanged => Tile.IsDestroyed || Tile.IsGone || Tile.tileObject!.GetCharacter() != Character;
    }
}
