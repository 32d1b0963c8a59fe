/*
 * Checks how telemetry gathers durations and code flows and sends them as summed reports. The
 * tests move time with Clock.Pass, but passing time sends nothing by itself: a due report leaves
 * with the next recorded event, finished code flow or heartbeat. Sent holds the resulting counts
 * as text, with a kind, a number and a path separated by spaces. QuickLog replaces the log service
 * to test sending that triggers more telemetry.
 */
using Quarro.Core.Util;
using Quarro.Metrics.Analytics;
using Quarro.Metrics.Analytics.Adapters;

namespace Quarro.Services.Tests.Metrics;

public sealed class TelemetryTests : AnalyticsTest
{
    [Fact]
    public void Durations_are_sent_as_an_average_and_percentiles()
    {
        Begin();
        for (var i = 1; i <= 9; i++) Telemetry.OnRecordedEvent("load", "map", TimeSpan.FromMilliseconds(10));
        Clock.Pass(60);
        // This event makes the report due and is still part of it: (9 × 10 + 120000) / 10 = 12009.
        // With ten sorted values, p90 is already the tenth, hence 120000 and not 10.
        Telemetry.OnRecordedEvent("load", "map", TimeSpan.FromMinutes(2));
        Assert.Equal(
            ["12009 average", "10 p50", "120000 p90", "120000 p95", "120000 p99", "120000 p100"],
            Sent.Select(static count => count.Split(' ')).Select(static count => $"{count[1]} {count[2].Split('/')[2]}"));
        // The first 10 is the median in milliseconds, the second the number of events.
        Assert.StartsWith("event 10 load/InGame/p50/10/map", Sent[1]);
    }

    [Fact]
    public void Pauses_are_not_counted_and_events_that_never_end_are_discarded()
    {
        var analytics = Begin();
        var (durations, discarded, missing) = (new List<double>(), new List<string?>(), new List<string?>());
        Hooks.RecordedEvent += (_, args) => durations.Add(args.Duration.TotalSeconds);
        Hooks.DiscardedRecordedEvent += (_, args) => discarded.Add(args.EventName);
        Hooks.MissingCodeFlow += (_, args) => missing.Add(args.CodeFlowName);

        Assert.True(Telemetry.BeginRecordedEvent("a", out var id));
        analytics.OnAppPaused();
        // An event begun during the pause starts to count at the resume. Of the 601 seconds that
        // pass, both events keep only the last one.
        Assert.True(Telemetry.BeginRecordedEvent("late", out var late));
        Clock.Pass(600);
        analytics.OnAppResumed();
        Clock.Pass(1);
        Assert.True(Telemetry.EndRecordedEvent(id));
        // An ID can be ended only once.
        Assert.False(Telemetry.EndRecordedEvent(id));
        Assert.True(Telemetry.EndRecordedEvent(late));
        Assert.Equal([1, 1], durations);

        Telemetry.BeginRecordedEvent("b", out _);
        for (var i = 0; i < 3; i++) Telemetry.BeginCodeFlow($"flow {i}", null, out _);
        Clock.Pass(300);
        // Drops the counts sent so far, so that only those of the heartbeat remain.
        Sent.Clear();
        analytics.OnHeartBeat();
        Assert.Equal(["b", "flow 0", "flow 1", "flow 2"], discarded.Concat(missing));
        // The flow names contain a space, so splitting "flow 0" leaves "flow" as the third word.
        // Three counts in all also show that the discarded event "b" sends none.
        Assert.Equal(["flow", "flow", "flow"], Sent.Select(static count => count.Split(' ')[2]));
        Assert.All(Sent, static count => Assert.StartsWith("code_flow 1", count));
    }

