using Quarro.Core.QLogger;
using Tallowmere.Progress.Spellbook;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>Opens the spellbook in a level, as a list of its words.</summary>
public sealed class SpellbookLiteHUDIcon : SpellbookIcon
{
    /// <summary>It belongs to the screen of a level, where nobody else tells it who it is.</summary>
    internal const string Id = "e_hud_spellbook_lite";

    SpellbookLiteController? controller;

    public SpellbookLiteHUDIcon() => _id = Id;

    protected override bool OnInit()
    {
        controller = UI.SpellbookLiteController.OrNull();
        if (controller is null) Log<SpellbookLiteHUDIcon>.Error("No compact spellbook set in UIManager");
        return controller is not null;
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (IsInitialized && !GetVisibility()) Object.SetActive(false);
    }

    public void OnTap()
    {
        if (!IsValid || controller is not { CanvasGroup: { } group } book) return;
        book.Setup();
        group.Alpha = 0;
        book.Object.SetActive(true);
        group.FadeTo(1, .5f);
        ToggleNotif(0);
    }
}
