using System.Numerics;
using Tallowmere.HUD;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>
/// A short text on a chip above the ribbon. A light runs there from the position of what the text is about, and the chip grows out of it. The text waits
/// until no accepted word is shown there. If the level ends before that, it is left out.
/// </summary>
sealed class Notice : Moment
{
    /// <summary>Milliseconds of the chip's flight into the spellbook.</summary>
    public const float Flight = 260;

    /// <summary>How long the light runs to the chip, in milliseconds.</summary>
    const float LightTime = 120;
    /// <summary>Milliseconds from the start of the light until the chip grows.</summary>
    const float GrowthDelay = 40;
    /// <summary>How long the chip grows, in milliseconds.</summary>
    const float GrowthTime = 180;
    /// <summary>The reading time for each letter, in milliseconds.</summary>
    const float TimePerLetter = 45;
    /// <summary>The shortest reading time of a text, in milliseconds.</summary>
    const float ShortestTime = 1400;
    /// <summary>How long the chip fades out, in milliseconds.</summary>
    const float FadeOutTime = 120;
    /// <summary>How far the chip rises while it fades out, in units.</summary>
    const float Rise = 24;

    readonly LevelMoments level;
    readonly string text;
    readonly Vector2 from;
    Sprite? chip;
    /// <summary>When the text appears, in milliseconds; infinite while it waits.</summary>
    float begins = float.PositiveInfinity;
    /// <summary>When the text fades out or flies off, in milliseconds; infinite while that is unknown.</summary>
    float leaves = float.PositiveInfinity;
    bool hasArrived;

    /// <param name="level">The moments of the level in which the text is shown.</param>
    /// <param name="text">The text.</param>
    /// <param name="from">The position of what the text is about, in the layer's units.</param>
    public Notice(LevelMoments level, string text, Vector2 from) => (this.level, this.text, this.from) = (level, text, from);

    /// <summary>The name of the icon to the left of the text.</summary>
    public string Sign { get; set; } = "info";

    /// <summary>The id of the sound that is played when the text appears; null for none.</summary>
    public string? Sound { get; set; }

    /// <summary>The button into which the chip flies at its end; null if it only fades out.</summary>
    public SpellbookIcon? Target { get; private set; }

    /// <summary>Whether the text has not appeared yet.</summary>
    public bool IsWaiting => float.IsInfinity(begins);

    /// <summary>Makes the chip fly into the spellbook's button at its end. The button does not show its news before that.</summary>
    public void FlyTo(SpellbookIcon book)
    {
        Target = book;
        book.PauseBadge();
    }

    public override void Complete(float within)
    {
        if (Now < leaves) leaves = Now;
        if (within > 0) return;
        OnArrived();
        IsOver = true;
    }

    /// <summary>Ends the text after this many milliseconds, unless it would end earlier.</summary>
    public void EndWithin(float milliseconds) => leaves = Math.Min(leaves, Now + milliseconds);

    protected override void Update()
    {
        if (IsWaiting)
        {
            if (!float.IsInfinity(leaves))
            {
                Complete(within: 0);
                return;
            }
            if (level.IsSkyTaken) return;
            begins = Now;
            leaves = begins + GrowthTime + Math.Max(ShortestTime, TimePerLetter * text.Length);
            (chip = NoticeArt.Paint(text, Sign)).PaintAhead(level.Object);
            if (Sound is not null) level.Layer.PlaySound(Sound);
        }
        if (Now < leaves + (Target is null ? FadeOutTime : Flight)) return;
        OnArrived();
        IsOver = true;
    }

    void OnArrived()
    {
        if (hasArrived) return;
        hasArrived = true;
        if (Target.Exists())
        {
            Target.ResumeBadge();
            if (chip is not null) level.Layer.PlaySound("e_sfx_coin_land");
        }
        chip?.Release();
    }

    protected internal override void Draw(Painter painter)
    {
        if (chip is null || hasArrived) return;
        var place = level.PlaceNotice(chip.Size.X);
        var light = Share(begins, LightTime);
        if (light < 1)
        {
            var over = new Vector2(float.Lerp(from.X, place.X, .3f), float.Lerp(from.Y, place.Y, .6f));
            MomentArt.DrawTail(painter, MomentArt.GoldTail, Arc(from, over, place, light * .4f), Arc(from, over, place, Ease.OutQuad.At(light)), 50);
        }
        var (grown, shown, at) = (.7f + .3f * Ease.OutBack.At(Share(begins + GrowthDelay, GrowthTime)), Share(begins + GrowthDelay, 80), place);
        if (Target is not null)
        {
            var go = Ease.InQuad.At(Share(leaves, Flight));
            var to = level.Layer.PlaceOf(Target.Transform);
            at = Arc(place, new(float.Lerp(to.X, place.X, .46f), place.Y + 34), to, go);
            grown *= float.Lerp(1, .12f, go);
        }
        else
        {
            var go = Share(leaves, FadeOutTime);
            at -= new Vector2(0, Rise * go);
            shown *= 1 - go;
        }
        painter.Draw(chip, at.X, at.Y - (chip.Size.Y - NoticeArt.Height) / 2, grown, 0, shown);
    }
}
