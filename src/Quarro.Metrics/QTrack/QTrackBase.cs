using System.Diagnostics.CodeAnalysis;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

/// <summary>A part of the package. Nothing it does throws: what it cannot do it refuses.</summary>
public abstract class QTrackBase : IDisposable
{
    /// <summary>A part that has no shared state refuses everything.</summary>
    private protected QTrackBase(QTrackSharedState? sharedState)
    {
        if (!Preconditions.NotNull(sharedState, "sharedState")) return;
        SharedState = sharedState;
        Log<QTrackBase>.Trace("{0} constructed.", Name);
    }

    /// <summary>In the log.</summary>
    private protected virtual string Name => GetType().Name;

    private protected QTrackSharedState SharedState { get; } = null!;

    private protected bool IsDisposed { get; private set; }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing) => IsDisposed = true;

    /// <summary>Hands an event over to be reported.</summary>
    /// <param name="name">What complaints call it.</param>
    /// <param name="kind">What it is in the log; null for its class.</param>
    /// <param name="refusedAs">Who complains after the end, where that is another one.</param>
    private protected bool Send<TEvent>(TEvent? trackEvent, string name, string? kind = null, string? refusedAs = null) where TEvent : QTrackEvent
    {
        if (!MaySend(trackEvent, name, refusedAs ?? Name)) return false;
        try
        {
            Log<QTrackBase>.Trace("{0}: LogEvent with {1} called", Name, kind ?? typeof(TEvent).Name);
            SharedState.TrackService.LogEvent(trackEvent.ToTrackEvent()!);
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
