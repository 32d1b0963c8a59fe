using Quarro.Core.QLogger;

namespace Quarro.Core.Util;

/// <summary>A heartbeat that its owner raises with <see cref="Pump"/>. Disposing it does nothing, because it is shared with others.</summary>
public class ManualHeartBeat : IHeartBeat
{
    public event Action? HeartBeat;

    /// <summary>Calls the handlers in order. If one throws, that is logged and the handlers after it are skipped.</summary>
    public void Pump()
    {
        try { HeartBeat?.Invoke(); }
        catch (Exception e) { Log<ManualHeartBeat>.Error(e, "Encountered exception in event handler: {0}.", e); }
    }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing) { }
}
