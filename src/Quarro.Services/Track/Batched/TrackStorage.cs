/*
 * Keeps the track events of a queue on disk or in preferences. Both classes leave the storing to
 * their base, give it a TrackJobSerializer that gets the track call factory, and pass each loaded
 * job on through OnTrackEventsLoaded.
 */
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

/// <summary>Stores the events of one queue until the service has responded to them.</summary>
public interface IBatchedTrackStorage : IBatchedJobStorage<TrackEventBase>, IDisposable
{
    /// <summary>Raised for each event of an earlier run.</summary>
    event EventHandler<TrackEventEventArgs>? OnTrackEventsLoaded;
}

/// <inheritdoc/>
public class FileTrackStorage : FileJobStorage<TrackEventBase>, IBatchedTrackStorage
{
    /// <summary>
    /// The handler is attached after the base constructor has run. A job loaded while
    /// OnTrackEventsLoaded has no subscriber is not passed on, so subscribe before loading starts.
    /// </summary>
    public FileTrackStorage(ThreadDispatcherBase mainThreadDispatcher, TrackCallFactoryBase trackCallFactory, string path, BatcherSettings batcherSettings)
        : base(mainThreadDispatcher, "trackCalls", path, "TrackCalls", batcherSettings, new TrackJobSerializer(trackCallFactory)) =>
        OnJobLoaded += (sender, args) => OnTrackEventsLoaded?.Invoke(sender, new(args.Job));

    public event EventHandler<TrackEventEventArgs>? OnTrackEventsLoaded;
}

/// <inheritdoc/>
public class PreferencesTrackStorage : PreferencesJobStorage<TrackEventBase>, IBatchedTrackStorage
{
    /// <summary>
    /// The prefix separates queues within the same preferences: "a" gives
    /// "aPreferencesTrackStorage-".
    /// </summary>
    public PreferencesTrackStorage(PreferencesBase prefs, TrackCallFactoryBase trackCallFactory, string storagePrefix, BatcherSettings batcherSettings)
        : base(prefs, batcherSettings, $"{storagePrefix}PreferencesTrackStorage-", new TrackJobSerializer(trackCallFactory)) =>
        OnJobLoaded += (sender, args) => OnTrackEventsLoaded?.Invoke(sender, new(args.Job));

    public event EventHandler<TrackEventEventArgs>? OnTrackEventsLoaded;
}
