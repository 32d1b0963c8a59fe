/*
 * Opens the shop's popup from its prefab on a tap, if the button is valid and no popup is open.
 */
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.HUD;

/// <summary>The button that opens the shop.</summary>
public sealed class ShopHUDIcon : HudElement
{
    internal const string Id = "e_hud_shop";

    [Cloned] internal SceneObject? _dialogPrefab;

    protected override bool OnInit() => HasPrefab(_dialogPrefab);

    public void OnTap()
    {
        if (IsValid && !UI.PopupsOpen) UI.OpenPopupPrefab<Popup>(_dialogPrefab);
    }
}
