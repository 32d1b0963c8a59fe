using System.Collections;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Util.Effects;

/// <summary>Destroys its object when its particle system has finished.</summary>
public class TempParticleDestroyer : Component
{
    [Cloned] public Particles? tempParticleSystem;

    /// <summary>The seconds to wait in addition to the duration of the particle system.</summary>
    [Cloned] public float timePadding;

    protected override void OnStarted() => StartRoutine(DestroyWhenFinished());

    IEnumerator DestroyWhenFinished()
    {
        if (tempParticleSystem.Exists()) yield return Wait.Seconds(tempParticleSystem.Duration + timePadding);
        Object.Destroy();
    }
}
