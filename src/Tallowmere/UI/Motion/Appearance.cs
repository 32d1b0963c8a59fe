using System.Numerics;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.UI.Motion;

/// <summary>Lets a thing grow into its place whenever it comes, a little too far at first. It needs a canvas group.</summary>
sealed class Appearance : Component
{
    protected override void OnEnabled()
    {
        var group = Object.Get<CanvasGroup>()!;
        (group.Alpha, Transform.LocalScale) = (0, new(.85f));
        group.FadeTo(1, Theme.Quick).InRealTime();
        Transform.ScaleTo(new(1.04f), Theme.Usual * .6f).InRealTime().OnComplete(() => Transform.ScaleTo(Vector3.One, Theme.Usual * .5f).Ease(Ease.InOutQuad).InRealTime());
    }
}
