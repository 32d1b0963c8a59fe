namespace Tallowmere.Rules.Runtime;

/// <summary>A drag in progress.</summary>
public sealed class DragState
{
    /// <summary>Whether it selects the tiles it passes over, or deselects them.</summary>
    public bool Selecting { get; set; }

    /// <summary>The tiles that were selected before the finger came down, in their order; none while a touch does not select.</summary>
    public TileObject[] SelectedBefore { get; init; } = [];

    /// <summary>Whether those were a word that counts.</summary>
    public bool WasValid { get; init; }
}
