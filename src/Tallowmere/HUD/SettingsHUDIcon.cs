using Tallowmere.App;
using Tallowmere.App.Kit;

namespace Tallowmere.HUD;

/// <summary>Leads to the settings.</summary>
public sealed class SettingsHUDIcon : HudElement
{
    public void OnTap()
    {
        if (UI.PopupsOpen) return;
        AppManager.data.countCall(StatsCommon.Settings, "open");
        UI.OpenSettingsModal();
    }
}
