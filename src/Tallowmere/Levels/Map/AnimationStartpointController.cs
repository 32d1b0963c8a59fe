using Vessel;
using Vessel.Motion;

namespace Tallowmere.Levels.Map;

/// <summary>Lets its object's animation begin somewhere on its way, and run a little faster or slower: so that many of a kind do not move as one.</summary>
public sealed class AnimationStartpointController : Component
{
    const float MostHaste = .1f;

    protected override void OnCreated()
    {
        var animator = Object.Get<Animator>()!;
        animator.Play(0, layer: 0, share: Chance.Generator.NextSingle());
        animator.Speed += MostHaste * (2 * Chance.Generator.NextSingle() - 1);
    }
}
