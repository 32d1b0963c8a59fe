using System.Diagnostics.CodeAnalysis;
using Tallowmere.App;

namespace Tallowmere.Progress;

/// <summary>Holds the player whose game this is.</summary>
public class ContextManager : BaseManager
{
    [MemberNotNullWhen(true, nameof(Player))]
    public bool IsLoaded => IsValid && Player is not null;

    public PlayerState? Player { get; set; }

    /// <summary>The player has changed since the last save.</summary>
    public bool ShouldSave { get; set; }
}
