/*
 * Measures frame times, loading times and crashes, and sends them through the LogServiceFacade if
 * there is one, or else as counts. DoTrackFrameTime sorts frames into histograms, and AddFrame
 * sends and empties these once the interval between reports has passed. Loading is timed like a
 * stopwatch: BeginLoading sets it up, PauseLoading and ResumeLoading stop and restart it, and
 * OnStartInteractive ends it through FinishLoading. BeginMeasuring has to run before the first
 * frame, because a rate limiter of 0 would let every frame trigger a report.
 */
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Metrics.Analytics.Adapters;

namespace Quarro.Metrics.Analytics;

// Reports frame times, loading times and crashes.
public sealed partial class AnalyticsService
{
    /// <summary>
    /// The time budgets in milliseconds, about 16.67, 33.33 and 66.67. Rounded up they give 17, 34
    /// and 67, the buckets that BucketOf treats specially.
    /// </summary>
    const float FrameTime60 = 1000f / 60;
    const float FrameTime30 = 1000f / 30;
    const float FrameTime15 = 1000f / 15;

    /// <summary>
    /// LoadType.None has no entry, so FinishLoading may only be called while a load is being
    /// measured.
    /// </summary>
    static readonly Dictionary<LoadType, string> loadCategories = new()
    {
        [LoadType.ColdBoot] = "cold_boot",
        [LoadType.AfterResume] = "after_resume",
        [LoadType.AfterStopInteractive] = "phase_transition",
    };

    /// <summary>
    /// Groups stay here after a report with their buckets set to zero, so the arrays are used
    /// again. A group without new frames is skipped in the next report.
    /// </summary>
    readonly Dictionary<FrameKey, FrameData> frameTimes = [];
    int perfSamples;   // frames since the last report; accumulatedFrameTime is the sum of their times
    double accumulatedFrameTime;
    TimeSpan lastTimeSentFps;
    float frameRateLimiter;   // multiplies the interval between reports, and grows with each report

    LoadType loadType = LoadType.ColdBoot;
    /// <summary>
    /// The seconds of the stretches that have ended. The one running since loadingSince is added
    /// when it is paused.
    /// </summary>
    double loadSeconds;
    TimeSpan? loadingSince;   // null in the background, where the time does not count
    /// <summary>
    /// OnStopInteractive clears isInteractive but not this field, so a later start does not set
    /// activeSession again.
    /// </summary>
    bool wasInteractive;
    bool isInteractive;

    enum LoadType { None, ColdBoot, AfterResume, AfterStopInteractive }

    /// <summary>The phase and user data by which frame times are grouped. Groups are reported in the order of their keys.</summary>
    readonly record struct FrameKey(GamePhase Phase, string UserData) : IComparable<FrameKey>
    {
        public int CompareTo(FrameKey other) =>
            Phase != other.Phase ? Phase.CompareTo(other.Phase) : string.Compare(UserData, other.UserData, StringComparison.CurrentCulture);
    }

    /// <summary>A histogram of frame times with a bucket for each millisecond. The last bucket also counts all longer frames.</summary>
    sealed class FrameData(int buckets)
    {
        public readonly ushort[] Buckets = new ushort[buckets];
        public float MaxFrameTime;

        public void Add(double frameTimeInMs)
        {
            // With 100 buckets, a frame of 250 ms lands in bucket 99, while MaxFrameTime still
            // records 250.
            var bucket = Math.Min(BucketOf(frameTimeInMs), Buckets.Length - 1);
            // Halving all buckets keeps the counter from overflowing and roughly preserves the
            // shape of the histogram: 65535 becomes 32767, and this frame makes it 32768. A count
            // of 1 drops to 0, and the number of samples reported later is lower than the number
            // of frames.
            if (Buckets[bucket] == ushort.MaxValue)
                for (var i = 0; i < Buckets.Length; i++) Buckets[i] >>= 1;
            Buckets[bucket]++;
            if (frameTimeInMs > MaxFrameTime) MaxFrameTime = (float)frameTimeInMs;
        }

        /// <summary>
        /// Returns the bucket for a frame time: the milliseconds, rounded up. A time just within the budget for 60, 30 or 15 frames per second
        /// is rounded down instead, so that it does not count as over the budget: 16.6 ms belong to bucket 16.
        /// </summary>
        static int BucketOf(double frameTimeInMs)
        {
            // For example, 33.2 ms rounds up to 34 but is below 33.33, so it goes to bucket 33.
            // 33.4 ms is over the budget and stays in 34.
            var bucket = (int)Math.Ceiling(frameTimeInMs);
            var hasKeptBudget = bucket switch
            {
                17 => frameTimeInMs < FrameTime60,
                34 => frameTimeInMs < FrameTime30,
                67 => frameTimeInMs < FrameTime15,
                _ => false,
            };
            return hasKeptBudget ? bucket - 1 : bucket;
        }
    }

    // ---- Frames ----

