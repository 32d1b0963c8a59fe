using Tallowmere.App;
using Tallowmere.UI;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.HUD;

/// <summary>Fades away while a popup is open, from which one cannot go where it leads.</summary>
sealed class WayElsewhere : Component
{
    [Cloned] internal CanvasGroup _group = null!;

    protected override void OnUpdate()
    {
        var isFree = !AppManager.singleton.UIManager.PopupsOpen;
        var step = Scene.Clock.UnscaledDelta / Theme.Usual;
        (_group.CatchesPointer, _group.Alpha) = (isFree, Math.Clamp(_group.Alpha + (isFree ? step : -step), 0, 1));
    }
}
