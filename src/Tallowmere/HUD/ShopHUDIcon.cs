using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.HUD;

/// <summary>Leads to the shop.</summary>
public sealed class ShopHUDIcon : HudElement
{
    internal const string Id = "e_hud_shop";

    [Cloned] internal SceneObject? _dialogPrefab;

    protected override bool OnInit() => Needs(_dialogPrefab);

    public void OnTap()
    {
        if (IsValid && !UI.PopupsOpen) UI.OpenPopupPrefab<Popup>(_dialogPrefab);
    }
}
