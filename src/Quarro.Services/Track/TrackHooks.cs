using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;

namespace Quarro.Qdk.Services.Track;

/// <summary>What the reporting tells of itself.</summary>
public abstract class TrackHooksBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Raised when a run of the game has got its id.</summary>
    public abstract event EventHandler<AppLoadIdInitializedEventArgs>? AppLoadIdInitialized;

    /// <summary>Raised when the game has got another id, having come back to the front.</summary>
    public abstract event EventHandler<AppLoadIdRefreshedEventArgs>? AppLoadIdRefreshed;

    /// <summary>Raised for every new report, before anything can drop it.</summary>
    public abstract event EventHandler<TrackCallsGeneratedEventArgs>? TrackCallsGenerated;

    protected abstract void Dispose(bool disposing);
}

/// <inheritdoc/>
/// <remarks>A handler that fails is logged, and keeps the others of that event from hearing of it.</remarks>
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
