using Vessel;
using Vessel.Motion;

namespace Tallowmere.Board;

/// <summary>Receives the events of the orb's animation.</summary>
public sealed class OrbAnimationEventHandler : Component
{
    /// <summary>The orb to which the animated object belongs, two levels above it.</summary>
    public GNCOrb? orb { get; private set; }

    protected override void OnCreated() => orb = Object.Parent?.Parent?.Get<GNCOrb>();

    /// <summary>Called by the animation when the orb is ready to move. Does nothing, because nothing waits for that.</summary>
    public void SetTrafficLightGreen() { }
}

/// <summary>Finds the orb to which the animation belongs, when one of the animation's states ends.</summary>
public sealed class CharacterStateController : AnimationBehaviour
{
    public SceneObject? parentGO { get; private set; }

    public override void OnStateExit(Animator animator, AnimationStateInfo state, int layer)
    {
        if (!parentGO.Exists()) parentGO = animator.Scene.FindByTag("GNCOrb");   // each level has an orb of its own
    }
}
