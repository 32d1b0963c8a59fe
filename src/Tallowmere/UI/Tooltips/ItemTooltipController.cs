using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Input;

namespace Tallowmere.UI.Tooltips;

/// <summary>Tells what an item is, until the player presses anywhere, or the back key. The press that opened it does not count.</summary>
public class ItemTooltipController : BaseTooltipController
{
    [Cloned] internal bool _destroyOnPressAnywhere = true;
    bool startedWithPress, canClose = true;

    protected override void OnEnabled()
    {
        startedWithPress = Scene.Input.IsPointerHeld;
        canClose = !startedWithPress;
        base.OnEnabled();
    }

    protected override void OnUpdate()
    {
        if (!_destroyOnPressAnywhere) return;
        var isHeld = Scene.Input.IsPointerHeld;
        if (canClose && isHeld || Scene.Input.WasReleased(Key.Escape)) Object.Destroy();
        else if (startedWithPress && !isHeld) canClose = true;
    }
}

/// <summary>Tells what something on the board is worth: a picture and an amount.</summary>
public class DooberTooltipController : ItemTooltipController
{
    [Cloned] internal ItemIconLabel? _itemIconLabel;

    public override void Setup(TooltipSettings settings) => _itemIconLabel?.Setup(settings.IconPath, settings.BodyText, Color.White);
}
