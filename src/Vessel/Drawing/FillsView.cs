using System.Numerics;

namespace Vessel.Drawing;

/// <summary>Keeps its object's rectangle over all that the camera shows, also beside the canvas in a wide window.</summary>
public sealed class FillsView : Component
{
    /// <summary>Whether it takes the size alone, and leaves its object where it is: for a backdrop that moves along with its screen.</summary>
    public bool KeepsPlace;

    protected override void OnEnabled() => Fit();

    protected override void OnUpdate() => Fit();

    void Fit()
    {
        var camera = Camera.Showing(Object);
        var scale = Transform.Scale;
        if (camera is null || scale.X == 0 || scale.Y == 0) return;
        Transform.Size = camera.ViewSize / new Vector2(scale.X, scale.Y);
        if (KeepsPlace) return;
        var middle = camera.Transform.Position;
        Transform.Position = new Vector3(middle.X, middle.Y, Transform.Position.Z);
    }
}
