using Tallowmere.App;
using Vessel;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.Motion;

namespace Tallowmere.UI.Elements;

/// <summary>Darkens what lies behind a popup, and takes the presses beside it.</summary>
public sealed class UIScrim : Component, IPointerClick
{
    const float Seconds = 1;

    public CanvasGroup? CanvasGroup;

    /// <summary>How much of what lies behind it is lost.</summary>
    public float Darkness = .7f;

    /// <summary>Whether a press beside the popup counts. Off, it only falls on nothing.</summary>
    public bool ClosesOnClick = true;

    [Cloned] internal bool _hidden;
    Action? onClick;
    AppManager appManager = AppManager.singleton;   // OnEnabled comes before Init

    public bool IsPersistent { get; private set; }

    public void Init(AppManager appManager, Action onClick, bool isPersistent) =>
        (this.appManager, this.onClick, IsPersistent) = (appManager, onClick, isPersistent);

    /// <summary>Darkens again after it was hidden.</summary>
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
