using Tallowmere.App;
using Vessel;

namespace Tallowmere.UI.Popups;

/// <summary>The button of the daily bonus.</summary>
public sealed class DailyBonusController : Component
{
    /// <summary>Stops all running tweens of the game.</summary>
    public void OnClick() => AppManager.singleton.flip(false);
}
