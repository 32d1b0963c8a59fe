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

/// <summary>The button of a power-up: how many there are, whether it is locked, and whether it is the chosen one.</summary>
public sealed class PowerupActionButtonController : GameActionButtonController
{
    const float ChosenSize = 1.2f;

    [Cloned] internal SceneObject? _activeView, _disabledView, _body;
    [Cloned] internal ItemIconLabel? _itemIconLabel, _itemIconLabelLocked;
    [Cloned] internal Color _dimColor = new(.5f, .5f, .5f);

    /// <summary>By which the tutorial finds the button. It has the name of the item.</summary>
    public FocusElement? FocusElement;

    Action<PowerupActionButtonController>? callback;
    AppManager appManager = AppManager.singleton;
    Vector3 initialScale = Vector3.One;

    /// <summary>The power-up that can be used here; null while it is locked.</summary>
    public PowerupItem? PowerUp { get; private set; }

    /// <summary>The disc on which its icon lies.</summary>
    public Sprite Face { set => _activeView?.Get<Picture>()?.Sprite = value; }

    protected override void OnStart()
    {
        if (_body is not null) initialScale = _body.Transform.LocalScale;
    }

    /// <summary>Answers a press on a locked power-up.</summary>
    public void ShakeHead()
    {
        if (_body.Exists()) WordRibbon.ShakeHead(_body.Transform);
    }

    /// <summary>Points to the button.</summary>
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
        _itemIconLabel?.Setup(Things.SignOf(item.Icon), amount.ToString(CultureInfo.InvariantCulture), Theme.Cream);
        Highlight(Color.White, 1);
    }

    /// <summary>Shows one that the player has yet to win.</summary>
    public void SetupLocked(Item item, Action<PowerupActionButtonController> callback)
    {
        (PowerUp, this.callback) = (null, callback);
        Show(locked: true);
        _itemIconLabelLocked?.Setup(Things.SignOf(item.Icon), "0", _dimColor);
    }

    public override void OnClick() => callback?.Invoke(this);

    /// <summary>Some power-up was chosen, or, with null, none is any more.</summary>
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
