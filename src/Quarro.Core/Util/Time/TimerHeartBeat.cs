namespace Quarro.Core.Util;

/// <summary>Raises its event at once and then at regular intervals, through the dispatcher.</summary>
public class TimerHeartBeat : IHeartBeat
{
    readonly System.Threading.ITimer timer;
    bool disposed;

    public TimerHeartBeat(ThreadDispatcherBase threadDispatcher, TimeSpan delay)
    {
        Action raise = () => HeartBeat?.Invoke();
        timer = TimeUtil.Clock.CreateTimer(_ =>
        {
            // The timer may still call back after the dispatcher was disposed, which is no error to log.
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
