using Tallowmere.App;
using Tallowmere.Util.Effects;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.Progress.LoginReward;

/// <summary>Plays the effect of a collected reward, which dissolves in light, and then destroys itself. Ends early if a celebration opens.</summary>
public sealed class LoginRewardCollectVFXController : Component, IAnimatorStateChangeListener
{
    internal const string Reveal = "reveal", Over = "Over";

    [Cloned] internal Animator _animator = null!;
    [Cloned] internal SceneObject _parentTarget = null!;

    public void SetupAndPlay(SceneObject sourceObject)
    {
        sourceObject.Transform.SetParent(_parentTarget.Transform, keepPlace: false);
        _animator.SetTrigger(Reveal);
    }

    protected override void OnUpdate()
    {
        if (AppManager.singleton.Celebrations.IsShowing) Object.Destroy();   // the reward led to a new level, whose popup the effect would cover
    }

    public void OnStateEnter(AnimationStateInfo stateInfo, int layerIndex)
    {
        if (stateInfo.Name == Over) Object.Destroy();
    }

    public void OnStateExit(AnimationStateInfo stateInfo, int layerIndex) { }
}
