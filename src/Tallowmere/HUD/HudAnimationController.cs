using Tallowmere.App;
using Tallowmere.UI.Elements;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>Updates <see cref="UIManager.HudAnimationState"/> when the head-up display slides in or out.</summary>
public sealed class HudAnimationController : AnimationBehaviour
{
    /// <summary>The seconds after the end of the animation after which the display counts as shown.</summary>
    const float Settling = 1;

    static readonly Dictionary<string, HudAnimationState> states = new()
    {
        ["Hide"] = HudAnimationState.Animating,
        ["Hidden"] = HudAnimationState.Hidden,
        ["Show"] = HudAnimationState.Animating,
    };

    public override void OnStateEnter(Animator animator, AnimationStateInfo state, int layer)
    {
        var ui = AppManager.singleton.UIManager;
        if (state.Is("Hide")) animator.Scene.Tweens.Kill(animator);   // or the delayed call below would still report it as shown
        if (states.TryGetValue(state.Name, out var newState)) ui.HudAnimationState = newState;
        else if (state.Is("Showing")) Tweens.Later(animator, Settling, () => ui.HudAnimationState = HudAnimationState.Showing);
    }
}
