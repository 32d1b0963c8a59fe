namespace Tallowmere.Rules.Runtime;

/// <summary>A drag in progress.</summary>
public sealed class DragState
{
    /// <summary>Whether it selects the tiles it passes over, or deselects them.</summary>
    public bool Selecting { get; set; }
}
