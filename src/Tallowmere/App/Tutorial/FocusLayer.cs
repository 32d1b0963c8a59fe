/*
 * Builds the objects that darken the screen and catch touches around a highlighted element, and
 * wires them to a FocusElementManager. The dark picture lies outside the container that the
 * manager switches on and off, and takes its shape from the element's proxy. Inside the container
 * are two invisible proxies, one for the whole screen and one for a single element, and the
 * visible pointer. A touch goes from a FocusProxyArea to its proxy, whose callback leads back to
 * the manager.
 */
using System.Numerics;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.App.Tutorial;

/// <summary>Builds the layer that highlights elements for tutorials. It lies above screens and popups, and below tooltips.</summary>
static class FocusLayer
{
    const float Far = 8000;   // beyond the edges of any window

    public static FocusElementManager Make(SceneObject parent)
    {
        var layer = parent.Fill("Focus");
        var night = layer.Fill("Night");
        night.Add<FillsView>();
        var container = layer.Fill("Container");
        container.SetActive(false);   // activated when something is in focus
        var touches = container.Fill("Touches");
        touches.Add<CanvasGroup>(g => g.Alpha = 0);   // invisible, because Darkness draws the whole dark area
        var element = Element(touches);
        night.Add<Darkness>(d => (d.Proxy, d.CatchesPointer) = (element, false));
        return layer.Add<FocusElementManager>(m =>
            (m.FocusContainer, m.FocusProxyFullScreen, m.FocusProxyElement, m.FocusPointer) = (container, FullScreen(touches), element, Pointer(container)));
    }

    static FocusProxy FullScreen(SceneObject parent)
    {
        var screen = parent.Fill("Full screen").Show(Art.Glow, catches: true);
        screen.Add<FillsView>();
        var proxy = screen.Add<FocusProxy>(p => p.SpotlightImage = screen.Get<Picture>());
        // FocusArea stays null here, because this proxy is set up without an element to hand to
        // it. A press then does nothing, and the click ends the focus.
        TakeTouches(screen, proxy);
        return proxy;
    }

    static FocusProxy Element(SceneObject parent)
    {
        var element = parent.Fill("Element");
        var spotlight = element.Box("Spotlight", 0, 0, 200, 200);
        var window = spotlight.Fill("Window").Show(Art.Glow, catches: true);
        // With a padding of 44, an element of 100 by 60 gets a window of 144 by 104, unless it has
        // its own padding.
        var proxy = element.Add<FocusProxy>(p =>
        {
            (p.Spotlight, p.SpotlightImage, p.SpotlightPadding) = (spotlight.Transform, window.Get<Picture>(), new(44));
            // The side panels are only as high as the window, so the upper and lower ones are
            // twice as wide to cover the corners, too.
            p.Exteriors =
            [
                Panel(spotlight, FocusProxyExteriorType.Left, new(0, .5f), new(Far, 200)),
                Panel(spotlight, FocusProxyExteriorType.Right, new(1, .5f), new(Far, 200)),
                Panel(spotlight, FocusProxyExteriorType.Top, new(.5f, 1), new(2 * Far, Far)),
                Panel(spotlight, FocusProxyExteriorType.Bottom, new(.5f, 0), new(2 * Far, Far)),
            ];
        });
        proxy.FocusArea = TakeTouches(window, proxy);
        return proxy;
    }

    static FocusProxyArea TakeTouches(SceneObject window, FocusProxy proxy) => window.Add<FocusProxyArea>(a =>
    {
        // Both events are bound, and the proxy decides which one counts. Its callback runs once,
        // so a press and the click after it cannot end the focus twice.
        a.Clicked.Bind(proxy, nameof(proxy.OnClick));
        a.Pressed.Bind(proxy, nameof(proxy.OnPointerDown));
    });

    /// <summary>Creates a panel of the dark area, which adjoins one side of the highlight.</summary>
    static FocusProxyExterior Panel(SceneObject spotlight, FocusProxyExteriorType side, Vector2 edge, Vector2 size)
    {
        // The pivot mirrors the edge, so that the panel grows outwards: the left one has edge (0,
        // .5) and pivot (1, .5).
        var panel = spotlight.Box($"{side}", 0, 0, 0, 0).At(edge.X, edge.Y);
        (panel.Transform.Pivot, panel.Transform.Size) = (Vector2.One - edge, size);
        panel.Add<Picture>();
        return panel.Add<FocusProxyExterior>(p => (p.RectTransform, p.Image, p.ExteriorType) = (panel.Transform, panel.Get<Picture>(), side));
    }

    static FocusPointer Pointer(SceneObject parent)
    {
        var pointer = parent.Box("Pointer", 0, 0, 0, 0);
        var finger = pointer.Box("Finger", 0, 0, 0, 0);
        var drag = finger.Add<FocusPointerDrag>();
        finger.Box("Wisp", 0, 0, 0, 0).Add<Wisp>(w => (w._finger, w.CatchesPointer) = (drag, false));
        return pointer.Add<FocusPointer>(p =>
        {
            // The angles suit a picture that points left when it is not turned.
            p.ArrowUp = Arrow("Up", -90);
            p.ArrowDown = Arrow("Down", 90);
            p.ArrowLeft = Arrow("Left", 0);
            p.ArrowRight = Arrow("Right", 180);
            p.FingerDrag = drag;
        });

        SceneObject Arrow(string name, float angle)
        {
            // FocusPointer places an arrow by this outer size: beside a target 200 wide, its
            // centre is (200 + 132) / 2 = 166 from the target's. The narrower face leaves a gap of
            // 8.
            var arrow = pointer.Box(name, 0, 0, 132, 132);
            var face = arrow.Box("Face", 0, 0, 116, 122).Show(Art.Round(Theme.GoldTop, Theme.GoldLow));
            face.Box("Head", 0, 3, 62, 62).Show(Art.Back, Theme.LitBrown).Transform.LocalAngle = angle;
            return arrow;
        }
    }
}
