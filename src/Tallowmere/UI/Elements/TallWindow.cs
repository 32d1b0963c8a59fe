using System.Numerics;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>
/// The layout of windows that are higher than 9:16. The canvas of all screens grows with them: sheets stay in the middle, and what is anchored to an edge keeps to it.
/// </summary>
public static class TallWindow
{
    /// <summary>The distances from the upper and the lower edge that a window of 9:20 adds, for the notch and the system's bar of a phone.</summary>
    public const float Notch = 50, Foot = 40;

    /// <summary>The height that a window of 9:20 has more than one of 9:16.</summary>
    const float Most = 480;

    /// <summary>Returns 0 for a height of 9:16 or less, 1 for 9:20 and more.</summary>
    public static float ShareOf(float height) => Math.Clamp((height - Canvas.Size.Y) / Most, 0, 1);

    /// <summary>Keeps an object clear of the notch, or of the lower edge.</summary>
    public static SceneObject KeepClear(this SceneObject item, bool ofFoot = false) => ofFoot ? item.MoveEdges(Foot, Foot) : item.MoveEdges(-Notch, -Notch);

    /// <summary>Moves the edges of an object upwards, by so many units in a window of 9:20, and by less in a lower one.</summary>
    public static SceneObject MoveEdges(this SceneObject item, float upper, float lower)
    {
        item.Add<MovesInTallWindow>(m => (m.upper, m.lower) = (upper, lower));
        return item;
    }

    /// <summary>Makes a sheet of the usual size at the upper edge. What lies on it has the same place as on a canvas of the usual size.</summary>
    public static SceneObject Upper(this SceneObject screen, string name) => Sheet(screen, name, 1).KeepClear();

    /// <summary>The same at the lower edge.</summary>
    public static SceneObject Lower(this SceneObject screen, string name) => Sheet(screen, name, 0).KeepClear(ofFoot: true);

    static SceneObject Sheet(SceneObject screen, string name, float edge)
    {
        var sheet = new SceneObject(name, screen);
        (sheet.Transform.AnchorMin, sheet.Transform.AnchorMax) = (new(.5f, edge), new(.5f, edge));
        (sheet.Transform.Size, sheet.Transform.AnchoredPosition) = (Canvas.Size, new(0, Canvas.Size.Y * (.5f - edge)));
        return sheet;
    }
}

/// <summary>Makes its object as high as the view, but never lower than the canvas.</summary>
sealed class GrowsWithWindow : Component
{
    protected override void OnEnabled() => Grow();

    protected override void OnUpdate() => Grow();

    void Grow()
    {
        if (Camera.Showing(Object) is not { } camera) return;
        var height = Math.Max(camera.ViewSize.Y * Camera.CanvasUnits, Canvas.Size.Y);
        if (height != Transform.Size.Y) Transform.Size = Canvas.Size with { Y = height };
    }
}

/// <summary>Moves the upper and the lower edge of its object while the window is higher than 9:16.</summary>
sealed class MovesInTallWindow : Component
{
    [Cloned] internal float upper, lower;

    float share;

    protected override void OnEnabled() => Move();

    protected override void OnUpdate() => Move();

    void Move()
    {
        if (Camera.Showing(Object) is not { } camera) return;
        var now = TallWindow.ShareOf(camera.ViewSize.Y * Camera.CanvasUnits);
        if (now == share) return;
        var change = now - share;
        share = now;
        if (upper == lower) Transform.AnchoredPosition += new Vector2(0, upper * change);
        else (Transform.OffsetMin, Transform.OffsetMax) = (Transform.OffsetMin + new Vector2(0, lower * change), Transform.OffsetMax + new Vector2(0, upper * change));
    }
}
