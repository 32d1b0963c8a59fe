using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;

namespace Quarro.Qdk.Services.Track;

/// <summary>Events about the tracking itself.</summary>
public abstract class TrackHooksBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Raised when the cold app-load id was created, which identifies this run of the game.</summary>
    public abstract event EventHandler<AppLoadIdInitializedEventArgs>? AppLoadIdInitialized;

    /// <summary>Raised when the current app-load id has changed because the game has returned to the foreground.</summary>
    public abstract event EventHandler<AppLoadIdRefreshedEventArgs>? AppLoadIdRefreshed;

    /// <summary>Raised for every new report, before it can be dropped.</summary>
    public abstract event EventHandler<TrackCallsGeneratedEventArgs>? TrackCallsGenerated;

    protected abstract void Dispose(bool disposing);
}

/// <inheritdoc/>
/// <remarks>An exception in a handler is logged. The remaining handlers of that event are then not called.</remarks>
public sealed class TrackHooks : TrackHooksBase
{
    bool disposed;

    public override event EventHandler<AppLoadIdInitializedEventArgs>? AppLoadIdInitialized;
    public override event EventHandler<AppLoadIdRefreshedEventArgs>? AppLoadIdRefreshed;
    public override event EventHandler<TrackCallsGeneratedEventArgs>? TrackCallsGenerated;

    public void RaiseAppLoadIdInitialized(long appLoadId) =>
        Raise(AppLoadIdInitialized, new(appLoadId), nameof(RaiseAppLoadIdInitialized), "AppLoadIdInitialized() failed");

    public void RaiseAppLoadIdRefreshed(long appLoadId) =>
        Raise(AppLoadIdRefreshed, new(appLoadId), nameof(RaiseAppLoadIdRefreshed), "AppLoadIdRefreshed() failed");

    public void RaiseTrackCallsGenerated(string trackType, int count) =>
        Raise(TrackCallsGenerated, new(trackType, count), nameof(RaiseTrackCallsGenerated), "TrackCallsGenerated() failed");

    protected override void Dispose(bool disposing) => disposed = true;

    void Raise<T>(EventHandler<T>? handlers, T args, string operation, string failure)
    {
        if (!Preconditions.False(disposed, "TrackHooks was already disposed when calling {0}()", operation)) return;
        try { handlers?.Invoke(this, args); }
        catch (Exception e) { Log<TrackHooks>.Error(e, failure); }
    }
}

public class HooksBaseEventArgs : EventArgs;

public sealed class TrackCallsGeneratedEventArgs(string trackType, int count) : HooksBaseEventArgs
{
    public string TrackType { get; } = trackType;
    public int Count { get; } = count;
}

public sealed class AppLoadIdInitializedEventArgs(long appLoadId) : HooksBaseEventArgs
{
    public long AppLoadId { get; } = appLoadId;
}

public sealed class AppLoadIdRefreshedEventArgs(long appLoadId) : HooksBaseEventArgs
{
    public long AppLoadId { get; } = appLoadId;
}
