using Vessel;
using Vessel.Motion;

namespace Tallowmere.Util.Effects;

/// <summary>Removes its object when its animation reaches a certain state.</summary>
public class TempAnimationDestroyer : Component, IAnimatorStateChangeListener
{
    /// <summary>The name of that state.</summary>
    public string DestroyOnEnterState = "";

    public void OnStateEnter(AnimationStateInfo stateInfo, int layerIndex)
    {
        if (stateInfo.Is(DestroyOnEnterState)) Object.Destroy();
    }

    public void OnStateExit(AnimationStateInfo stateInfo, int layerIndex) { }
}
