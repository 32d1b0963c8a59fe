using System.Numerics;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>Slides its object up and out of the window at the end of a level, to make room for the head-up display.</summary>
public sealed class SlidesAway : Component
{
    const float Height = 350;

    public void SlideOut() => Transform.MoveLocalTo(Transform.LocalPosition + new Vector3(0, Height, 0), .5f).Ease(Ease.InQuad);
}
