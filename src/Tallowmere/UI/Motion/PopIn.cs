using System.Numerics;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.UI.Motion;

/// <summary>Fades its object in and scales it up, with a slight overshoot, whenever it is enabled. The object needs a canvas group.</summary>
sealed class PopIn : Component
{
    protected override void OnEnabled()
    {
        var group = Object.Get<CanvasGroup>()!;
        (group.Alpha, Transform.LocalScale) = (0, new(.85f));
        group.FadeTo(1, Theme.Quick).InRealTime();
        Transform.ScaleTo(new(1.04f), Theme.Usual * .6f).InRealTime().OnComplete(() => Transform.ScaleTo(Vector3.One, Theme.Usual * .5f).Ease(Ease.InOutQuad).InRealTime());
    }
}
