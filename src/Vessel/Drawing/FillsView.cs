using System.Numerics;

namespace Vessel.Drawing;

/// <summary>Keeps its object's rectangle over all that the camera shows, also beside the canvas in a wide window.</summary>
public sealed class FillsView : Component
{
    /// <summary>Whether it takes the size alone, and leaves its object where it is: for a backdrop that moves along with its screen.</summary>
    public bool KeepsPlace;

    protected override void OnEnabled() => Fit();

    protected override void OnUpdate() => Fit();

    /// <summary>The size in which it fills the view, in hundredths: pictures that were painted ahead in that size have to fit exactly.</summary>
    internal static Vector2 SizeIn(Camera camera, Vector3 scale)
    {
        var size = camera.ViewSize / new Vector2(scale.X, scale.Y);
        return new(MathF.Round(size.X, 2), MathF.Round(size.Y, 2));
    }

    void Fit()
    {
        var camera = Camera.Showing(Object);
        var scale = Transform.Scale;
        if (camera is null || scale.X == 0 || scale.Y == 0) return;
        Transform.Size = SizeIn(camera, scale);
        if (KeepsPlace) return;
        var middle = camera.Transform.Position;
        Transform.Position = new Vector3(middle.X, middle.Y, Transform.Position.Z);
    }
}
