using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Progress.Requirements;

namespace Tallowmere.HUD;

/// <summary>Leads from a chapter's street to the list of all, once there is anything to choose.</summary>
public sealed class ChapterSelectHUDIcon : HudElement
{
    internal const string Id = "e_hud_chapter_select";

    /// <summary>Whether the player sees more than one chapter.</summary>
    internal static bool HasChoice => AppManager.GetEvents(GameEventManager.GetEventList(), RequirementSetType.Visible).Count > 1;

    public override bool GetVisibility() => base.GetVisibility() && HasChoice;

    public void OnTap()
    {
        if (IsValid && IsOpen && !UI.PopupsOpen && GetVisibility()) UI.LeaveEvent();
    }
}
