using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>Builds the board of a level. It hangs on the rules engine's own scene object.</summary>
public interface ILevelBoard
{
    /// <summary>The object that carries the tiles.</summary>
    SceneObject? Grid { get; }

    /// <summary>Says what a level lacks to be played: itself, its rules, its tiles or its words. Null when all is there.</summary>
    string? FindMissing(string levelETID);

    /// <summary>Builds the board and makes its state the current one. When something is missing nothing changes.</summary>
    void SetupLevel(string levelETID, IGridControlListener listener);

    /// <summary>Shows something that a rule asks for: a line, an effect, a text that flies.</summary>
    void Visualize(List<object?> arguments);
}
