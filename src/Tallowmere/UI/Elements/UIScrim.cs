using Tallowmere.App;
using Vessel;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.Motion;

namespace Tallowmere.UI.Elements;

/// <summary>The dark layer behind a popup. It receives the presses beside the popup, which usually close it.</summary>
public sealed class UIScrim : Component, IPointerClick
{
    const float Seconds = 1;

    public CanvasGroup? CanvasGroup;

    /// <summary>The opacity of the layer when it is shown, from 0 to 1.</summary>
    public float Darkness = .7f;

    /// <summary>Whether a press on the layer calls the popup's handler. If not, the press is ignored.</summary>
    public bool ClosesOnClick = true;

    [Cloned] internal bool _hidden;
    Action? onClick;
    AppManager appManager = AppManager.singleton;   // set here because OnEnabled runs before Init

    /// <summary>Whether the popup is kept when it closes, not destroyed.</summary>
    public bool IsPersistent { get; private set; }

    public void Init(AppManager appManager, Action onClick, bool isPersistent) =>
        (this.appManager, this.onClick, IsPersistent) = (appManager, onClick, isPersistent);

    /// <summary>Fades the layer in again after it was hidden.</summary>
    public void Show()
    {
        if (!_hidden || !CanvasGroup.Exists()) return;
        _hidden = false;
        CanvasGroup.Alpha = 0;
        Object.SetActive(true);
        CanvasGroup.FadeTo(Darkness, Seconds);
    }

    public Tween? Hide()
    {
        if (!CanvasGroup.Exists()) return null;
        _hidden = true;
        return CanvasGroup.FadeTo(0, Seconds);
    }

    public void HideImmediate()
    {
        _hidden = true;
        if (CanvasGroup.Exists()) CanvasGroup.Alpha = 0;
        Object.SetActive(false);
    }

    public void OnScrimClicked() => onClick?.Invoke();

    public void OnPointerClick(PointerEvent e)
    {
        if (ClosesOnClick) OnScrimClicked();
    }

    protected override void OnEnabled() => appManager.UIManager.RegisterScrim(this);

    protected override void OnDisabled() => appManager.UIManager.UnRegisterScrim(this);
}
