using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Progress.Requirements;

namespace Tallowmere.HUD;

/// <summary>Leads from a chapter's street to the list of all, once there is anything to choose.</summary>
public sealed class ChapterSelectHUDIcon : HudElement
{
    public override bool GetVisibility() =>
        base.GetVisibility() && _appManager?.GameEventManager is not null && AppManager.GetEvents(GameEventManager.GetEventList(), RequirementSetType.Visible).Count > 1;

    public void OnTap()
    {
        if (IsValid && IsOpen && UI is { PopupsOpen: false } ui && GetVisibility()) ui.LeaveEvent();
    }
}
