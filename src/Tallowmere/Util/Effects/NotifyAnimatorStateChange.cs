using Vessel.Motion;

namespace Tallowmere.Util.Effects;

/// <summary>Wants to know what an animator on its own object is doing.</summary>
public interface IAnimatorStateChangeListener
{
    void OnStateEnter(AnimationStateInfo stateInfo, int layerIndex);

    void OnStateExit(AnimationStateInfo stateInfo, int layerIndex);
}

/// <summary>Tells the first listener beside an animator of the states that it enters and leaves.</summary>
public sealed class NotifyAnimatorStateChange : AnimationBehaviour
{
    public override void OnStateEnter(Animator animator, AnimationStateInfo state, int layer) =>
        animator.Object.Get<IAnimatorStateChangeListener>()?.OnStateEnter(state, layer);

    public override void OnStateExit(Animator animator, AnimationStateInfo state, int layer) =>
        animator.Object.Get<IAnimatorStateChangeListener>()?.OnStateExit(state, layer);
}
