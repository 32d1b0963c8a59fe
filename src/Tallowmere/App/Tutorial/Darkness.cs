using System.Numerics;
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.App.Tutorial;

/// <summary>
/// The dark layer around the highlighted element, with a lit window over the element. It fades in and out, and the window moves smoothly from
/// one element to the next. The rings around the window swell once when the player touches the dark. Touches are handled by the panels of the
/// focus, which are invisible because there would be gaps between them.
/// </summary>
public sealed class Darkness : Visual
{
    const float Radius = 56;         // of the window's corners
    const float FollowRate = 13;     // how fast the window follows the element, per second
    const float RingGap = 16;        // the distance between two rings around the window
    const float LitRadius = 30;      // of the corners of other lit elements
    const float SwellSeconds = .4f;
    const float Swelling = 22;       // how far the rings move outwards when they swell
    static readonly Vector2 wide = new(260);   // how much larger the window is at first

    /// <summary>The candle light around the window.</summary>
    static readonly Sprite light = new(400, 400, static (canvas, size) =>
    {
        using var shine = SKShader.CreateRadialGradient(new(size.Width / 2, size.Height / 2), size.Width / 2,
            [Theme.Candle.WithAlpha(.62f), Theme.Candle.WithAlpha(.3f), Theme.Candle.WithAlpha(.08f), Theme.Candle.WithAlpha(0)], [0, .45f, .75f, 1], SKShaderTileMode.Clamp);
        canvas.DrawRect(SKRect.Create(size), Brush.Shade(shine));
    });

    public FocusProxy? Proxy;

    readonly SKRoundRect all = new(), window = new(), ring = new(), lit = new();
    SKPath? pointed;
    SKRect pointedArea;
    Vector2 middle;   // the centre of the window, relative to that of the layer
    Vector2 size;     // of the window
    Color color;
    float depth;

    protected override void OnUpdate()
    {
        var share = 1 - MathF.Exp(-FollowRate * Scene.Clock.UnscaledDelta);
        if (Proxy is { Spotlight: { } spotlight, Object.IsActive: true, Exteriors: [{ Image: { } panel }, ..] })
        {
            var goal = Transform.ToLocal(spotlight.Position);
            if (depth == 0) (middle, size) = (new(goal.X, goal.Y), spotlight.Size + wide);
            color = panel.Tint;
            middle = Vector2.Lerp(middle, new(goal.X, goal.Y), share);
            size = Vector2.Lerp(size, spotlight.Size, share);
            depth = float.Lerp(depth, 1, share);
        }
        else depth = depth < .01f ? 0 : float.Lerp(depth, 0, 1.5f * share);
        Tint = Color.White.WithAlpha(depth);
    }

    protected override void Draw(Painter painter)
    {
        var canvas = painter.Canvas;
        var area = SKRect.Create(painter.Width / 2 + middle.X - size.X / 2, painter.Height / 2 - middle.Y - size.Y / 2, size.X, size.Y);
        var missed = (float)Math.Clamp((Scene.Clock.RealTime - (Proxy?.MissedAt ?? 0)) / SwellSeconds, 0, 1);
        var swelling = Swelling * MathF.Sin(missed * MathF.PI);
        all.SetRect(painter.Area);
        window.SetRect(area, Radius, Radius);
        canvas.Save();
        foreach (var (element, light) in Proxy?.AlsoLit ?? [])
        {
            if (!element.Exists()) continue;
            var paint = light < 1 ? painter.Fill(color.WithAlpha(color.A * (1 - light))) : null;
            if (element.PointedEnds > 0)
            {
                var outline = Pointed(AreaOf(element.Area, painter), element.PointedEnds);
                if (paint is not null) canvas.DrawPath(outline, paint);
                canvas.ClipPath(outline, SKClipOperation.Difference, antialias: true);
                continue;
            }
            lit.SetRect(AreaOf(element.Area, painter), LitRadius, LitRadius);
            if (paint is not null) canvas.DrawRoundRect(lit, paint);
            canvas.ClipRoundRect(lit, SKClipOperation.Difference, antialias: true);
        }
        canvas.DrawRoundRectDifference(all, window, painter.Fill(color));
        canvas.Restore();

        canvas.Save();
        canvas.ClipRoundRect(window, SKClipOperation.Difference, antialias: true);
        canvas.Translate(area.MidX, area.MidY);
        canvas.Scale((area.Width + 360) / light.Size.X, (area.Height + 360) / light.Size.Y);
        painter.Draw(light, 0, 0, 1);
        canvas.Restore();

        var breath = 1 + .22f * MathF.Sin((float)(Scene.Clock.RealTime % 60) * MathF.Tau / 3);
        for (var i = 0; i < 3; i++)
        {
            var gap = i * RingGap * breath + swelling;
            ring.SetRect(SKRect.Inflate(area, gap, gap), Radius + gap, Radius + gap);
            canvas.DrawRoundRect(ring, painter.Stroke(Theme.GoldTop.WithAlpha(.85f - i * .3f), 7 - i));
        }
    }

    /// <summary>Returns the outline of an area with pointed ends, cached until the area changes.</summary>
    SKPath Pointed(SKRect area, float ends)
    {
        if (pointed is not null && pointedArea == area) return pointed;
        pointed?.Dispose();
        pointedArea = area;
        var point = area.Height * ends;
        return pointed = Art.Shape((area.Left + point, area.Top), (area.Right - point, area.Top), (area.Right, area.MidY),
            (area.Right - point, area.Bottom), (area.Left + point, area.Bottom), (area.Left, area.MidY));
    }

    /// <summary>Returns the area of a transform in the coordinates of this drawing.</summary>
    SKRect AreaOf(Transform place, Painter painter)
    {
        Span<Vector3> corners = stackalloc Vector3[4];
        place.GetWorldCorners(corners);
        var (lowerLeft, upperRight) = (Transform.ToLocal(corners[0]), Transform.ToLocal(corners[2]));
        return new(painter.Width / 2 + lowerLeft.X, painter.Height / 2 - upperRight.Y, painter.Width / 2 + upperRight.X, painter.Height / 2 - lowerLeft.Y);
    }

    protected override void OnDestroyed()
    {
        pointed?.Dispose();
        lit.Dispose();
        all.Dispose();
        window.Dispose();
        ring.Dispose();
    }
}
