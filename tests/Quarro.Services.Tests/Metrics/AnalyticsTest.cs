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

/// <summary>Analytics that reports to a list. Time passes as the test says.</summary>
[Collection(nameof(SceneCollection))]
public abstract class AnalyticsTest : IDisposable
{
    protected KitClock Clock { get; } = new();
    protected AnalyticsHooks Hooks { get; } = new();
    protected AnalyticsSampler Sampler { get; } = new(true);

    /// <summary>What was reported: the name, the value, the levels and the attribute of counts.</summary>
    protected List<string> Sent => sent.Lines;

    readonly Noting sent = new();

    private protected SharedState State { get; private set; } = null!;
    private protected AnalyticsTelemetry Telemetry { get; private set; } = null!;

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

    sealed class Noting : TrackServiceNoOp
    {
        public readonly List<string> Lines = [];

        protected override Task<Result> Report(TrackApi kind, string line, ReadOnlySpan<object?> values, Func<TrackCallFactoryBase, TrackCallBase?> create)
        {
            Note(create(new JsonTrackCallFactory())!.SerializeData());
            return base.Report(kind, line, values, create);
        }

        public override Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent)
        {
            Lines.Add($"{trackEvent.EventName} {trackEvent.SerializeData()}");
            return base.LogEvent(trackEvent);
        }

        void Note(string data)
        {
            var told = JsonNode.Parse($"{{{data}}}")!;
            string?[] levels = ["kingdom", "phylum", "class", "family", "genus"];
            var place = string.Join('/', levels.Select(level => (string?)told[level!])).TrimEnd('/');
            Lines.Add(told["counter"] is { } counter ? $"{counter} {told["value"]} {place} {told["attribute"]}".TrimEnd() : data);
        }
    }
}
