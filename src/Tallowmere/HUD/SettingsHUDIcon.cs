/*
 * Counts a tap as an opening of the settings and shows them, unless a popup is open.
 */
using Tallowmere.App;
using Tallowmere.App.Kit;

namespace Tallowmere.HUD;

/// <summary>The button that opens the settings.</summary>
public sealed class SettingsHUDIcon : HudElement
{
    public void OnTap()
    {
        if (UI.PopupsOpen) return;
        AppManager.data.countCall(StatsCommon.Settings, "open");
        UI.OpenSettingsModal();
    }
}
