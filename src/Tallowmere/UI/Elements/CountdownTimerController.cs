using System.Collections;
using Tallowmere.App;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>Says how long it is until something happens, in its two largest parts, and tells when it does.</summary>
public sealed class CountdownTimerController : Component
{
    const double AlmostOver = .5;   // seconds that are not waited for any more

    static readonly Wait second = Wait.RealSeconds(1), minute = Wait.RealSeconds(60);

    [Cloned] internal Text? _timerText;

    /// <summary>What is said before the time.</summary>
    [Cloned] internal string _before = "";

    TimeStamp targetTime;
    Action? timeoutCallback;

    /// <summary>Begins to count, instead of whatever was counted before.</summary>
    public void Setup(TimeStamp targetTime, Action? timeoutCallback)
    {
        Cleanup();
        (this.targetTime, this.timeoutCallback) = (targetTime, timeoutCallback);
        StartRoutine(Tick());
    }

    public void Cleanup() => StopAllRoutines();

    /// <summary>Lets the text stand still while its surroundings move.</summary>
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
