using System.Numerics;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>Can leave upwards at the end of a level: what the player owns is shown in its place.</summary>
public sealed class MakesWay : Component
{
    const float Height = 350;

    public void Leave() => Transform.MoveLocalTo(Transform.LocalPosition + new Vector3(0, Height, 0), .5f).Ease(Ease.InQuad);
}
