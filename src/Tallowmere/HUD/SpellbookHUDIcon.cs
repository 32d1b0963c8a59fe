using Vessel;

namespace Tallowmere.HUD;

/// <summary>Leads to the spellbook.</summary>
public sealed class SpellbookHUDIcon : SpellbookIcon
{
    [Cloned] internal SceneObject? _dialogPrefab;

    protected override bool OnInit() => Needs(_dialogPrefab);

    public void OnTap()
    {
        if (!IsValid || UI.PopupsOpen) return;
        UI.OpenSpellbookPopup();
        ToggleNotif(0);
    }
}
