/*
 * Groups durations and code flow outcomes by key and sends them as summaries at growing intervals.
 * AddSample fills one histogram per key and AddOutcome counts each state and info per key; both
 * then call their SendIfDue method, so a report leaves only when something is added, not on a
 * timer. Sending goes to the log service as a batch of metrics if there is one, otherwise to the
 * track service as counts. Sending can itself be measured and re-enter these methods, so times and
 * collections are updated before anything is sent.
 */
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Tasks;
using Quarro.Metrics.Analytics.Adapters;

namespace Quarro.Metrics.Analytics;

// Collects measurements until they are sent.
public sealed partial class AnalyticsTelemetry
{
    const string eventLimitReached = "The TelemetryRecordEventLimit of {0} has been reached";
    const string flowLimitReached = "The TelemetryCodeFlowLimit of {0} has been reached";

    readonly Dictionary<Key, Samples> samples = [];
    /// <summary>
    /// The inner dictionary is ordered, so outcomes are reported in the order in which they first
    /// occurred.
    /// </summary>
    readonly Dictionary<Key, OrderedDictionary<(CodeFlowState State, string Info), int>> outcomes = [];
    int bucketCount;
    TimeSpan lastTimeSentEvents;
    TimeSpan lastTimeSentFlows;
    /// <summary>
    /// Factors for the intervals between reports. They are 0 until BeginProcessing sets them to 1,
    /// and with 0 there is no wait between reports, so BeginProcessing must come first.
    /// </summary>
    float eventsLimiter;
    float flowsLimiter;

    // ---- Recorded events ----

    /// <summary>Adds a duration in milliseconds. A new key is dropped if the limit of keys is reached; known keys are always accepted.</summary>
    void AddSample(Key key, float milliseconds)
    {
        if (!samples.ContainsKey(key) && samples.Count >= Settings.TelemetryRecordEventLimit)
        {
            SendEventsIfDue();
            if (!Preconditions.True(samples.Count < Settings.TelemetryRecordEventLimit, eventLimitReached, Settings.TelemetryRecordEventLimit)) return;
        }
        // Calculated once, from the highest index BucketOf can return. The settings for maximum
        // time and power base must stay the same afterwards, or an index could exceed the arrays.
        if (bucketCount == 0) bucketCount = BucketOf(float.MaxValue) + 1;
        if (!samples.TryGetValue(key, out var known)) samples.Add(key, known = new(bucketCount));
        known.Add(BucketOf(milliseconds), milliseconds);
        SendEventsIfDue();
    }

    /// <summary>
    /// The bucket is the logarithm of the time, rounded down, with the time limited to the range
    /// from 1 ms to the maximum. With a base of 2, for example, 5 ms gives 2.32 and so bucket 2,
    /// while 0.3 ms counts as 1 ms and gives bucket 0. Only the index is limited: the sums and
    /// MaxTime use the real time.
    /// </summary>
    int BucketOf(float milliseconds) =>
        (int)Math.Log(Math.Max(1, Math.Min(milliseconds, Settings.MaxRecordedEventTime.TotalMilliseconds)), Settings.RecordedEventTimePowerBase);

    void SendEventsIfDue()
    {
        // With an interval of 10 s and a multiplier of 2, reports are due 10 s after
        // BeginProcessing, then 20 s and 40 s after the previous report.
        var now = Elapsed;
        if (now < lastTimeSentEvents + Settings.SendRecordedEventEveryTimeSpan * eventsLimiter) return;

        // Set before sending, because the calls that send are measured, too, and may call this method again before it has ended.
        (lastTimeSentEvents, eventsLimiter) = (now, eventsLimiter * Settings.SentRecordedEventLimiterMultiplier);
        // Uses a sorted copy of the keys, because sending may add samples under new keys during
        // the loop.
        foreach (var key in samples.Keys.Order().ToList()) SendEvents(key, samples[key]);
    }

