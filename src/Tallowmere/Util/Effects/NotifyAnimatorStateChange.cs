using Vessel.Motion;

namespace Tallowmere.Util.Effects;

/// <summary>Receives the state changes of the animator on the same object.</summary>
public interface IAnimatorStateChangeListener
{
    void OnStateEnter(AnimationStateInfo stateInfo, int layerIndex);

    void OnStateExit(AnimationStateInfo stateInfo, int layerIndex);
}

/// <summary>Passes the state changes of an animator to the first listener on the same object.</summary>
public sealed class NotifyAnimatorStateChange : AnimationBehaviour
{
    public override void OnStateEnter(Animator animator, AnimationStateInfo state, int layer) =>
        animator.Object.Get<IAnimatorStateChangeListener>()?.OnStateEnter(state, layer);

    public override void OnStateExit(Animator animator, AnimationStateInfo state, int layer) =>
        animator.Object.Get<IAnimatorStateChangeListener>()?.OnStateExit(state, layer);
}
