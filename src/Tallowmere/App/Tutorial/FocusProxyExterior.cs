using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using Vessel.Input;

namespace Tallowmere.App.Tutorial;

/// <summary>On which side of the highlight a panel lies.</summary>
public enum FocusProxyExteriorType { Left, Right, Top, Bottom }

/// <summary>A panel of the dark area around the highlighted element. It blocks touches of the objects behind it.</summary>
public sealed class FocusProxyExterior : Component, IPointerClick
{
    public Transform? RectTransform;
    public Visual? Image;
    public FocusProxyExteriorType ExteriorType;
    Action? callback;

    /// <summary>Whether a touch of the panel ends the focus.</summary>
    public bool CanBeTapped => callback is not null;

    public void SetColor(Color color)
    {
        if (Image is not null) Image.Tint = color;
    }

    public void SetCallback(Action? callback) => this.callback = callback;

    /// <summary>Makes the panels to the left and right as high as the highlight. Those above and below always cover the full width.</summary>
    public void SetPosition(Transform spotlight)
    {
        if (ExteriorType is not (FocusProxyExteriorType.Left or FocusProxyExteriorType.Right)) return;
        var panel = RectTransform ?? Transform;
        panel.Size = panel.Size with { Y = spotlight.Size.Y };
    }

    public void OnFocus() => UIElement.CallOnce(ref callback);

    public void OnClick() => OnFocus();

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        if (CanBeTapped) OnClick();
        else Object.GetAbove<FocusProxy>()?.OnMissed();
    }
}
