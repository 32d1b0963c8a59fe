using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Levels.Play;

/// <summary>Takes the hint button away from a level that has no hints to give when it begins.</summary>
public sealed class HintButtonController : Component
{
    protected override void OnUpdate()
    {
        var state = GameState.GetGameState();
        if (!state.AreHintsCurrent) return;   // nobody has looked for hints yet
        Enabled = false;
        if (!state.GetHasHintsForCurrentWindow()) Object.SetActive(false);
    }
}
