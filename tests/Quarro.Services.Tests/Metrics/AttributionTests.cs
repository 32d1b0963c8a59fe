/*
 * Follows events from UATracker through its Adjust strategy to a mock library, and checks which
 * tokens, parameters and revenue arrive there. Events made before StartTrackingSession are queued,
 * and starting the session sends them, followed by the events of the start itself. The mock
 * library raises the success and failure callbacks, which end events and can lead to a report to
 * the track service, recorded by Facade. The mock, the preferences and the recorder are shared by
 * all trackers of a test, so creating another tracker imitates a restart of the game.
 */
using Quarro.Core.QLogger;
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Metrics.UserAcquisition;
using Quarro.Metrics.UserAcquisition.ExternalFacades;
using Quarro.Qdk.Services.Common;

namespace Quarro.Services.Tests.Metrics;

/// <summary>Tests of attribution: the events that are sent to the library which finds out where a player has come from.</summary>
public sealed class AttributionTests : EngineTest
{
    readonly MockAdjustWrapper library = new();
    /// <summary>
    /// Keeps the last version of the game from one tracker to the next, which the update test
    /// relies on.
    /// </summary>
    readonly InMemoryPreferences preferences = new();
    readonly Facade trackService = new();

    /// <summary>
    /// The change is applied after the default tokens, so a test can remove or replace any of them.
    /// There is no default token for reaching a level, which some tests use.
    /// </summary>
    UATracker Track(Action<AdjustSettings.Builder>? change = null, bool hasTrackService = true)
    {
        var settings = new AdjustSettings.Builder("app")
        {
            AdjustDeviceTrackingToken = "device", AppOpenToken = "open", FTUECompleteToken = "ftue", GameUpdatedToken = "updated", PurchaseToken = "purchase",
            RegistrationToken = "registration", AdjustWrapperOverride = library,
        };
        change?.Invoke(settings);
        return new(preferences, new AdjustTrackerStrategy(hasTrackService ? trackService : null, settings.Build()));
    }

    static SessionStartSettings Session(string version = "1.0") => new("20000000001", "7", TrackerEnvironment.Production, version);

    IEnumerable<string> Sent => library.AdjustEvents.Select(static sent => sent.Token);

    [Fact]
    public void Events_are_queued_until_the_session_of_a_player_starts()
    {
        // An event without a token takes a place in the queue too: with room for two, the third
        // event is refused and "updated" never appears.
        using var tracker = Track(static settings => settings.MaxEventQueueSize = 2);
        Assert.True(tracker.OnFTUECompleted());
        Assert.True(tracker.OnLeveledUp("3"));   // has no token
        Assert.False(tracker.OnGameUpdated());
        Assert.Empty(Sent);
        tracker.StartTrackingSession(Session());
        Assert.Equal(["ftue", "device", "open"], Sent);
        // Before the session, the same call returned true because it was only queued; now the
        // missing token is noticed at once.
        Assert.False(tracker.OnLeveledUp("3"));
        tracker.OnApplicationResumed();
        Assert.Equal("open", Sent.Last());
    }

    [Fact]
    public void An_event_contains_its_parameters_in_order_and_its_revenue()
    {
        using var tracker = Track();
        tracker.StartTrackingSession(Session());
        // Removes the events of the session start, so that only those made below are compared.
        library.AdjustEvents.Clear();
        Assert.True(tracker.TrackPurchase("USD", 4.99m, new("t1", null, null)));
        Assert.True(tracker.OnRegistration(Snid.QuarroIdentityService));
        // A revenue of zero or an empty currency is refused. A purchase known only by its
        // transaction id is accepted and has no revenue.
        Assert.False(tracker.TrackPurchase("USD", 0.0, null));
        Assert.False(tracker.TrackPurchase("", 4.99, null));
        Assert.True(tracker.TrackPurchase("t2"));
        // Formatting with the invariant culture keeps the decimal point of 4.99 on any machine,
        // and trimming removes the gap left by a missing revenue.
        Assert.Equal(
            ["4.99 USD event_name=Purchase transaction_id=t1", "event_name=Registration registrar=QisGameAccount", "event_name=Purchase transaction_id=t2"],
            library.AdjustEvents.Select(static sent =>
                FormattableString.Invariant($"{sent.Revenue?.Amount} {sent.Revenue?.Currency} {string.Join(' ', sent.CallbackParameters.Select(static parameter => $"{parameter.Key}={parameter.Value}"))}").Trim()));
    }

