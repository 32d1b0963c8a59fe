/*
 * Keeps the callbacks given to NotifyWhenDone and runs them inside Notify, on its caller's thread,
 * after IsDone has turned true.
 */
using Quarro.Core.Util;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Waits until <see cref="Notify"/> is called.</summary>
public class WaitForNotify : ICoroutineWait
{
    event Action? callback;

    public bool IsDone { get; private set; }

    public void Notify()
    {
        IsDone = true;
        callback?.Invoke();
    }

    public void Cancel() { }

    public void NotifyWhenDone(Action callback, ThreadDispatcherBase threadDispatcher) => this.callback += callback;
}
