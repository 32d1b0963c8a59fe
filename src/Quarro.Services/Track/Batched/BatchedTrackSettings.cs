using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Track;

/// <summary>
/// The settings of the two queues of reports, and the limits for reports within a period. Changes of the limits apply at once; changes of
/// the queue settings have no effect on existing queues.
/// </summary>
public class BatchedTrackSettings
{
    bool isInitialized;

    public BatchedTrackSettings() { }

    /// <summary>Leaves all settings empty if a value is invalid. <see cref="SettingsChanged"/> is never raised.</summary>
    public BatchedTrackSettings(
        BatcherSettings normalPrioritySettings, BatcherSettings highPrioritySettings, int maxBatchesSentBeforeFlood, int maxCallsSentBeforeFlood,
        int maxCallsQueuedBeforeFlood, int floodTimeInMilliseconds)
    {
        var values = new Builder(normalPrioritySettings, highPrioritySettings, maxBatchesSentBeforeFlood, maxCallsSentBeforeFlood,
            maxCallsQueuedBeforeFlood, TimeSpan.FromMilliseconds(floodTimeInMilliseconds));
        if (values.Build() is not null) Take(values);
    }

    /// <summary>Raised when the value of a setting changes.</summary>
    public event EventHandler? SettingsChanged;

    public BatcherSettings? NormalPrioritySettings { get; set => Change(ref field, value); }

    public BatcherSettings? HighPrioritySettings { get; set => Change(ref field, value); }

    // The limits within the flood time, for both queues together. 0 means no limit.
    public int MaxBatchesSentBeforeFlood { get; set => Change(ref field, value); }
    public int MaxCallsSentBeforeFlood { get; set => Change(ref field, value); }
    public int MaxCallsQueuedBeforeFlood { get; set => Change(ref field, value); }

    /// <summary>The period to which the limits apply; zero or less turns them off.</summary>
    public TimeSpan FloodTime { get; set => Change(ref field, value); }

    public int FloodTimeInMilliseconds
    {
        get => (int)FloodTime.TotalMilliseconds;
        set => FloodTime = TimeSpan.FromMilliseconds(value);
    }

    void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        if (isInitialized) SettingsChanged?.Invoke(this, EventArgs.Empty);
    }

    void Take(Builder values)
    {
        NormalPrioritySettings = values.NormalPrioritySettings;
        HighPrioritySettings = values.HighPrioritySettings;
        MaxBatchesSentBeforeFlood = values.MaxBatchesSentBeforeFlood;
        MaxCallsSentBeforeFlood = values.MaxCallsSentBeforeFlood;
        MaxCallsQueuedBeforeFlood = values.MaxCallsQueuedBeforeFlood;
        FloodTime = values.FloodTime;
    }

    public class Builder
    {
        public BatcherSettings? NormalPrioritySettings;
        public BatcherSettings? HighPrioritySettings;
        public int MaxBatchesSentBeforeFlood;
        public int MaxCallsSentBeforeFlood;
        public int MaxCallsQueuedBeforeFlood;
        public TimeSpan FloodTime;

        public Builder() { }

        public Builder(
            BatcherSettings? normalPrioritySettings, BatcherSettings? highPrioritySettings, int maxBatchesSentBeforeFlood, int maxCallsSentBeforeFlood,
            int maxCallsQueuedBeforeFlood, TimeSpan floodTime)
        {
            NormalPrioritySettings = normalPrioritySettings;
            HighPrioritySettings = highPrioritySettings;
            MaxBatchesSentBeforeFlood = maxBatchesSentBeforeFlood;
            MaxCallsSentBeforeFlood = maxCallsSentBeforeFlood;
            MaxCallsQueuedBeforeFlood = maxCallsQueuedBeforeFlood;
            FloodTime = floodTime;
        }

        public Builder(BatchedTrackSettings settings) : this(
            settings.NormalPrioritySettings, settings.HighPrioritySettings, settings.MaxBatchesSentBeforeFlood, settings.MaxCallsSentBeforeFlood,
            settings.MaxCallsQueuedBeforeFlood, settings.FloodTime) { }

        /// <summary>Creates the settings. Returns null if a value is missing or negative; each such value is logged.</summary>
        public BatchedTrackSettings? Build()
        {
            var checks = new MultiPreconditions();
            checks.NotNull(NormalPrioritySettings, "NormalPrioritySettings");
            checks.NotNull(HighPrioritySettings, "HighPrioritySettings");
            checks.True(MaxBatchesSentBeforeFlood >= 0, "MaxBatchesSentBeforeFlood >= 0");
            checks.True(MaxCallsSentBeforeFlood >= 0, "MaxCallsSentBeforeFlood >= 0");
            checks.True(MaxCallsQueuedBeforeFlood >= 0, "MaxCallsQueuedBeforeFlood >= 0");
            checks.True(FloodTime.TotalSeconds >= 0, "FloodTime.TotalSeconds >= 0");
            if (!checks.IsSuccessful) return null;

            var settings = new BatchedTrackSettings();
            settings.Take(this);
            settings.isInitialized = true;
            return settings;
        }
    }
}
