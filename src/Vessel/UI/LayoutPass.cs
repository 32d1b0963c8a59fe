namespace Vessel.UI;

/// <summary>Updates all layouts of a scene: once per frame, and again after the routines at the end of the frame.</summary>
public sealed class LayoutPass
{
    // The size of an object can change the layout above it, and that again the sizes below, so one pass is not always enough.
    internal const int MostPasses = 3;

    readonly List<LayoutPart> parts = [];
    bool isSorted = true;

    internal void Add(LayoutPart part) { parts.Add(part); isSorted = false; }

    internal void Remove(LayoutPart part) => parts.Remove(part);

    /// <summary>Fits sizes from the bottom of the tree to its top, then places objects from the top to the bottom.</summary>
    internal void Update()
    {
        if (!isSorted) parts.Sort(static (a, b) => Depth(a).CompareTo(Depth(b)));
        isSorted = true;
        for (var pass = 0; pass < MostPasses; pass++)
        {
            for (var i = parts.Count - 1; i >= 0; i--) Update(parts[i], static part => part.Fit());
            for (var i = 0; i < parts.Count; i++) Update(parts[i], static part => part.Arrange());
        }
    }

    static void Update(LayoutPart part, Action<LayoutPart> action)
    {
        if (Guard.Run(part, action) is not null) part.Enabled = false;   // otherwise it would fail again in every frame
    }

    static int Depth(LayoutPart part)
    {
        var depth = 0;
        for (var at = part.Transform.Parent; at is not null; at = at.Parent) depth++;
        return depth;
    }
}
