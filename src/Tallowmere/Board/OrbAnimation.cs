using Vessel;
using Vessel.Motion;

namespace Tallowmere.Board;

/// <summary>Receives what the animation of the orb's body calls for at certain moments.</summary>
public sealed class OrbAnimationEventHandler : Component
{
    /// <summary>The orb whose body this is, two objects further up.</summary>
    public GNCOrb? orb { get; private set; }

    protected override void OnCreated() => orb = Object.Parent?.Parent?.Get<GNCOrb>();

    /// <summary>The body is ready to go. Nothing waits for it in this game.</summary>
    public void SetTrafficLightGreen() { }
}

/// <summary>Knows the orb to which the states of its animation belong, once one of them has ended.</summary>
public sealed class CharacterStateController : AnimationBehaviour
{
    public SceneObject? parentGO { get; private set; }

    public override void OnStateExit(Animator animator, AnimationStateInfo state, int layer)
    {
        if (!parentGO.Exists()) parentGO = animator.Scene.FindByTag("GNCOrb");   // each level has an orb of its own
    }
}
