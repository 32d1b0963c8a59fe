using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Track;

/// <summary>
/// How much the two queues of reports take, and how much may pass in a while. Changes of the latter count at once; the queues are
/// made only once.
/// </summary>
public class BatchedTrackSettings
{
    bool isInitialized;

    public BatchedTrackSettings() { }

    /// <summary>Stays empty when the values cannot be, and tells of no changes.</summary>
    public BatchedTrackSettings(
        BatcherSettings normalPrioritySettings, BatcherSettings highPrioritySettings, int maxBatchesSentBeforeFlood, int maxCallsSentBeforeFlood,
        int maxCallsQueuedBeforeFlood, int floodTimeInMilliseconds)
    {
        var values = new Builder(normalPrioritySettings, highPrioritySettings, maxBatchesSentBeforeFlood, maxCallsSentBeforeFlood,
            maxCallsQueuedBeforeFlood, TimeSpan.FromMilliseconds(floodTimeInMilliseconds));
        if (values.Build() is not null) Take(values);
    }

    /// <summary>Raised for every value that becomes another one.</summary>
    public event EventHandler? SettingsChanged;

    public BatcherSettings? NormalPrioritySettings { get; set => Change(ref field, value); }

    public BatcherSettings? HighPrioritySettings { get; set => Change(ref field, value); }

    // Within the flood time, for both queues together. Zero is no limit.
    public int MaxBatchesSentBeforeFlood { get; set => Change(ref field, value); }
    public int MaxCallsSentBeforeFlood { get; set => Change(ref field, value); }
    public int MaxCallsQueuedBeforeFlood { get; set => Change(ref field, value); }

    /// <summary>Zero or less lets everything pass.</summary>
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
        (NormalPrioritySettings, HighPrioritySettings) = (values.NormalPrioritySettings, values.HighPrioritySettings);
        (MaxBatchesSentBeforeFlood, MaxCallsSentBeforeFlood) = (values.MaxBatchesSentBeforeFlood, values.MaxCallsSentBeforeFlood);
        (MaxCallsQueuedBeforeFlood, FloodTime) = (values.MaxCallsQueuedBeforeFlood, values.FloodTime);
    }

    public class Builder
    {
        public BatcherSettings? NormalPrioritySettings, HighPrioritySettings;
        public int MaxBatchesSentBeforeFlood, MaxCallsSentBeforeFlood, MaxCallsQueuedBeforeFlood;
        public TimeSpan FloodTime;

        public Builder() { }

        public Builder(
            BatcherSettings? normalPrioritySettings, BatcherSettings? highPrioritySettings, int maxBatchesSentBeforeFlood, int maxCallsSentBeforeFlood,
            int maxCallsQueuedBeforeFlood, TimeSpan floodTime)
        {
            (NormalPrioritySettings, HighPrioritySettings) = (normalPrioritySettings, highPrioritySettings);
            (MaxBatchesSentBeforeFlood, MaxCallsSentBeforeFlood) = (maxBatchesSentBeforeFlood, maxCallsSentBeforeFlood);
            (MaxCallsQueuedBeforeFlood, FloodTime) = (maxCallsQueuedBeforeFlood, floodTime);
        }

        public Builder(BatchedTrackSettings settings) : this(
            settings.NormalPrioritySettings, settings.HighPrioritySettings, settings.MaxBatchesSentBeforeFlood, settings.MaxCallsSentBeforeFlood,
            settings.MaxCallsQueuedBeforeFlood, settings.FloodTime) { }

        /// <summary>Null, after a logged line for each, when values are missing or negative.</summary>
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
