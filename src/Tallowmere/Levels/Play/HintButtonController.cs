using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Levels.Play;

/// <summary>Hides the hint button if the level has no hints when it begins.</summary>
public sealed class HintButtonController : Component
{
    protected override void OnUpdate()
    {
        var state = GameState.GetGameState();
        if (!state.AreHintsCurrent) return;   // the board has not been searched for hints yet
        Enabled = false;
        if (!state.GetHasHintsForCurrentWindow()) Object.SetActive(false);
    }
}
