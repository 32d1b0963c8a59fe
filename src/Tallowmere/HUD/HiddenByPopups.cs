using Tallowmere.App;
using Tallowmere.UI;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.HUD;

/// <summary>Fades a button out and disables it while a popup is open, because its own popup cannot be opened then.</summary>
sealed class HiddenByPopups : Component
{
    [Cloned] internal CanvasGroup _group = null!;

    protected override void OnUpdate()
    {
        var isVisible = !AppManager.singleton.UIManager.PopupsOpen;
        var step = Scene.Clock.UnscaledDelta / Theme.Usual;
        (_group.CatchesPointer, _group.Alpha) = (isVisible, Math.Clamp(_group.Alpha + (isVisible ? step : -step), 0, 1));
    }
}
