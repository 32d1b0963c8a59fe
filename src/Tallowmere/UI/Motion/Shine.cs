using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Motion;

/// <summary>Moves a beam of light across its object every six seconds, to draw attention to it.</summary>
public sealed class Shine : Component
{
    const float Every = 6;        // seconds from one beam to the next
    const float Seconds = .9f;    // the time in which a beam crosses the object

    static readonly Sprite beam = new(160, 200, static (canvas, size) =>
    {
        var clear = Color.White.WithAlpha(0);
        canvas.Skew(-.35f, 0);
        canvas.DrawRect(new(size.Width * .35f, 0, size.Width * 1.1f, size.Height), Brush.Across(size.Width * .35f, size.Width * 1.1f, clear, Color.White.WithAlpha(.5f), clear));
    });

    [Cloned] internal Picture _beam = null!;

    /// <summary>Adds the effect to a button of the usual shape.</summary>
    public static void On(SceneObject button)
    {
        var face = button.Fill("Shine");
        face.Transform.OffsetMin = new(0, button.Transform.Size.Y * Art.ButtonDepth);
        face.Add<Mask>(static m => m.Radius = Theme.ButtonRadius);
        var light = face.Box("Beam", 0, 0, 160, button.Transform.Size.Y).Show(beam);
        face.Add<Shine>(s => s._beam = light.Get<Picture>()!);
    }

    protected override void OnUpdate()
    {
        var share = (float)(Scene.Clock.RealTime % Every) / Seconds - 1;   // below 0 at first, so that the first beam is delayed
        _beam.Object.SetActive(share is > 0 and < 1);
        var way = Transform.Size.X / 2 + 120;
        _beam.Transform.AnchoredPosition = new(float.Lerp(-way, way, share), 0);
    }
}
