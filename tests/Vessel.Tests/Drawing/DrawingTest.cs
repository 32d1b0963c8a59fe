using SkiaSharp;
using Vessel.Drawing;

namespace Vessel.Tests.Drawing;

/// <summary>The base of tests that draw a scene. It has a camera and a canvas, drawn at a tenth of its size, so that a pixel is ten units.</summary>
public abstract class DrawingTest : SceneTest
{
    protected const int Width = 108, Height = 192;

    protected DrawingTest()
    {
        Camera = Scene.Create("Camera").Add<Camera>();
        Sheet = Canvas.Make("Canvas").Object;
        Scene.Add(Sheet);
    }

    protected Camera Camera { get; }

    protected SceneObject Sheet { get; }

    protected Picture Box(Color color, float x = 0, float y = 0, float size = 200, SceneObject? parent = null)
    {
        var box = new SceneObject("box", parent ?? Sheet);
        box.Transform.Size = new(size, size);
        box.Transform.AnchoredPosition = new(x, y);
        return box.Add<Picture>(p => p.Tint = color);
    }

    /// <summary>Draws the scene and returns the colour at a position of the canvas, relative to its middle.</summary>
    protected Color ColorAt(float x, float y)
    {
        using var bitmap = new SKBitmap(Width, Height);
        using var canvas = new SKCanvas(bitmap);
        Scene.Draw(canvas, Width, Height);
        return bitmap.GetPixel((int)((540 + x) / 10), (int)((960 - y) / 10));
    }
}
