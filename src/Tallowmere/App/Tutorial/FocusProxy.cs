using System.Numerics;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.App.Tutorial;

/// <summary>Highlights an element by a window in the dark area that forwards touches to it, or takes touches on the whole screen.</summary>
public sealed class FocusProxy : Component
{
    public FocusProxyArea? FocusArea;

    /// <summary>The panels of the dark area around the window.</summary>
    public FocusProxyExterior[] Exteriors = [];

    /// <summary>The window; null if the proxy covers the whole screen.</summary>
    public Transform? Spotlight;

    /// <summary>The image of the window, which catches the touches.</summary>
    public Picture? SpotlightImage;

    /// <summary>How much wider and higher the window is than the element, by default.</summary>
    public Vector2 SpotlightPadding;

    /// <summary>Other elements that are visible through the dark area, with their brightness from 0 to 1.</summary>
    public readonly List<(FocusElement Element, float Light)> AlsoLit = [];

    FocusElement? focusElement;
    Action? callback;

    /// <summary>The highlighted element; null if there is none.</summary>
    public FocusElement? Element => focusElement;

    /// <summary>When the player last touched the dark area, on the real-time clock of the scene.</summary>
    public double MissedAt { get; private set; } = double.NegativeInfinity;

    /// <summary>Whether the player can end the focus by a touch.</summary>
    public bool CanBeCompleted => Object.IsActive && (SpotlightImage is { CatchesPointer: true } && EndsByTouch || Array.Exists(Exteriors, static panel => panel.CanBeTapped));

    bool EndsByTouch => Spotlight is null || focusElement is { IsDestroyed: false, Object.IsActive: true, EndsByTouch: true };

    public void SetupFocusElement(FocusElement? element, Action callback, Color color, bool allowTapAnywhere, bool ignoreRaycast, bool registerOnPointerDown)
    {
        CleanupFocus();
        AlsoLit.Clear();
        Object.SetActive(true);
        this.callback = callback;
        if (SpotlightImage is { } image)
        {
            image.CatchesPointer = !ignoreRaycast;
            image.Tint = color.WithAlpha(color.A > 0 ? 1 : color.A);
        }
        if (element is null) return;

        focusElement = element;
        SizeAndPosition();
        foreach (var panel in Exteriors)
        {
            panel.SetColor(color);
            panel.SetCallback(allowTapAnywhere ? callback : null);
        }
        element.OnFocusStart(this);
        FocusArea?.SetupFocusElement(element, registerOnPointerDown);
    }

    /// <summary>Places the window over the element.</summary>
    public void SizeAndPosition()
    {
        if (Spotlight is null || !focusElement.Exists()) return;
        Spotlight.LocalPosition = Vector3.Zero;
        UIUtils.SizeAndPositionRect(Spotlight, focusElement.Area);
        Spotlight.Size += focusElement.OverrideSpotlightPadding is { X: >= 0, Y: >= 0 } own ? own : SpotlightPadding;
        foreach (var panel in Exteriors) panel.SetPosition(Spotlight);
    }

    public void CleanupFocus()
    {
        if (focusElement.Exists()) focusElement.OnFocusEnd();
        focusElement = null;
        foreach (var panel in Exteriors) panel.SetCallback(null);
    }

    // ---- Touches ----

    /// <summary>Ends the focus by calling its callback, but only once.</summary>
    public void OnFocus() => UIElement.CallOnce(ref callback);

    public void OnClick()
    {
        if (focusElement is not { ForwardTouchEvents: true }) OnFocus();
    }

    public void OnMissed() => MissedAt = Scene.Clock.RealTime;

    public void OnPointerDown()
    {
        if (focusElement is { RegisterOnPointerDown: true, ForwardTouchEvents: false }) OnFocus();
    }
}
