/*
 * Runs an AnalyticsService on a clock that the test controls, with a recorder in the place of the
 * track service. Begin builds the shared state, the telemetry and the service, starts the service
 * and then discards the reports of the start, so a test sees only what it causes itself. The
 * recorder receives both plain calls and typed events and turns each into one line of text.
 */
using System.Text.Json.Nodes;
using Quarro.Core.Net;
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Metrics.Analytics;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;
using Quarro.Services.Tests.Track;
using Vessel.Tests;

namespace Quarro.Services.Tests.Metrics;

/// <summary>Base class of analytics tests. Reports are added to a list, and the test advances the clock.</summary>
[Collection(nameof(SceneCollection))]
public abstract class AnalyticsTest : IDisposable
{
    protected KitClock Clock { get; } = new();
    protected AnalyticsHooks Hooks { get; } = new();
    protected AnalyticsSampler Sampler { get; } = new(true);

    /// <summary>The reports that were sent. A count is written as its name, value, taxonomy levels and attribute.</summary>
    protected List<string> Sent => sent.Lines;

    /// <summary>
    /// One recorder serves each service that a test begins, but Begin clears its lines.
    /// </summary>
    readonly Recorder sent = new();

    private protected SharedState State { get; private set; } = null!;
    private protected AnalyticsTelemetry Telemetry { get; private set; } = null!;

    /// <summary>
    /// Can be called again within a test to start the game anew: State and Telemetry are then
    /// replaced, and passing the earlier preferences carries over what was saved in them.
    /// </summary>
    private protected AnalyticsService Begin(Action<AnalyticsSettings.Builder>? change = null, PreferencesBase? preferences = null)
    {
        var settings = new AnalyticsSettings.Builder("7", "1.4.0");
        change?.Invoke(settings);
        State = new(settings.Build()!, sent, preferences ?? new InMemoryPreferences());
        Telemetry = new(State, Hooks);
        var service = new AnalyticsService(State, Hooks, Sampler, Telemetry, new ServiceClient(new WebClientNoOp(), new()), null);
        Assert.True(service.OnAppStarted());
        Sent.Clear();
        return service;
    }

    public void Dispose() => Clock.Dispose();

    sealed class Recorder : TrackServiceNoOp
    {
        public readonly List<string> Lines = [];

        protected override Task<Result> Report(TrackApi kind, string line, ReadOnlySpan<object?> values, Func<TrackCallFactoryBase, TrackCallBase?> create)
        {
            // The call is built with the JSON factory to get its members as text; the base class
            // then supplies the result.
            AddCall(create(new JsonTrackCallFactory())!.SerializeData());
            return base.Report(kind, line, values, create);
        }

        public override Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent)
        {
            // The event name comes first, so a test has to skip it before parsing the members.
            Lines.Add($"{trackEvent.EventName} {trackEvent.SerializeData()}");
            return base.LogEvent(trackEvent);
        }

        void AddCall(string data)
        {
            // The serialised data is a bare list of members and needs braces to be valid JSON.
            var members = JsonNode.Parse($"{{{data}}}")!;
            string?[] levels = ["kingdom", "phylum", "class", "family", "genus"];
            // Empty levels in the middle keep their slash and those at the end lose it: "candle",
            // "", null, "4", "5" becomes candle///4/5, while "a" alone stays a.
            var place = string.Join('/', levels.Select(level => (string?)members[level!])).TrimEnd('/');
            // Calls without a counter, such as economy actions, are kept as their raw members.
            Lines.Add(members["counter"] is { } counter ? $"{counter} {members["value"]} {place} {members["attribute"]}".TrimEnd() : data);
        }
    }
}
