using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Levels.Play;

/// <summary>Marks a part of the level's screen that is shown only in one game mode.</summary>
public sealed class GameModeControlledElement : Component
{
    [Cloned] internal GameMode _gameMode;

    public GameMode GameMode => _gameMode;
}
