using SkiaSharp;
using static Vessel.Drawing.VisualList;

namespace Vessel.Drawing;

/// <summary>What has changed between the last frame and the current one, so that only that is drawn.</summary>
sealed class FrameChanges : IDisposable
{
    readonly List<bool> redrawn = [];   // the results of IsRedrawn
    Target? last;   // that of the last frame; null if the next frame must be drawn as a whole

    /// <summary>The pixels that have changed.</summary>
    public SKRegion Area { get; } = new();

    /// <summary>The number of pixels that have changed, in which some are counted several times.</summary>
    public float PixelCount { get; private set; }

    /// <summary>Whether the frame must be drawn as a whole, because nothing of the last frame can be used.</summary>
    public bool IsWhole { get; private set; }

    /// <summary>The number of visuals, counted from the backmost one, that have not changed.</summary>
    public int UnchangedCount { get; private set; }

    /// <summary>The index of the first layer that differs from those of the last frame.</summary>
    public int FirstNewLayer { get; private set; }

    /// <summary>Whether the visual at an index must be drawn again even if its position and tint are the same, because it would draw something different.</summary>
    public bool IsRedrawn(int index) => redrawn[index];

    /// <summary>Makes the next frame be drawn as a whole.</summary>
    public void Reset() => last = null;

    /// <summary>
    /// Compares the visuals of two frames. If visuals were added or removed, everything between the first and the last of them counts as changed.
    /// </summary>
    public void Find(VisualList before, VisualList now, in Target target)
    {
        Area.SetEmpty();
        PixelCount = 0;
        FindFirstNewLayer(before.Layers, now.Layers);
        CompareItems(before.Items, now.Items);
        IsWhole = last != target;
        last = target;
        var whole = new SKRectI(0, 0, target.Width, target.Height);
        if (IsWhole)
        {
            Area.SetRect(whole);
            UnchangedCount = 0;
        }
        else Area.Op(whole, SKRegionOperation.Intersect);
    }

    void FindFirstNewLayer(List<Layer> before, List<Layer> now)
    {
        FirstNewLayer = 0;
        while (FirstNewLayer < now.Count && FirstNewLayer < before.Count && now[FirstNewLayer].IsSame(before[FirstNewLayer])) FirstNewLayer++;
    }

    void CompareItems(List<Item> before, List<Item> now)
    {
        var same = Match.Of(before, now);
        UnchangedCount = same.First;
        redrawn.Clear();
        for (var i = 0; i < now.Count; i++)
        {
            var item = now[i];
            AddRedrawn(item.Visual);
            var index = same.IndexBefore(i);
            if (index < 0) Add(item.Covers);
            else if (redrawn[i] || item.Layer >= FirstNewLayer || !item.IsSame(before[index]))
            {
                Add(item.Covers);
                Add(before[index].Covers);
                UnchangedCount = Math.Min(UnchangedCount, i);
            }
        }
        for (var i = same.First; i < before.Count - same.Last; i++) Add(before[i].Covers);
    }

    /// <summary>Adds the entry of the next visual to <see cref="redrawn"/>. Must be called once per frame for each visual.</summary>
    void AddRedrawn(Visual visual)
    {
        redrawn.Add(true);
        if (Guard.Run((redrawn, visual), static at => at.redrawn[^1] = at.visual.LooksNew() || at.visual.IsRough) is not null) visual.Enabled = false;
    }

    void Add(SKRect covers)
    {
        Area.Op(PixelsOf(covers), SKRegionOperation.Union);
        PixelCount += covers.Width * covers.Height;
    }

    public void Dispose() => Area.Dispose();

    /// <summary>What a frame is drawn on. If it differs from that of the last frame, nothing of the last frame can be used.</summary>
    /// <param name="KeepsFrame">Whether the canvas still contains the last frame.</param>
    public readonly record struct Target(SKCanvas Canvas, int Width, int Height, Color Background, bool KeepsFrame);
}
