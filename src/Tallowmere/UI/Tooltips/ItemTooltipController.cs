using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Input;

namespace Tallowmere.UI.Tooltips;

/// <summary>Explains an item. The tooltip closes when the player presses anywhere or releases the back key; the press that opened it does not count.</summary>
public class ItemTooltipController : BaseTooltipController
{
    [Cloned] internal bool _destroyOnPressAnywhere = true;
    bool startedWithPress;   // whether the pointer was held when the tooltip appeared; that press does not close it
    bool canClose = true;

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

/// <summary>Shows what something on the board is worth, as an icon and an amount.</summary>
public class DooberTooltipController : ItemTooltipController
{
    [Cloned] internal ItemIconLabel? _itemIconLabel;

    public override void Setup(TooltipSettings settings) => _itemIconLabel?.Setup(settings.IconPath, settings.BodyText, Color.White);
}