    [Fact]
    public void The_end_of_each_event_is_raised_once_and_the_first_success_is_reported_to_the_track_service()
    {
        using var tracker = Track();
        var raised = new List<string>();
        tracker.UATrackEventStarted += (_, info) => raised.Add($"+{info.eventName} {info.guid}");
        tracker.UATrackEventEnded += (_, info) => raised.Add($"-{info.success} {info.guid}");
        tracker.StartTrackingSession(Session());
        // Starting the session raises events of its own, which must not be counted here.
        raised.Clear();
        // Two open events have the same token and differ only in their guid. The first answer ends
        // the older one and the second the newer one; the third finds no open event and raises
        // nothing, which leaves two starts and two ends.
        tracker.OnFTUECompleted();
        tracker.OnFTUECompleted();
        library.FireEventSuccessDelegate(new("ok", "ftue", "ad"));
        library.FireEventFailureDelegate(new("unique", "ftue"));
        library.FireEventSuccessDelegate(new("ok", "ftue", "ad"));
        Assert.Equal(4, raised.Count);
        // The guids of the ends must appear in the same order as those of the starts.
        Assert.Equal(raised.Take(2).Select(static line => line.Split(' ')[1]), raised.Skip(2).Select(static line => line.Split(' ')[1]));
        Assert.Equal(["-True", "-False"], raised.Skip(2).Select(static line => line.Split(' ')[0]));
        // Although the library reports success twice, only one call reaches the track service.
        Assert.StartsWith("adjust_device_tracking", Assert.Single(trackService.Calls));
        Assert.EndsWith("1.0 ad", trackService.Calls[0]);
    }

    [Fact]
    public void Each_event_is_counted_once_by_the_track_service_even_if_it_was_queued()
    {
        using var tracker = Track(static settings => settings.EnableQTrackAdjustEvents = true);
        // The purchase is made before the session, so it passes through the queue. Counting it
        // both when queued and when sent would double the three lines expected below.
        tracker.TrackPurchase("USD", 4.99, new("t1", null, null));
        tracker.StartTrackingSession(Session());
        Assert.Equal(
            ["token Purchase purchase", "revenue Purchase 4.99 USD", "cb_param Purchase transaction_id t1"],
            trackService.Calls.Where(static line => line.Contains("Purchase")));
        Assert.DoesNotContain(trackService.Calls, static line => line.Contains("client_device_ts"));
    }

    [Fact]
    public void An_update_of_the_game_is_reported_once()
    {
        // The first start has no earlier version to compare with and the second finds the same
        // one. Only the change to 1.1 is an update, and the last start finds 1.1 already saved.
        foreach (var version in new[] { "1.0", "1.0", "1.1", "1.1" })
            using (var tracker = Track()) tracker.StartTrackingSession(Session(version));
        Assert.Single(Sent, static token => token == "updated");
        Assert.False(preferences.IsChanged);   // the version was saved immediately
    }

    [Fact]
    public void The_library_is_not_started_with_incomplete_settings()
    {
        using var log = new CapturedLog();
        // Purchase verification needs tokens for four purchase events, and each missing one is
        // logged by name. The second tracker has no app token. Neither may start the library.
        using (var tracker = Track(static settings => (settings.PurchaseToken, settings.UsingPurchaseVerification) = (null, true))) tracker.StartTrackingSession(Session());
        using (var tracker = Track(static settings => settings.AppToken = "")) tracker.StartTrackingSession(Session());
        Assert.False(library.TestAdjustStarted);
        // Messages that begin with "Adjust" have the telling word in second place, the others in
        // third.
        Assert.Equal(
            ["\"Purchase\"", "\"PurchaseFailed\"", "\"PurchaseUnknown\"", "\"PurchaseNotVerified\"", "failed", "failed"],
            log.Lines.Where(static line => line.Level is LogLevel.Error).Select(static line => line.Message.Split(' ')[line.Message.StartsWith("Adjust", StringComparison.Ordinal) ? 1 : 2]));
    }

