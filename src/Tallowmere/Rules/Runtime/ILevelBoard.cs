using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>Builds the board of a level. The implementing component is on the scene object of the rules engine.</summary>
public interface ILevelBoard
{
    /// <summary>The scene object that contains the tiles; null before the first level.</summary>
    SceneObject? Grid { get; }

    /// <summary>Describes what is missing to play a level (its record, rules, tiles or word lists), or returns null if everything is there.</summary>
    string? FindMissing(string levelETID);

    /// <summary>
    /// Builds the board of a level and makes its state the current one. If something is missing, changes nothing: logs an
    /// unknown level, and throws for missing rules, tiles or words.
    /// </summary>
    void SetupLevel(string levelETID, IGridControlListener listener);

    /// <summary>Shows an effect that a rule requests, such as a line between tiles or a flying text.</summary>
    void Visualize(List<object?> arguments);
}
