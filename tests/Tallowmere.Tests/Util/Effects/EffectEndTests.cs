/*
 * Checks when short-lived effects disappear: on entering an animation state, after their particles
 * have ended, or when their container is killed. Each test attaches what it needs to one shared
 * object and checks it shortly before and after the expected frame.
 */
using Tallowmere.Util.Effects;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Tests.Util.Effects;

public class EffectEndTests : GameTest
{
    readonly SceneObject effect;

    public EffectEndTests() => effect = Scene.Create("Effect");

    [Fact]
    public void An_animated_effect_is_destroyed_when_its_animation_enters_the_given_state()
    {
        // Burst lasts .5 seconds, or 30 frames, and then leaves for Gone. The object is therefore
        // still there after 28 frames and destroyed after 32.
        effect.Add<Animator>(a => a.Layers = [new(new("Burst") { Seconds = .5f, Exits = [new("Gone")] }, new AnimationState("Gone")) { Behaviours = [new NotifyAnimatorStateChange()] }]);
        effect.Add<TempAnimationDestroyer>(e => e.DestroyOnEnterState = "Gone");
        Frames(28);
        Assert.False(effect.IsDestroyed);
        Frames(4);
        Assert.True(effect.IsDestroyed);
    }

    /// <summary>
    /// One second of particles plus .5 of padding makes 90 frames, between 85 and 95. Without
    /// particles the padding doesn't count, and the effect goes with the first frame.
    /// </summary>
    [Theory]
    [InlineData(true, 85, 95)]
    [InlineData(false, 0, 1)]
    public void An_effect_is_destroyed_after_its_particles_have_ended(bool hasParticles, int framesThere, int framesGone)
    {
        var particles = hasParticles ? effect.Add<Particles>(p => p.Duration = 1) : null;
        effect.Add<TempParticleDestroyer>(e => (e.tempParticleSystem, e.timePadding) = (particles, .5f));
        Frames(framesThere);
        Assert.False(effect.IsDestroyed);
        Frames(framesGone - framesThere);
        Assert.True(effect.IsDestroyed);
    }

    [Fact]
    public void Killing_a_container_destroys_its_objects_and_stops_its_sequences_without_callbacks()
    {
        var isOver = false;
        var effects = new TempCustomVFXContainer();
        // Add returns what it was given, so calls can be nested. The object is registered twice
        // here, which Kill has to cope with.
        Assert.Same(effect, effects.Add(effects.Add(effect)));
        var sequence = effects.Add(new Sequence());
        sequence.AppendInterval(.1f).OnComplete(() => isOver = true);
        effects.Kill();
        // The interval would end after 6 frames, so a sequence that survived would have called
        // back by now.
        Frames(20);
        Assert.True(effect.IsDestroyed && !isOver && !sequence.IsRunning);
    }
}
