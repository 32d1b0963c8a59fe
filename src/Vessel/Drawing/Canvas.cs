using System.Numerics;

namespace Vessel.Drawing;

/// <summary>The area of 1080 × 1920 units in which screens are laid out. The window always shows all of it.</summary>
public sealed class Canvas : Component
{
    public static readonly Vector2 Size = new(1080, 1920);

    /// <summary>The camera that shows the canvas; null for the main one.</summary>
    public Camera? Camera;

    /// <summary>Whether anything on the canvas can be pressed.</summary>
    public bool AcceptsInput = true;

    /// <summary>The camera that shows the canvas: its own, or the main one. Null if there is none.</summary>
    public Camera? ViewedBy => Camera.OrNull() ?? Object.Scene?.MainCamera;

    /// <summary>Whether no other canvas contains this one.</summary>
    public bool IsRoot => Object.Parent?.GetAbove<Canvas>() is null;

    /// <summary>Creates an object with a canvas, outside any scene or as a child of a parent.</summary>
    public static Canvas Make(string name, SceneObject? parent = null)
    {
        var item = new SceneObject(name, parent);
        item.Transform.Size = Size;
        item.Transform.LocalScale = new(1 / Drawing.Camera.CanvasUnits);
        return item.Add<Canvas>();
    }
}
