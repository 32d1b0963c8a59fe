namespace Vessel.UI;

/// <summary>Keeps the layouts of a scene in order, once a frame and after whatever changed at its end.</summary>
public sealed class LayoutPass
{
    // A size decided at the bottom can move what is above it, and that again the sizes below.
    internal const int MostPasses = 3;

    readonly List<LayoutPart> parts = [];
    bool isSorted = true;

    internal void Add(LayoutPart part) { parts.Add(part); isSorted = false; }

    internal void Remove(LayoutPart part) => parts.Remove(part);

    internal void Settle()
    {
        if (!isSorted) parts.Sort(static (a, b) => Depth(a).CompareTo(Depth(b)));
        isSorted = true;
        for (var pass = 0; pass < MostPasses; pass++)
        {
            for (var i = parts.Count - 1; i >= 0; i--) Settle(parts[i], static part => part.Fit());
            for (var i = 0; i < parts.Count; i++) Settle(parts[i], static part => part.Arrange());
        }
    }

    static void Settle(LayoutPart part, Action<LayoutPart> action)
    {
        if (Guard.Run(part, action) is not null) part.Enabled = false;   // or it would fail again in every frame
    }

    static int Depth(LayoutPart part)
    {
        var depth = 0;
        for (var at = part.Transform.Parent; at is not null; at = at.Parent) depth++;
        return depth;
    }
}
