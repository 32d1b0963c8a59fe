using System.Numerics;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.UI.Motion;

/// <summary>Lets a thing glide into its place whenever it comes, a little too far at first.</summary>
sealed class Arrival : Component
{
    /// <summary>So far above its place it begins; below it when negative.</summary>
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
