using System.Numerics;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>
/// Adapts screens to windows that are taller than 9:16. Screens become as tall as the window: sheets stay in the middle, and objects that are
/// anchored to an edge stay at that edge.
/// </summary>
public static class TallWindow
{
    /// <summary>How far objects move away from the upper edge in a window of 9:20, to keep clear of a phone's notch.</summary>
    public const float Notch = 50;

    /// <summary>How far objects move away from the lower edge in a window of 9:20, to keep clear of a phone's navigation bar.</summary>
    public const float Foot = 40;

    /// <summary>The difference in height between a window of 9:20 and one of 9:16.</summary>
    const float Most = 480;

    /// <summary>Converts a canvas height to a share: 0 for a window of 9:16 or shorter, 1 for 9:20 or taller.</summary>
    public static float ShareOf(float height) => Math.Clamp((height - Canvas.Size.Y) / Most, 0, 1);

    /// <summary>Keeps an object clear of the notch, or of the lower edge.</summary>
    public static SceneObject KeepClear(this SceneObject item, bool ofFoot = false) => ofFoot ? item.MoveEdges(Foot, Foot) : item.MoveEdges(-Notch, -Notch);

    /// <summary>Moves the edges of an object upwards by these distances in a window of 9:20, and by a share of them in a shorter window.</summary>
    public static SceneObject MoveEdges(this SceneObject item, float upper, float lower)
    {
        item.Add<MovesInTallWindow>(m => (m.upper, m.lower) = (upper, lower));
        return item;
    }

    /// <summary>
    /// Adds a container of the usual canvas size to a screen, anchored to the window's upper edge. Children have the same positions in it as on a canvas
    /// of 9:16.
    /// </summary>
    public static SceneObject Upper(this SceneObject screen, string name) => Sheet(screen, name, 1).KeepClear();

    /// <summary>Adds the same container as <see cref="Upper"/>, but anchored to the lower edge.</summary>
    public static SceneObject Lower(this SceneObject screen, string name) => Sheet(screen, name, 0).KeepClear(ofFoot: true);

    static SceneObject Sheet(SceneObject screen, string name, float edge)
    {
        var sheet = new SceneObject(name, screen);
        (sheet.Transform.AnchorMin, sheet.Transform.AnchorMax) = (new(.5f, edge), new(.5f, edge));
        (sheet.Transform.Size, sheet.Transform.AnchoredPosition) = (Canvas.Size, new(0, Canvas.Size.Y * (.5f - edge)));
        return sheet;
    }
}

/// <summary>Makes its object as tall as the window, but never shorter than 1920 canvas units.</summary>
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

/// <summary>Moves the upper and the lower edge of its object while the window is taller than 9:16.</summary>
sealed class MovesInTallWindow : Component
{
    [Cloned] internal float upper;   // how far the upper edge moves in a window of 9:20
    [Cloned] internal float lower;   // the same for the lower edge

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
