/*
 * Switches a badge between a countdown and a check mark; RenderTimer passes RenderCheck to the
 * countdown as its callback, so the owner need not watch the time.
 */
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.HUD;

/// <summary>Shows a countdown, and a mark when it has ended.</summary>
public sealed class UITimeNotifIcon : Component
{
    [Cloned] internal StateSwitch? _switch;
    [Cloned] internal CountdownTimerController? _countdownTimer;

    public void RenderTimer(TimeStamp target)
    {
        UIUtils.SafeSetState(_switch, "Timer");
        _countdownTimer.OrNull()?.Setup(target, RenderCheck);
    }

    public void RenderCheck() => UIUtils.SafeSetState(_switch, "Checkmark");
}
