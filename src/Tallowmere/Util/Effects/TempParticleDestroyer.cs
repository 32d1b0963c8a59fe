using System.Collections;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Util.Effects;

/// <summary>Removes its object when its particles have flown.</summary>
public class TempParticleDestroyer : Component
{
    [Cloned] public Particles? tempParticleSystem;

    /// <summary>Seconds beyond the particles' own.</summary>
    [Cloned] public float timePadding;

    protected override void OnStarted() => StartRoutine(DestroySoon());

    IEnumerator DestroySoon()
    {
        if (tempParticleSystem.Exists()) yield return Wait.Seconds(tempParticleSystem.Duration + timePadding);
        Object.Destroy();
    }
}