    /// <summary>
    /// The accepted numbers lie in two ranges. The first runs from 20000000000 up to but not
    /// including 50000000000; the second includes 70000000000 and ends at 99999999999999. The cases
    /// sit on these edges, and a negative number or a text is refused.
    /// </summary>
    [Theory]
    [InlineData("20000000000", true)]
    [InlineData("19999999999", false)]
    [InlineData("49999999999", true)]
    [InlineData("50000000000", false)]
    [InlineData("70000000000", true)]
    [InlineData("99999999999999", true)]
    [InlineData("100000000000000", false)]
    [InlineData("-20000000000", false)]
    [InlineData("ada", false)]
    public void Only_numbers_in_certain_ranges_are_ids_of_players(string id, bool isPlayer) => Assert.Equal(isPlayer, SessionStartSettings.IsValidQID(id));

    [Fact]
    public void AdjustOptions_keeps_the_first_token_of_an_event_and_AdjustSettings_the_last()
    {
        // The later assignment replaces "a" with "b" here, while AdjustOptions below keeps "a".
        // Custom events added under similar names leave the AppOpenToken property at "b".
        var settings = new AdjustSettings.Builder("app") { AppOpenToken = "a" };
        settings.AppOpenToken = "b";
        settings.AddCustomEvent("AppOpen", "c");
        settings.AddCustomEvent("appopen", "d");
        var older = new AdjustOptions("app") { AppOpenToken = "a" };
        older.AppOpenToken = "b";
        // The event is added to the clone only; the options it was copied from must not know it.
        var copy = older.DeepClone().AddCustomEvent("mine", "e");
        Assert.Equal(("b", "d", "a", "e", false), (settings.AppOpenToken, settings.GetEventToken("appopen"), older.AppOpenToken, copy.GetEventToken("mine"), older.HasEventDefinition("mine")));
    }

    [Fact]
    public void Events_reach_the_library_also_without_a_track_service()
    {
        using var tracker = Track(static settings => settings.EnableQTrackAdjustEvents = true, hasTrackService: false);
        Assert.True(tracker.OnFTUECompleted());
        tracker.StartTrackingSession(Session());
        // A success is normally passed on to the track service, so this callback must also work
        // when there is none.
        library.FireEventSuccessDelegate(new("ok", "ftue", "ad"));
        Assert.Equal(["ftue", "device", "open"], Sent);
    }

    /// <summary>Records the events that are sent to the track service.</summary>
    sealed class Facade : TrackServiceBase
    {
        public readonly List<string> Calls = [];

        public override long CurrentAppLoadId => 5;

        public override void LogAssociate(string? key, string? value1, string? kingdom, string? phylum, string? clazz, string? family, string? genus, string? value4) =>
            Calls.Add($"{key} {value1} {family} {genus} {value4}");

        /// <summary>
        /// The event is first converted to a count. The common prefixes are then cut from its name
        /// to keep expected lines short, and levels that are null are left out, so a line does not
        /// show which level a word came from.
        /// </summary>
        public override void LogEvent(QTrackTaxonomy taxonomy)
        {
            var count = taxonomy.ToQTrackCountTaxonomy();
            Calls.Add(string.Join(' ', new[] { count.Counter!.Replace("count.qtrack_adjust_", "").Replace("event_", ""), count.Kingdom, count.Phylum, count.Class, count.Family, count.Genus }.Where(static text => text is not null)));
        }

        /// <summary>
        /// The base class requires these methods, but calls to them leave no trace in the list, so
        /// no test here would notice them.
        /// </summary>
        public override void LogConversionValue(int value) { }
        public override void LogIosAdNetworkAttributionRegistration() { }
        public override void LogIosAppTrackingTransparencyConsent(string? attAuthStatus, string? attSurface) { }
        public override void LogIosAppTrackingTransparencyConsent(string? attSurface) { }
    }
}
