using System.Numerics;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.UI.Motion;

/// <summary>Slides its object vertically to its position, with a slight overshoot, whenever it is enabled.</summary>
sealed class SlideIn : Component
{
    /// <summary>How far above its final position the object starts; negative for below.</summary>
    public float Height;

    public float Seconds = Theme.Slow;

    Vector3 home;

    protected override void OnCreated() => home = Transform.LocalPosition;

    protected override void OnEnabled()
    {
        Transform.LocalPosition = home + new Vector3(0, Height, 0);
        Transform.MoveLocalTo(home, Seconds).Ease(Ease.OutBack).InRealTime();
    }
}
