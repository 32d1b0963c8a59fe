using Vessel;

namespace Tallowmere.HUD;

/// <summary>The button that opens the spellbook outside levels.</summary>
public sealed class SpellbookHUDIcon : SpellbookIcon
{
    [Cloned] internal SceneObject? _dialogPrefab;

    protected override bool OnInit() => HasPrefab(_dialogPrefab);

    public void OnTap()
    {
        if (!IsValid || UI.PopupsOpen) return;
        UI.OpenSpellbookPopup();
        ToggleNotif(0);
    }
}
