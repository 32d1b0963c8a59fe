using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>Builds the board of a level. It hangs on the rules engine's own scene object.</summary>
public interface ILevelBoard
{
    /// <summary>The object that carries the tiles.</summary>
    SceneObject? Grid { get; }

    void SetupLevel(string levelETID, IGridControlListener listener);

    /// <summary>Shows something that a rule asks for: a line, an effect, a text that flies.</summary>
    void Visualize(List<object?> arguments);
}
