using System.Globalization;
using System.Numerics;
using Tallowmere.App;
using Tallowmere.App.Tutorial;
using Tallowmere.Progress.Items;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>The button of a power-up, which shows how many the player has, and whether it is locked or chosen.</summary>
public sealed class PowerupActionButtonController : GameActionButtonController
{
    const float ChosenSize = 1.2f;

    [Cloned] internal SceneObject? _activeView, _disabledView, _body;
    [Cloned] internal ItemIconLabel? _itemIconLabel, _itemIconLabelLocked;
    [Cloned] internal Color _dimColor = new(.5f, .5f, .5f);

    /// <summary>Makes the button known to tutorials, under the name of its item.</summary>
    public FocusElement? FocusElement;

    Action<PowerupActionButtonController>? callback;
    AppManager appManager = AppManager.singleton;
    Vector3 initialScale = Vector3.One;

    /// <summary>The power-up that can be used here; null while it is locked.</summary>
    public PowerupItem? PowerUp { get; private set; }

    /// <summary>The picture behind the icon.</summary>
    public Sprite Face { set => _activeView?.Get<Picture>()?.Sprite = value; }

    protected override void OnStart()
    {
        if (_body is not null) initialScale = _body.Transform.LocalScale;
    }

    /// <summary>Shakes the button. Called when a locked power-up was pressed.</summary>
    public void ShakeSideways()
    {
        if (_body.Exists()) WordRibbon.ShakeSideways(_body.Transform);
    }

    /// <summary>Briefly enlarges the button, to draw attention to it.</summary>
    internal void Swell()
    {
        if (_activeView?.Transform is { } view && !Scene.Tweens.IsRunning(view)) view.PunchScale(new(.2f), .5f, vibrato: 0);
    }

    /// <summary>Shows a power-up that can be used.</summary>
    public void Setup(PowerupItem item, int amount, Action<PowerupActionButtonController> callback, AppManager appManager)
    {
        (PowerUp, this.callback, actionName) = (item, callback, item.GameAction ?? "");
        this.appManager = appManager;
        ChangeFocusId(item.Name);
        Show(locked: false);
        _itemIconLabel?.Setup(Things.IconOf(item.Icon), amount.ToString(CultureInfo.InvariantCulture), Theme.Cream);
        Highlight(Color.White, 1);
    }

    /// <summary>Shows a power-up that the player has not unlocked yet.</summary>
    public void SetupLocked(Item item, Action<PowerupActionButtonController> callback)
    {
        (PowerUp, this.callback) = (null, callback);
        Show(locked: true);
        _itemIconLabelLocked?.Setup(Things.IconOf(item.Icon), "0", _dimColor);
    }

    public override void OnClick() => callback?.Invoke(this);

    /// <summary>Highlights the button if its power-up was chosen, and dims it if another one was. Null means that none is chosen any more.</summary>
    public void OnPowerupToggled(PowerupItem? item)
    {
        var isOther = item is not null && item != PowerUp;
        Highlight(isOther ? _dimColor : Color.White, item is not null && !isOther ? ChosenSize : 1);
    }

    protected override void OnDestroyed() => ChangeFocusId(null);

    void ChangeFocusId(string? id)
    {
        if (FocusElement is null) return;
        if (!string.IsNullOrEmpty(FocusElement.ElementId)) appManager.FocusElementManager.UnRegister(FocusElement.ElementId, FocusElement);
        FocusElement.ElementId = id;
        if (!string.IsNullOrEmpty(id)) appManager.FocusElementManager.Register(id, FocusElement);
    }

    void Show(bool locked)
    {
        _activeView?.SetActive(!locked);
        _disabledView?.SetActive(locked);
    }

    void Highlight(Color color, float size)
    {
        if (_activeView?.Get<Visual>() is { } view) view.Tint = color;
        if (_body is not null) _body.Transform.LocalScale = initialScale * size;
    }
}
