using Quarro.Core.QLogger;

namespace Quarro.Core.Util;

/// <summary>Beats whenever its owner pumps it. Disposing it changes nothing: it is shared, and others may still live by it.</summary>
public class ManualHeartBeat : IHeartBeat
{
    public event Action? HeartBeat;

    /// <summary>Runs the handlers in order. One that throws is logged, and ends this beat for those after it.</summary>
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
