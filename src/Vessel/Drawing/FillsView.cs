using System.Numerics;

namespace Vessel.Drawing;

/// <summary>Resizes its object's rectangle so that it covers everything that the camera shows, also beside the canvas in a wide window.</summary>
public sealed class FillsView : Component
{
    /// <summary>Whether only the size is changed, not the position: for a backdrop that moves with its screen.</summary>
    public bool KeepsPlace;

    protected override void OnEnabled() => Fit();

    protected override void OnUpdate() => Fit();

    /// <summary>
    /// Returns the size with which an object of a certain scale covers the view. It is rounded to hundredths, so that rasters that were painted
    /// in advance in that size fit exactly.
    /// </summary>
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
