using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

/// <summary>Keeps the events of one queue until the service has answered for them.</summary>
public interface IBatchedTrackStorage : IBatchedJobStorage<TrackEventBase>, IDisposable
{
    /// <summary>Raised for each event that an earlier run left behind.</summary>
    event EventHandler<TrackEventEventArgs>? OnTrackEventsLoaded;
}

/// <inheritdoc/>
public class FileTrackStorage : FileJobStorage<TrackEventBase>, IBatchedTrackStorage
{
    public FileTrackStorage(ThreadDispatcherBase mainThreadDispatcher, TrackCallFactoryBase trackCallFactory, string path, BatcherSettings batcherSettings)
        : base(mainThreadDispatcher, "trackCalls", path, "TrackCalls", batcherSettings, new TrackJobSerializer(trackCallFactory)) =>
        OnJobLoaded += (sender, args) => OnTrackEventsLoaded?.Invoke(sender, new(args.Job));

    public event EventHandler<TrackEventEventArgs>? OnTrackEventsLoaded;
}

/// <inheritdoc/>
public class PreferencesTrackStorage : PreferencesJobStorage<TrackEventBase>, IBatchedTrackStorage
{
    public PreferencesTrackStorage(PreferencesBase prefs, TrackCallFactoryBase trackCallFactory, string storagePrefix, BatcherSettings batcherSettings)
        : base(prefs, batcherSettings, $"{storagePrefix}PreferencesTrackStorage-", new TrackJobSerializer(trackCallFactory)) =>
        OnJobLoaded += (sender, args) => OnTrackEventsLoaded?.Invoke(sender, new(args.Job));

    public event EventHandler<TrackEventEventArgs>? OnTrackEventsLoaded;
}
