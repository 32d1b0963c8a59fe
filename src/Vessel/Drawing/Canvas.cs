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
