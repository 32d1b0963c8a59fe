using System.Numerics;

namespace Vessel.Drawing;

/// <summary>A sheet of 1080 × 1920 units on which screens are laid out. It always fits into the window as a whole.</summary>
public sealed class Canvas : Component
{
    public static readonly Vector2 Size = new(1080, 1920);

    /// <summary>The camera that shows it; null for the main one.</summary>
    public Camera? Camera;

    /// <summary>Whether anything on it can be pressed.</summary>
    public bool AcceptsInput = true;

    public Camera? ViewedBy => Camera.OrNull() ?? Object.Scene?.MainCamera;

    /// <summary>Whether it lies on no other canvas.</summary>
    public bool IsRoot => Object.Parent?.GetAbove<Canvas>() is null;

    /// <summary>Makes an object with a canvas, outside any scene or below a parent.</summary>
    public static Canvas Make(string name, SceneObject? parent = null)
    {
        var sheet = new SceneObject(name, parent);
        sheet.Transform.Size = Size;
        sheet.Transform.LocalScale = new(1 / Drawing.Camera.CanvasUnits);
        return sheet.Add<Canvas>();
    }
}

/// <summary>Fades its object and everything below it, and says whether they take part in input.</summary>
public sealed class CanvasGroup : Component
{
    public float Alpha = 1;

    /// <summary>Whether buttons and the like below it can be used. Where not, they look it.</summary>
    public bool Interactable = true;

    /// <summary>Whether anything below it catches the pointer; if not, presses fall through to what lies behind.</summary>
    public bool CatchesPointer = true;
}

/// <summary>Hides what is below its object where it reaches out of the object's rectangle.</summary>
public sealed class Mask : Component
{
    /// <summary>Radius of the rounded corners.</summary>
    public float Radius;
}

/// <summary>Below its object, world z decides what is drawn on top, whatever the parents: the smallest z.</summary>
public sealed class DepthSorted : Component;

/// <summary>Keeps its object's rectangle over all that the camera shows, also beside the canvas in a wide window.</summary>
public sealed class FillsView : Component
{
    protected override void OnEnabled() => Fit();

    protected override void OnUpdate() => Fit();

    void Fit()
    {
        var camera = Camera.Showing(Object);
        var scale = Transform.Scale;
        if (camera is null || scale.X == 0 || scale.Y == 0) return;
        Transform.Size = camera.ViewSize / new Vector2(scale.X, scale.Y);
        var middle = camera.Transform.Position;
        Transform.Position = new Vector3(middle.X, middle.Y, Transform.Position.Z);
    }
}
