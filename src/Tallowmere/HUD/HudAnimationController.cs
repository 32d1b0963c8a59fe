using Tallowmere.App;
using Tallowmere.UI.Elements;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>Tells the UI manager whether the head-up display comes, goes, or stands.</summary>
public sealed class HudAnimationController : AnimationBehaviour
{
    /// <summary>How long it must have stood before it counts as shown.</summary>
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
        if (state.Is("Hide")) animator.Scene.Tweens.Kill(animator);   // it does not stand any more
        if (states.TryGetValue(state.Name, out var told)) ui.HudAnimationState = told;
        else if (state.Is("Showing")) Tweens.Later(animator, Settling, () => ui.HudAnimationState = HudAnimationState.Showing);
    }
}
