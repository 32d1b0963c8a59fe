using Vessel;

namespace Tallowmere.HUD;

/// <summary>Leads to the spellbook.</summary>
public sealed class SpellbookHUDIcon : SpellbookIcon
{
    [Cloned] internal SceneObject? _dialogPrefab;

    protected override bool OnInit() => Needs(_dialogPrefab);

    public void OnTap()
    {
        if (!IsValid || UI is not { PopupsOpen: false } ui) return;
        ui.OpenSpellbookPopup();
        ToggleNotif(0);
    }
}