    [Fact]
    public void At_the_limit_only_events_with_new_names_are_refused()
    {
        Begin(static settings => (settings.TelemetryRecordEventLimit, settings.TelemetryCodeFlowLimit) = (2, 2));
        // With room for two names, "c" is refused, but the second "a" still counts because its
        // name is already known.
        foreach (var name in new[] { "a", "b", "c", "a" })
        {
            Telemetry.OnRecordedEvent(name, TimeSpan.FromMilliseconds(10));
            Telemetry.BeginCodeFlow(name, null, out var id);
            Telemetry.EndCodeFlowWithSuccess(id, null);
        }
        // Each flow has ended by now, so this ID belongs to none that is running.
        Assert.False(Telemetry.EndCodeFlowWithFailure(new(1), ""));
        Clock.Pass(60);
        Telemetry.OnRecordedEvent("b", TimeSpan.FromMilliseconds(10));
        Telemetry.BeginCodeFlow("d", null, out var last);
        Telemetry.EndCodeFlowWithFailure(last, "no");   // sending the due reports makes room for new names
        // The first "d" ended after the reports had left, so it waits for the next one and is sent
        // together with the second "d" as 2.
        Clock.Pass(120);
        Telemetry.BeginCodeFlow("d", null, out last);
        Telemetry.EndCodeFlowWithFailure(last, "no");

        Assert.Equal(["a/InGame/average/2", "b/InGame/average/2"], Sent.Where(static count => count.Contains("average")).Select(static count => count.Split(' ')[2]));
        Assert.Equal(
            ["2 a/InGame/Success/2", "1 b/InGame/Success/1", "2 d/InGame/Failure_no/2"],
            Sent.Where(static count => count.StartsWith("code_flow", StringComparison.Ordinal)).Select(static count => string.Join(' ', count.Split(' ')[1..3])));
    }

    [Fact]
    public void A_log_service_that_answers_immediately_gets_each_report_once()
    {
        var log = new QuickLog();
        Begin(settings => settings.LogServiceFacade = log);
        Telemetry.OnRecordedEvent("load", TimeSpan.FromMilliseconds(10));
        Telemetry.BeginCodeFlow("flow", null, out var flow);
        Clock.Pass(60);
        Telemetry.EndCodeFlowWithSuccess(flow, null);
        // Sends the due event report. As the log service answers at once, each call it gets raises
        // new telemetry while the report is still being sent.
        Telemetry.OnRecordedEvent("load", TimeSpan.FromMilliseconds(30));
        Assert.Equal(
            ["codeFlow_flow_Success_", "event_load_average", "event_load_p100", "event_load_p50", "event_load_p90", "event_load_p95", "event_load_p99"],
            log.Categories.Where(static category => !category.Contains("LogPerformance")).Order(StringComparer.Ordinal));
        // Telemetry about the log calls themselves may add a few entries, but it must not go on
        // feeding itself.
        Assert.InRange(log.Categories.Count, 7, 20);
    }

    /// <summary>A log service whose calls are completed before they return.</summary>
    sealed class QuickLog : LogServiceBase
    {
        public List<string> Categories { get; } = [];

        public override void LogPerformance(LogPerformanceBuilder builder)
        {
            Categories.Add(builder.Category!);
            // The cap breaks an endless recursion, so that a failure shows up in the count and not
            // as a stack overflow.
            if (Categories.Count < 1000) RaiseBeginLog(this, new(Task.FromResult(Result.Success()), nameof(LogPerformance)));
        }

        public override void LogLoadTime(LogLoadTimeBuilder builder) { }
        public override void LogCrash(LogCrashBuilder builder) { }
        public override void StartBatch() { }
        public override void EndBatch() { }
    }

    /// <summary>
    /// The order survives the overflow of the counter: uint.MaxValue was issued before 1, although
    /// it is the larger number.
    /// </summary>
    [Fact]
    public void Ids_are_ordered_as_they_were_issued()
    {
        Assert.Equal([new(uint.MaxValue), new(1), new(2)], new RecordedEventId[] { new(2), new(uint.MaxValue), new(1) }.Order());
        Assert.Equal([new(uint.MaxValue), new(1), new(2)], new CodeFlowId[] { new(2), new(uint.MaxValue), new(1) }.Order());
    }
}
