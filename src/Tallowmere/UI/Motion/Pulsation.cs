using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Motion;

/// <summary>Makes a light pulse slowly, by changing the opacity of its picture between 50 and 100 percent.</summary>
public sealed class Pulsation : Component
{
    const float Seconds = 3.2f;   // the length of a pulse
    const float Faintest = .5f;   // the lowest opacity

    [Cloned] Picture picture = null!;

    protected override void OnCreated() => picture = Object.Get<Picture>()!;

    protected override void OnUpdate()
    {
        var share = (1 + MathF.Cos((float)(Scene.Clock.Time / Seconds) * MathF.Tau)) / 2;
        picture.Tint = Color.White.WithAlpha(float.Lerp(Faintest, 1, share));
    }
}
