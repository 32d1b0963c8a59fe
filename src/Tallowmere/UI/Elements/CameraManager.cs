using System.Numerics;
using Tallowmere.App;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>Provides the main camera and its view frustum.</summary>
public class CameraManager : BaseManager
{
    public static Camera? MainCamera { get; private set; }

    /// <summary>The six planes of the main camera's view frustum, updated in every frame.</summary>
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
