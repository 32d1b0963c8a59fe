using SkiaSharp;
using Tallowmere.UI.Motion;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>The end of a lost level. The header makes room for the head-up display when the last word has reached the score.</summary>
sealed class LostLevel(LevelMoments level) : Moment
{
    protected internal override SKRect? DrawnArea => SKRect.Empty;

    public override void Complete(float within)
    {
        if (IsOver) return;
        IsOver = true;
        level.ClearHeader();
    }

    protected override void Update()
    {
        if (!level.IsSkyTaken) Complete(within: 0);
    }
}