    public override bool DoTrackFrameTime(GamePhase phase, string? userData, double frameTimeInMs)
    {
        if (!(IsReady() & Preconditions.True(frameTimeInMs >= 0, "Passed frame time is negative."))) return false;
        // A size of zero turns frame tracking off. The call still succeeds, but runs neither the
        // hook nor the heartbeat.
        if (Settings.MaxFrameTimeStored == 0) return true;

        try
        {
            SharedState.CurrentUserData = userData;
            // Uses the value read back from SharedState, since the parameter may be null. The
            // sampler, the histogram and the hook thus work with the same text.
            var key = new FrameKey(phase, SharedState.CurrentUserData);
            if (sampler.ShouldTrackFrameTime(phase, key.UserData)) AddFrame(key, frameTimeInMs);
            hooks.RaiseTrackFrameTime(phase, key.UserData, frameTimeInMs);
            return InternalHeartBeat(raiseEvent: false);
        }
        catch (Exception e)
        {
            Log<AnalyticsService>.Error(e, "InternalDoTrackFrameTime() failed");
            return false;
        }
    }

    void AddFrame(FrameKey key, double frameTimeInMs)
    {
        if (!frameTimes.TryGetValue(key, out var data)) frameTimes.Add(key, data = new(Settings.MaxFrameTimeStored));
        data.Add(frameTimeInMs);
        perfSamples++;
        accumulatedFrameTime += frameTimeInMs;

        // The average covers the frames of all groups since the last report. It cannot divide by
        // zero, because perfSamples has just been increased.
        var isSlow = accumulatedFrameTime / perfSamples >= Settings.LowFrameRateInMs;
        var interval = isSlow ? Settings.SendFpsToBackendForLowFrameRatesTimeSpan : Settings.SendFpsToBackendForHighFrameRatesTimeSpan;
        var now = SharedState.Elapsed;
        // No timer is involved: the first frame at or after the due time triggers the report. With
        // an interval of 60 s and a multiplier of 2, reports are at least 60, 120 and then 240 s
        // apart.
        if (lastTimeSentFps + interval * frameRateLimiter > now) return;

        (frameRateLimiter, lastTimeSentFps) = (frameRateLimiter * Settings.FrameRateLimiterMultiplier, now);
        SendFrameTimes();
    }

    void SendFrameTimes()
    {
        foreach (var key in frameTimes.Keys.Order().ToList()) SendFrameTimes(key, frameTimes[key]);
        (perfSamples, accumulatedFrameTime) = (0, 0);
    }

    void SendFrameTimes(FrameKey key, FrameData data)
    {
        var count = Histogram.Count(data.Buckets);
        if (count == 0) return;

        var sum = 0L;
        // A bucket's index stands for its milliseconds. Three frames in bucket 16 and one in
        // bucket 33 add up to 81, which gives an average of 20 after the division drops the
        // fraction.
        for (var i = 0; i < data.Buckets.Length; i++) sum += (long)i * data.Buckets[i];
        // The order has to match Histogram.Names, because names and values are paired by position.
        // The maximum comes from MaxFrameTime, so unlike the average it is not capped by the last
        // bucket.
        int[] values = [(int)(sum / count), .. Histogram.Percentiles(data.Buckets, offset: 0), (int)(data.MaxFrameTime + 0.5f)];
        if (SharedState.LogServiceFacade is { } facade) SendFrameMetrics(facade, key, count, values);
        else
        {
            var (phase, samples) = (SharedState.GetCurrentGamePhase(key.Phase, key.UserData), count.ToString(CultureInfo.InvariantCulture));
            foreach (var (name, value) in Histogram.Names.Zip(values))
                SendCount("performance", value, new(name == "average" ? "fps" : "fps_" + name, phase, name, samples), SharedState.SessionId);
        }
        Array.Clear(data.Buckets);
        data.MaxFrameTime = 0;
    }

    void SendFrameMetrics(LogServiceBase facade, FrameKey key, int count, int[] values)
    {
        // One builder serves all the metrics and is changed between calls. This relies on
        // LogPerformance copying the values before it returns, as the adapter does.
        var builder = new LogPerformanceBuilder { NumberOfSamples = count };
        SharedState.FillBuilder(builder, key.Phase, key.UserData);
        facade.StartBatch();
        foreach (var (name, value) in Histogram.Names.Zip(values))
        {
            (builder.Category, builder.FrameTime) = ("fps_" + name, value);
            facade.LogPerformance(builder);
        }
        facade.EndBatch();
    }

    // ---- Loading: from the start, a pause or a stop until the player can do something ----

    void BeginMeasuring()
    {
        (frameRateLimiter, lastTimeSentFps) = (1, SharedState.Elapsed);
        // The stopwatch of a cold boot starts with ColdStartLoadTime already on it.
        BeginLoading(LoadType.ColdBoot, Settings.ColdStartLoadTime);
    }

