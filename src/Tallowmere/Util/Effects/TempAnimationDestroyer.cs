using Vessel;
using Vessel.Motion;

namespace Tallowmere.Util.Effects;

/// <summary>Destroys its object when its animator enters a certain state.</summary>
public class TempAnimationDestroyer : Component, IAnimatorStateChangeListener
{
    /// <summary>The name of the state.</summary>
    public string DestroyOnEnterState = "";

    public void OnStateEnter(AnimationStateInfo stateInfo, int layerIndex)
    {
        if (stateInfo.Is(DestroyOnEnterState)) Object.Destroy();
    }

    public void OnStateExit(AnimationStateInfo stateInfo, int layerIndex) { }
}
