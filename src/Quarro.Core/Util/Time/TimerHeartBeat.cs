namespace Quarro.Core.Util;

/// <summary>Beats at once and then at a steady pace, wherever the dispatcher runs its work.</summary>
public class TimerHeartBeat : IHeartBeat
{
    readonly System.Threading.ITimer timer;
    bool disposed;

    public TimerHeartBeat(ThreadDispatcherBase threadDispatcher, TimeSpan delay)
    {
        Action raise = () => HeartBeat?.Invoke();
        timer = TimeUtil.Clock.CreateTimer(_ =>
        {
            // A beat may still be on its way when its receiver ends; that is no misuse to log.
            if (!disposed && !threadDispatcher.IsDisposed) threadDispatcher.Invoke(raise);
        }, null, TimeSpan.Zero, delay);
    }

    public event Action? HeartBeat;

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing)
    {
        if (disposed) return;
        if (disposing) timer.Dispose();
        disposed = true;
    }
}