    /// <summary>
    /// While the app is paused, the stopwatch is set up but does not run until ResumeLoading.
    /// </summary>
    void BeginLoading(LoadType type, double seconds = 0) =>
        (loadType, loadSeconds, loadingSince) = (type, seconds, isPaused ? null : SharedState.Elapsed);

    void PauseLoading()
    {
        // A second call in a row finds loadingSince null and adds nothing.
        if (loadingSince is { } since) loadSeconds += (SharedState.Elapsed - since).TotalSeconds;
        loadingSince = null;
    }

    void ResumeLoading()
    {
        // A load that was interrupted goes on with its type and its seconds. Only if none was
        // under way does the return to the app count as a load of its own, from zero.
        if (loadType == LoadType.None) (loadType, loadSeconds) = (LoadType.AfterResume, 0);
        loadingSince = SharedState.Elapsed;
    }

    public override bool OnStartInteractive(string? userData)
    {
        if (!IsReady()) return false;
        // A repeated start is refused, unless the app has been resumed in between. Then it has to
        // pass, because it ends the load that began with the resume.
        if (isInteractive && lastState != GameState.ResumedApp)
        {
            Log<AnalyticsService>.Info("OnStartInteractive() has been called but the application is already interactive. Last state is {0}.", lastState);
            return false;
        }

        Log<AnalyticsService>.Trace("Analytics Service: OnStartInteractive({0})", userData);
        return Run(() =>
        {
            SharedState.CurrentUserData = userData;
            if (loadType != LoadType.None) FinishLoading(userData);
            lastState = GameState.StartedInteractive;
            if (!wasInteractive) activeSession = Now();
            wasInteractive = isInteractive = true;
            LogVisit();
            hooks.RaiseStartInteractive(SharedState.CurrentUserData);
            RefreshAppLoadId(nameof(OnStartInteractive));
        });
    }

    void FinishLoading(string? userData)
    {
        // Adds the running stretch, so that loadSeconds is complete before it is sent.
        PauseLoading();
        var category = loadCategories[loadType];
        if (SharedState.LogServiceFacade is { } facade)
        {
            // The facade gets fractions of a second, the count only whole ones: 3.6 is logged as
            // 3.6, but counted as 4.
            var builder = new LogLoadTimeBuilder { Category = category, LoadTime = loadSeconds };
            SharedState.FillBuilder(builder);
            facade.LogLoadTime(builder);
        }
        else SendCount("performance", (long)Math.Round(loadSeconds), new("load_time", "load_screen", "total_time", category, Settings.AppVersion), userData);
        loadType = LoadType.None;
    }

    public override bool OnStopInteractive()
    {
        if (!(IsReady() & Preconditions.True(isInteractive, "OnStopInteractive() has been called, but OnStartInteractive() was not called."))) return false;

        Log<AnalyticsService>.Trace("Analytics Service: OnStopInteractive()");
        return Run(() =>
        {
            // A load under way, such as one after a resume that no OnStartInteractive has ended,
            // keeps its type and its time.
            if (loadType == LoadType.None) BeginLoading(LoadType.AfterStopInteractive);
            lastState = GameState.StoppedInteractive;
            isInteractive = false;
            hooks.RaiseStopInteractive();
            RefreshAppLoadId(nameof(OnStopInteractive));
        });
    }

    // ---- Crashes ----

    /// <summary>Also reports crashes before <see cref="OnAppStarted"/>.</summary>
    public override bool OnCrash(string? crashInfo)
    {
        if (!IsAlive()) return false;
        // LogCrashMetric leaves out the session duration along with an empty text, so a
        // placeholder is needed to keep it.
        if (string.IsNullOrEmpty(crashInfo)) crashInfo = "None";
        Log<AnalyticsService>.Trace("Analytics Service: OnCrash('{0}')", crashInfo);
        return Attempt(() =>
        {
            var now = Now();
            // zeroUtcValue marks a session that has not started. Its crash is given a duration of
            // 0, not the time since that value.
            var seconds = startSession == zeroUtcValue ? 0 : (now - startSession).TotalSeconds;
            if (SharedState.LogServiceFacade is { } facade)
            {
                var builder = new LogCrashBuilder { Category = "crash", CrashInfo = crashInfo, SessionDuration = seconds };
                SharedState.FillBuilder(builder);
                facade.LogCrash(builder);
            }
            else SendCount("crash", (long)seconds, new("error", genus: Settings.AppVersion), crashInfo);
            // Done before the hook is raised, so a handler that throws cannot prevent it.
            RecordPotentialEndOfSession(save: true);
            // A crash may come before the start, when the app load id and the heartbeat must be
            // left alone.
            if (SharedState.HasStarted) RefreshAppLoadId(nameof(OnCrash));
            hooks.RaiseCrash(crashInfo);
            if (SharedState.HasStarted) InternalHeartBeat(raiseEvent: false);
        });
    }
}
