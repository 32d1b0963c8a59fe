using Vessel;
using Vessel.Motion;

namespace Tallowmere.Levels.Map;

/// <summary>Starts its object's animation at a random point and changes its speed by up to a tenth, so that copies of an object do not move in unison.</summary>
public sealed class AnimationStartpointController : Component
{
    const float MostSpeedChange = .1f;

    protected override void OnCreated()
    {
        var animator = Object.Get<Animator>()!;
        animator.Play(0, layer: 0, share: SharedRandom.Generator.NextSingle());
        animator.Speed += MostSpeedChange * (2 * SharedRandom.Generator.NextSingle() - 1);
    }
}