    void SendEvents(Key key, Samples known)
    {
        // May be lower than the number of samples added, because Samples halves all its buckets
        // when one is full. It is 0 for a key without samples since the last report.
        var count = Histogram.Count(known.Buckets);
        if (count == 0) return;

        var average = (int)(known.TotalPerBucket.Sum() / count);
        var percentiles = Histogram.Percentiles(known.Buckets, offset: 1);
        // The order must match Histogram.Names, because Zip pairs them by position. Each
        // percentile is a bucket index, reported as that bucket's average. The maximum is rounded:
        // 12.6 becomes 13.
        float[] values = [average, .. percentiles.Select(known.AverageOf), (int)(known.MaxTime + 0.5f)];
        // Cleared after the values are read but before they are sent, so samples added while
        // sending count for the next report.
        known.Clear();
        if (sharedState.LogServiceFacade is { } facade)
            SendMetrics(facade, key, count, Histogram.Names.Zip(values, (name, value) => ($"event_{key.Name}_{name}", (double)value)));
        else
            foreach (var (name, value) in Histogram.Names.Zip(values)) SendCount("event", key, name, (long)value, count);
    }

    // ---- Code flows ----

    void AddOutcome(Key key, CodeFlowState state, string info, bool maySend)
    {
        if (!outcomes.ContainsKey(key) && outcomes.Count >= Settings.TelemetryCodeFlowLimit)
        {
            // A report that is due empties outcomes and so makes room for the new key.
            SendFlowsIfDue();
            if (!Preconditions.True(outcomes.Count < Settings.TelemetryCodeFlowLimit, flowLimitReached, Settings.TelemetryCodeFlowLimit)) return;
        }
        if (!outcomes.TryGetValue(key, out var known)) outcomes.Add(key, known = []);
        known[(state, info)] = known.GetValueOrDefault((state, info)) + 1;
        if (maySend) SendFlowsIfDue();
    }

    void SendFlowsIfDue()
    {
        var now = Elapsed;
        if (now < lastTimeSentFlows + Settings.SendCodeFlowEveryTimeSpan * flowsLimiter) return;

        (lastTimeSentFlows, flowsLimiter) = (now, flowsLimiter * Settings.SentCodeFlowLimiterMultiplier);   // set before sending, as above
        var sent = outcomes.OrderBy(static outcome => outcome.Key).ToList();
        // The list keeps the inner dictionaries, so clearing loses nothing, and outcomes added
        // while sending start new ones.
        outcomes.Clear();
        foreach (var (key, known) in sent) SendFlows(key, known);
    }

    /// <summary>
    /// Each outcome is sent with its own number and the total of the key. Three successes without
    /// info and one failure with "timeout" give a total of 4 and, as counts, "Success" with 3 and
    /// "Failure_timeout" with 1.
    /// </summary>
    void SendFlows(Key key, OrderedDictionary<(CodeFlowState State, string Info), int> known)
    {
        var count = known.Values.Sum();
        if (sharedState.LogServiceFacade is { } facade)
            SendMetrics(facade, key, count, known.Select(outcome => ($"codeFlow_{key.Name}_{outcome.Key.State}_{outcome.Key.Info}", (double)outcome.Value)));
        else
            foreach (var ((state, info), times) in known) SendCount("code_flow", key, info.Length > 0 ? $"{state}_{info}" : state.ToString(), times, count);
    }

    // ---- Sending, as metrics of the log service or as counts ----

    void SendMetrics(LogServiceBase facade, Key key, int count, IEnumerable<(string Category, double Value)> metrics)
    {
        // One builder serves the whole batch and only category and value change, so LogPerformance
        // must have read them when it returns.
        var builder = new LogPerformanceBuilder { NumberOfSamples = count };
        sharedState.FillBuilder(builder);
        if (key.NameUserData.Length > 0) builder.GamePhase += "-" + key.NameUserData;
        facade.StartBatch();
        foreach (var (category, value) in metrics)
        {
            (builder.Category, builder.FrameTime) = (category, value);
            facade.LogPerformance(builder);
        }
        facade.EndBatch();
    }

    /// <summary>
    /// Doesn't wait for the result, which goes to the callback.
    /// </summary>
    void SendCount(string counter, Key key, string clazz, long value, int count) => sharedState.TrackService
        .LogCount(counter, value, new(
            key.Name, SharedState.GetCurrentGamePhase(key.Phase, key.UserData), clazz, count.ToString(CultureInfo.InvariantCulture),
            key.NameUserData.Length > 0 ? key.NameUserData : null), sharedState.SessionId)
        .Callback(Callback.GetAction("LogCount", counter));
}
