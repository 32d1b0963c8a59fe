using System.Numerics;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.App.Tutorial;

/// <summary>Stands for what is in focus: a window in the dark that lies over it and takes its touches, or the whole screen.</summary>
public sealed class FocusProxy : Component
{
    public FocusProxyArea? FocusArea;

    /// <summary>What lies in the dark.</summary>
    public FocusProxyExterior[] Exteriors = [];

    /// <summary>The window; the whole screen needs none.</summary>
    public Transform? Spotlight;

    /// <summary>What is seen of the window, and takes the touches.</summary>
    public Picture? SpotlightImage;

    /// <summary>How much larger the window is than what it shows.</summary>
    public Vector2 SpotlightPadding;

    /// <summary>What else is seen through the dark, and how well.</summary>
    public readonly List<(FocusElement Element, float Light)> AlsoLit = [];

    FocusElement? focusElement;
    Action? callback;

    /// <summary>The element that the player is being shown; null when there is none.</summary>
    public FocusElement? Element => focusElement;

    /// <summary>When the player last touched the dark, in real time.</summary>
    public double MissedAt { get; private set; } = double.NegativeInfinity;

    /// <summary>Whether there is anything to touch that ends the focus.</summary>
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

    /// <summary>Lays the window over the element.</summary>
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
