using System.Collections;
using Tallowmere.App;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>Shows the time left until a moment, in its two largest units, and invokes a callback when the moment is reached.</summary>
public sealed class CountdownTimerController : Component
{
    const double AlmostOver = .5;   // seconds; when less is left, the countdown ends

    static readonly Wait second = Wait.RealSeconds(1), minute = Wait.RealSeconds(60);

    [Cloned] internal Text? _timerText;

    /// <summary>The text in front of the time.</summary>
    [Cloned] internal string _before = "";

    TimeStamp targetTime;
    Action? timeoutCallback;

    /// <summary>Starts a countdown, and cancels the previous one without calling its callback.</summary>
    public void Setup(TimeStamp targetTime, Action? timeoutCallback)
    {
        Cleanup();
        (this.targetTime, this.timeoutCallback) = (targetTime, timeoutCallback);
        StartRoutine(Tick());
    }

    public void Cleanup() => StopAllRoutines();

    /// <summary>Stops the countdown, so that the text does not change during an animation.</summary>
    public void DisableForAnimation() => Cleanup();

    protected override void OnDisabled() => Cleanup();

    IEnumerator Tick()
    {
        while (targetTime - AppManager.NowTimeStamp is { TotalSeconds: > AlmostOver } left)
        {
            UIUtils.SafeSetText(_timerText, _before + StringUtils.ToSimpleTimeString(left));
            yield return left.TotalDays >= 1 ? minute : second;
        }
        UIUtils.SafeSetText(_timerText, _before + "0s");
        timeoutCallback?.Invoke();
    }
}
