using Tallowmere.App;
using Vessel;

namespace Tallowmere.UI.Popups;

/// <summary>The button of the daily bonus.</summary>
public sealed class DailyBonusController : Component
{
    /// <summary>Stops everything that moves.</summary>
    public void OnClick() => AppManager.singleton.flip(false);
}
