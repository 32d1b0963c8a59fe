using System.Numerics;
using Tallowmere.HUD;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>
/// A short text on a chip in the sky, wherever it was asked for. Light runs there from where something happened, and the chip grows out of it. It
/// waits until no word burns there any more. If the level ends before that, it is left out.
/// </summary>
sealed class Notice : Moment
{
    /// <summary>Milliseconds of its flight to where it belongs.</summary>
    public const float Flight = 260;

    /// <summary>Milliseconds of its coming, of reading a letter and any text, and of its going.</summary>
    const float Light = 120, Grows = 40, Comes = 180, PerLetter = 45, AtLeast = 1400, Goes = 120;
    const float Rise = 24;

    readonly LevelMoments level;
    readonly string text;
    readonly Vector2 from;
    Sprite? chip;
    float begins = float.PositiveInfinity, leaves = float.PositiveInfinity;
    bool isHome;

    /// <param name="level">The level in whose sky it is shown.</param>
    /// <param name="text">What it says.</param>
    /// <param name="from">Where something happened, in the layer's units.</param>
    public Notice(LevelMoments level, string text, Vector2 from) => (this.level, this.text, this.from) = (level, text, from);

    /// <summary>The icon at its left.</summary>
    public string Sign { get; set; } = "info";

    /// <summary>A sound that is heard when it comes.</summary>
    public string? Sound { get; set; }

    /// <summary>Where it flies when it was read; null when it only fades.</summary>
    public SpellbookIcon? Home { get; private set; }

    /// <summary>Lets it fly into the spellbook, whose news count only then.</summary>
    public void LeadTo(SpellbookIcon book)
    {
        Home = book;
        book.HoldNews();
    }

    public override void Land(float within)
    {
        if (Now < leaves) leaves = Now;
        if (within > 0) return;
        Arrive();
        IsOver = true;
    }

    /// <summary>Lets it go after some milliseconds, if it would stay longer.</summary>
    public void LeaveWithin(float milliseconds) => leaves = Math.Min(leaves, Now + milliseconds);

    protected override void Update()
    {
        if (float.IsInfinity(begins))
        {
            if (!float.IsInfinity(leaves))
            {
                Land(within: 0);
                return;
            }
            if (level.IsSkyTaken) return;
            begins = Now;
            leaves = begins + Comes + Math.Max(AtLeast, PerLetter * text.Length);
            (chip = NoticeArt.Paint(text, Sign)).PaintAhead(level.Object);
            if (Sound is not null) level.Layer.PlaySound(Sound);
        }
        if (Now < leaves + (Home is null ? Goes : Flight)) return;
        Arrive();
        IsOver = true;
    }

    void Arrive()
    {
        if (isHome) return;
        isHome = true;
        if (Home.Exists())
        {
            Home.ReleaseNews();
            if (chip is not null) level.Layer.PlaySound("e_sfx_coin_land");
        }
        chip?.Release();
    }

    protected internal override void Draw(Painter painter)
    {
        if (chip is null || isHome) return;
        var place = level.PlaceNotice(chip.Size.X);
        var light = Share(begins, Light);
        if (light < 1)
        {
            var over = new Vector2(float.Lerp(from.X, place.X, .3f), float.Lerp(from.Y, place.Y, .6f));
            MomentArt.DrawTail(painter, MomentArt.GoldTail, Arc(from, over, place, light * .4f), Arc(from, over, place, Ease.OutQuad.At(light)), 50);
        }
        var (grown, shown, at) = (.7f + .3f * Ease.OutBack.At(Share(begins + Grows, Comes)), Share(begins + Grows, 80), place);
        if (Home is not null)
        {
            var go = Ease.InQuad.At(Share(leaves, Flight));
            var to = level.Layer.PlaceOf(Home.Transform);
            at = Arc(place, new(float.Lerp(to.X, place.X, .46f), place.Y + 34), to, go);
            grown *= float.Lerp(1, .12f, go);
        }
        else
        {
            var go = Share(leaves, Goes);
            at -= new Vector2(0, Rise * go);
            shown *= 1 - go;
        }
        painter.Draw(chip, at.X, at.Y - (chip.Size.Y - NoticeArt.Height) / 2, grown, 0, shown);
    }
}
