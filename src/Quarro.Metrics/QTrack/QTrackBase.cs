using System.Diagnostics.CodeAnalysis;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

/// <summary>The base of the package's modules. Their methods do not throw, but return whether the event was reported.</summary>
public abstract class QTrackBase : IDisposable
{
    /// <summary>Creates a module, which rejects all events if the shared state is null.</summary>
    private protected QTrackBase(QTrackSharedState? sharedState)
    {
        if (!Preconditions.NotNull(sharedState, "sharedState")) return;
        SharedState = sharedState;
        Log<QTrackBase>.Trace("{0} constructed.", Name);
    }

    /// <summary>The name of the module in the log.</summary>
    private protected virtual string Name => GetType().Name;

    /// <summary>Null if the constructor received none.</summary>
    private protected QTrackSharedState? SharedState { get; }

    private protected bool IsDisposed { get; private set; }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing) => IsDisposed = true;

    /// <summary>Reports an event. Returns false, and logs the error, if that fails.</summary>
    /// <param name="name">The name of the event in error messages.</param>
    /// <param name="kind">The type of the event in the log; null for the name of its class.</param>
    /// <param name="refusedAs">The name of the module in the error message after disposal; null for <see cref="Name"/>.</param>
    private protected bool Send<TEvent>(TEvent? trackEvent, string name, string? kind = null, string? refusedAs = null) where TEvent : QTrackEvent
    {
        if (!MaySend(trackEvent, name, refusedAs ?? Name)) return false;
        var service = SharedState?.TrackService;
        if (!Preconditions.NotNull(service, "trackService")) return false;
        try
        {
            Log<QTrackBase>.Trace("{0}: LogEvent with {1} called", Name, kind ?? typeof(TEvent).Name);
            service.LogEvent(trackEvent.ToTrackEvent()!);
            return true;
        }
        catch (Exception e)
        {
            Log<QTrackBase>.Error(e, "LogEvent failed");
            return false;
        }
    }

    bool MaySend([NotNullWhen(true)] QTrackEvent? trackEvent, string name, string refusedAs)
    {
        var checks = new MultiPreconditions();
        checks.False(IsDisposed, "{0} was already disposed when calling LogEvent", refusedAs);
        checks.True(SharedState is { HasStarted: true }, "LogEvent has been called before AppStarted");
        checks.NotNull(trackEvent, name);
        return checks.IsSuccessful;
    }
}
