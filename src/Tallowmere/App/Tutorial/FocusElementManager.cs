using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>
/// Highlights one element at a time for tutorials. All else is dark and takes no touches. Calls back when the player has touched the
/// element.
/// </summary>
public class FocusElementManager : BaseManager
{
    /// <summary>The parent of the highlight's objects; active while something is in focus.</summary>
    public SceneObject? FocusContainer;

    /// <summary>Handles the focus if no element is given and the player can touch the whole screen.</summary>
    public FocusProxy? FocusProxyFullScreen;

    /// <summary>Handles the focus on a single element.</summary>
    public FocusProxy? FocusProxyElement;

    /// <summary>The default colour of the dark area.</summary>
    public Color ExteriorColorSpotlight = Color.Hex("#0c0618").WithAlpha(.78f);

    public FocusPointer? FocusPointer;

    readonly Dictionary<string, List<FocusElement>> focusElements = [];
    Action? callback;

    /// <summary>Whether the player can end the focus by a touch.</summary>
    public bool CanBeCompleted => callback is not null && FocusContainer is { IsActive: true }
        && (FocusProxyElement is { CanBeCompleted: true } || FocusProxyFullScreen is { CanBeCompleted: true });

    /// <summary>Hides the highlight. The base method is not called, so the manager never counts as initialised.</summary>
    public override void Initialize(AppManager appManager)
    {
        _appManager = appManager;
        FocusPointer?.HideAll();
        FocusContainer?.SetActive(false);
    }

    // ---- Registered elements ----

    public void Register(string id, FocusElement element)
    {
        if (!GetIsRegistered(id, element)) focusElements.Add(id, element);
    }

    public void UnRegister(string id, FocusElement element) => focusElements.GetValueOrDefault(id)?.Remove(element);

    public bool GetIsRegistered(string id, FocusElement element) => focusElements.GetValueOrDefault(id)?.Contains(element) == true;

    /// <summary>Returns the first active element; null if there is none.</summary>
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

    /// <summary>Highlights one element and darkens all else.</summary>
    /// <param name="id">The element's id; if null or empty, the player can touch the whole screen.</param>
    /// <param name="callback">Called once when the player has ended the focus. If null, the previous callback is kept.</param>
    /// <param name="style">The kind of pointer that is shown at the element.</param>
    /// <param name="orientation">On which side of the element an arrow is, or in which direction a finger moves.</param>
    /// <param name="offset">The distance from the element to the pointer, in units of the canvas.</param>
    /// <param name="allowTapAnywhere">Whether a touch of the dark area also ends the focus.</param>
    /// <param name="dragTime">Seconds for one movement of the finger.</param>
    /// <param name="dragDistance">The length of the finger's movement.</param>
    /// <param name="ignoreRaycast">Whether touches pass through the highlight to the objects behind it.</param>
    /// <param name="exteriorOverride">The colour of the dark area, with components from 0 to 255; all 0 for the default.</param>
    /// <param name="registerOnPointerDown">Whether a touch already counts when the finger is put down.</param>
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
            // Without a highlighted element, the dark layer would only block the player.
            Log<FocusElementManager>.Error("no focus element of id {0}", id);
            return;
        }
        FocusContainer?.SetActive(true);
    }

    /// <summary>Ends the focus without calling its callback.</summary>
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
