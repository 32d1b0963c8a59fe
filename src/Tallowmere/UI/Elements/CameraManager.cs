using System.Numerics;
using Tallowmere.App;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>Tells what the player sees of the world.</summary>
public class CameraManager : BaseManager
{
    public static Camera? MainCamera { get; private set; }

    /// <summary>The six planes around all that the main camera saw in this frame.</summary>
    public static readonly Plane[] FrustumTestPlanes = new Plane[6];

    public override void Initialize(AppManager appManager)
    {
        base.Initialize(appManager);
        MainCamera = Camera.Main;
    }

    protected override void OnFrameUpdate()
    {
        if (Object.IsActive && MainCamera.Exists() && MainCamera.Object.IsActive) MainCamera.GetFrustum(FrustumTestPlanes);
    }
}
