using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Start;

/// <summary>The windows of the town behind the title. They light up from the left edge of the view to the right.</summary>
sealed class TownWindows : Component
{
    /// <summary>The largest distance from the middle at which a window can be visible.</summary>
    const float FarthestSeen = 1900;

    /// <summary>The share of the progress in which a window becomes fully lit.</summary>
    const float Softness = .05f;

    readonly List<(Picture Picture, float X, float Light)> windows = [];

    /// <summary>Lights a share of the windows, from 0 to 1.</summary>
    public void Light(float share)
    {
        var view = Transform.Size.X;
        foreach (var (window, x, light) in windows)
        {
            var threshold = Math.Clamp(x / view + .5f, 0, 1) * (1 - Softness);
            window.Tint = Color.White.WithAlpha(light * Math.Clamp((share - threshold) / Softness, 0, 1));
        }
    }

    protected override void OnCreated()
    {
        foreach (var (x, y, width, light) in Town.Windows)
            if (Math.Abs(x) < FarthestSeen)
                windows.Add((Object.Box("Window", x, y, width, width * 29 / 20).Show(Town.Window).Get<Picture>()!, x, light));
        Light(0);
    }
}
