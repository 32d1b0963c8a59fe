using Tallowmere.App;
using Tallowmere.App.Kit;

namespace Tallowmere.HUD;

/// <summary>Leads to the settings.</summary>
public sealed class SettingsHUDIcon : HudElement
{
    public void OnTap()
    {
        if (UI is not { PopupsOpen: false } ui) return;
        AppManager.data.countCall(StatsCommon.Settings, "open");
        ui.OpenSettingsModal();
    }
}
