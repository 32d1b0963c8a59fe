using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>
/// Points the player at one thing at a time: all else lies in the dark, and takes no touches. Hears when the player has
/// done what was wanted.
/// </summary>
public class FocusElementManager : BaseManager
{
    /// <summary>All that lies above the screens while something is in focus.</summary>
    public SceneObject? FocusContainer;

    /// <summary>Makes the whole screen the thing to touch.</summary>
    public FocusProxy? FocusProxyFullScreen;

    public FocusProxy? FocusProxyElement;

    /// <summary>What lies around the light, unless somebody wants another colour.</summary>
    public Color ExteriorColorSpotlight = Color.Hex("#0c0618").WithAlpha(.78f);

    public FocusPointer? FocusPointer;

    readonly Dictionary<string, List<FocusElement>> focusElements = [];
    Action? callback;

    /// <summary>Whether a touch can end the focus.</summary>
    public bool CanBeCompleted => callback is not null && FocusContainer is { IsActive: true }
        && (FocusProxyElement is { CanBeCompleted: true } || FocusProxyFullScreen is { CanBeCompleted: true });

    /// <summary>Furnishes the layer of the focus. There is no more to it, so it never counts as initialised.</summary>
    public override void Initialize(AppManager appManager)
    {
        _appManager = appManager;
        FocusPointer?.HideAll();
        FocusContainer?.SetActive(false);
    }

    // ---- What can be in focus ----

    public void Register(string id, FocusElement element)
    {
        if (!GetIsRegistered(id, element)) focusElements.Add(id, element);
    }

    public void UnRegister(string id, FocusElement element) => focusElements.GetValueOrDefault(id)?.Remove(element);

    public bool GetIsRegistered(string id, FocusElement element) => focusElements.GetValueOrDefault(id)?.Contains(element) == true;

    /// <summary>The first that can be seen.</summary>
    public static FocusElement? GetActiveFocusElement(List<FocusElement>? elements)
    {
        foreach (var element in elements ?? [])
            if (element is { IsDestroyed: false, Object.IsActive: true }) return element;
        return null;
    }

    // ---- Focus ----

    public void FocusOnElement(FocusParams? focus, Action? callback, bool allowTapAnywhere = false)
    {
        if (focus is null) return;
        FocusOnElement(focus.ElementId, callback, focus.Style, focus.Orientation, focus.Offset, allowTapAnywhere || focus.TapAnywhere, focus.DragTime, focus.DragDistance,
            focus.IgnoreRaycast, focus.ScrimColor, focus.RegisterOnPointerDown);
        FocusPointer?.FingerDrag?.Before = focus.DragBefore;
        foreach (var (id, light) in focus.AlsoLit ?? [])
            if (GetActiveFocusElement(focusElements.GetValueOrDefault(id)) is { } element) FocusProxyElement?.AlsoLit.Add((element, light));
    }

    public void FocusOnElement(string? id, Action? callback, bool allowTapAnywhere) =>
        FocusOnElement(id, callback, FocusStyle.Spotlight, FocusOrientation.Up, Vector2.Zero, allowTapAnywhere, dragTime: 2, dragDistance: 300,
            ignoreRaycast: false, exteriorOverride: default, registerOnPointerDown: false);

    /// <summary>Leaves only one thing in the light.</summary>
    /// <param name="id">What it is; without one, a touch anywhere will do.</param>
    /// <param name="callback">Called once, when the player has touched what was wanted. Without one the last one stays.</param>
    /// <param name="style">What points at it.</param>
    /// <param name="orientation">On which side an arrow stands, or where a finger goes.</param>
    /// <param name="offset">From the element to the pointer, in units of the canvas.</param>
    /// <param name="allowTapAnywhere">Whether a touch of what lies in the dark will do, too.</param>
    /// <param name="dragTime">Seconds in which the finger goes its way.</param>
    /// <param name="dragDistance">How far it goes.</param>
    /// <param name="ignoreRaycast">Whether touches fall through the light to what really lies there.</param>
    /// <param name="exteriorOverride">Colour of the dark, from 0 to 255; all 0 for the usual one.</param>
    /// <param name="registerOnPointerDown">Whether a touch counts when it begins.</param>
    public void FocusOnElement(string? id, Action? callback, FocusStyle style, FocusOrientation orientation, Vector2 offset, bool allowTapAnywhere,
        float dragTime, float dragDistance, bool ignoreRaycast, Color exteriorOverride, bool registerOnPointerDown)
    {
        this.callback = callback ?? this.callback;
        FocusProxyElement?.Object.SetActive(false);
        FocusPointer?.Object.SetActive(false);
        FocusProxyFullScreen?.Object.SetActive(false);

        if (string.IsNullOrEmpty(id))
            FocusProxyFullScreen?.SetupFocusElement(null, OnFocusComplete, Color.Clear, allowTapAnywhere, ignoreRaycast, registerOnPointerDown);
        else if (GetActiveFocusElement(focusElements.GetValueOrDefault(id)) is { } element)
        {
            var color = exteriorOverride == default ? ExteriorColorSpotlight
                : new(exteriorOverride.R / 255, exteriorOverride.G / 255, exteriorOverride.B / 255, exteriorOverride.A / 255);
            FocusProxyElement?.SetupFocusElement(element, OnFocusComplete, color, allowTapAnywhere, ignoreRaycast, registerOnPointerDown);
            FocusPointer?.SetupPointer(element.Area, style, orientation, offset, dragTime, dragDistance);
        }
        else
        {
            // Darkness without a light would only lock the player out.
            Log<FocusElementManager>.Error("no focus element of id {0}", id);
            return;
        }
        FocusContainer?.SetActive(true);
    }

    /// <summary>Ends the focus. Whoever waited for it hears nothing.</summary>
    public void CleanUpFocus()
    {
        FocusProxyElement?.CleanupFocus();
        FocusProxyFullScreen?.CleanupFocus();
        FocusContainer?.SetActive(false);
        callback = null;
    }

    public void OnFocusComplete()
    {
        var callback = this.callback;
        CleanUpFocus();
        callback?.Invoke();
    }
}
