/*
 * Starts its timer only when NotifyWhenDone is called, so Cancel before that does nothing; when
 * the time is up, IsDone turns true before the callback runs.
 */
using Quarro.Core.Util;
using ITimer = Quarro.Core.Util.ITimer;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Waits some seconds from the moment it is yielded.</summary>
public class Wait(float timeInSeconds) : ICoroutineWait
{
    ITimer? timer;

    public bool IsDone { get; private set; }

    public void Cancel() => timer?.Cancel();

    public void NotifyWhenDone(Action callback, ThreadDispatcherBase threadDispatcher) =>
        timer = threadDispatcher.StartTimer(Duration.FromSeconds(timeInSeconds), () =>
        {
            IsDone = true;
            callback();
        });
}
