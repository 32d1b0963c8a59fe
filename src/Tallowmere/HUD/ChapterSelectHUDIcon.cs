using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.Levels;
using Tallowmere.Progress.Requirements;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>The button that opens the list of chapters from a chapter's map. It is visible once there is more than one chapter.</summary>
public sealed class ChapterSelectHUDIcon : HudElement
{
    internal const string Id = "e_hud_chapter_select";

    /// <summary>Whether the player sees more than one chapter.</summary>
    internal static bool HasChoice => AppManager.GetEvents(GameEventManager.GetEventList(), RequirementSetType.Visible).Count > 1;

    [Cloned] internal UINotifIcon _notif = null!;

    protected override void OnEnabled() => Listen(SystemEventType.OnChapterSelectionOpened, HideNews);

    protected override void OnDisabled() => StopListening(SystemEventType.OnChapterSelectionOpened, HideNews);

    /// <summary>Shows a badge for a new chapter, until the player opens the list.</summary>
    public void ShowNews()
    {
        Transform.PunchScale(new(.3f, .3f, 0), .3f, vibrato: 0);
        _notif.Toggle(true);
    }

    void HideNews(SystemEvent systemEvent) => _notif.Toggle(false);

    public override bool GetVisibility() => base.GetVisibility() && HasChoice;

    public void OnTap()
    {
        if (IsValid && IsOpen && !UI.PopupsOpen && GetVisibility()) UI.LeaveEvent();
    }
}
