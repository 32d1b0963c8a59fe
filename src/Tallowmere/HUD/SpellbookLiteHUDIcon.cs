using Quarro.Core.QLogger;
using Tallowmere.Progress.Spellbook;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>The button that opens the compact spellbook, a list of words, in a level.</summary>
public sealed class SpellbookLiteHUDIcon : SpellbookIcon
{
    /// <summary>
    /// The id of the button's entity. It is set here, because the button belongs to a level's screen and not to the head-up display, which sets the
    /// others.
    /// </summary>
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
