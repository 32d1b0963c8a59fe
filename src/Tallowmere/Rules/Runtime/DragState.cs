namespace Tallowmere.Rules.Runtime;

/// <summary>A drag in progress.</summary>
public sealed class DragState
{
    /// <summary>Whether the drag selects the tiles that it passes over, or deselects them.</summary>
    public bool Selecting { get; set; }

    /// <summary>The tiles that were selected when the drag began, in the order of their selection. Empty outside the default game mode.</summary>
    public TileObject[] SelectedBefore { get; init; } = [];

    /// <summary>Whether <see cref="SelectedBefore"/> spelled a valid word.</summary>
    public bool WasValid { get; init; }
}
