/*
 * Checks which facts about the device are reported when the game starts or is returned to, and
 * which load ids go with them. The first test plays two whole installs that share their
 * preferences and reads what the back end received. The others call TrackAppLoadIdProvider
 * directly with a Recorder, which notes the names of the reports and can act as if offline. What
 * is left out on a later start depends on what an earlier one wrote to the preferences.
 */
using System.Globalization;
using Quarro.Core.Platform;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Track;
using Quarro.Services.Tests.Authentication;

namespace Quarro.Services.Tests.Track;

public sealed class AppLoadIdTests : TrackTest
{
    /// <summary>
    /// In the order in which they are sent. The empty last entry stands for the demographics event,
    /// which has no counter; Counters turns that into "".
    /// </summary>
    static readonly string[] facts =
    [
        "cold_app_load_id", "server_load_id", "qdk_version", "qdk_language", "client_build_version", "client_os_version", "client_make", "client_model_version",
        "client_network_carrier", "client_network_connection", "cold_app_load_counter", "device_memory_capacity_bytes", "time_zone", "locale", "client_memory",
        "client_model", "android_id", "google_aid", "",
    ];

    [Fact]
    public void The_first_start_reports_all_facts_about_the_device_and_later_ones_leave_out_unchanged_ones()
    {
        var preferences = new InMemoryPreferences();
        var first = Begin(preferences);
        var firstId = Play(first);
        // The 19 facts come first, followed by two counts from signing in, which makes 21.
        Assert.Equal([.. facts, "qis_auth", "qis_auth"], Counters().Take(21));
        Assert.Equal((firstId, "CurrentAppLoadId"), ((long)Events.First()["value"]!, (string?)Events.First()["phylum"]));
        // Index 18 is the last of the 19 facts, the one without a counter.
        Assert.Equal("demographic.player_demographics.1.0.0", (string?)Events.ElementAt(18)["qtrackEvent"]);
        Assert.Equal("7_appLoadId-metadata_internal", (string?)Events.ElementAt(18)["channel"]);

        var before = Events.Count();
        Play(Begin(preferences));
        var later = Events.Skip(before).ToList();
        // Two facts are left out because the version of the system was reported a moment ago, so
        // 19 - 2 = 17 remain.
        Assert.Equal(facts.Except(["client_os_version", "device_memory_capacity_bytes"]), Counters().Skip(before).Take(17));
        // The first start reports its own id as the value, for want of an earlier one. The second
        // reports the id of the start before it.
        Assert.Equal((firstId, 2), ((long)later[0]["value"]!, (int)later.Find(static item => (string?)item["counter"] == "cold_app_load_counter")!["value"]!));

        long Play(Install game)
        {
            SignIn(game);
            var count = Events.Count();
            Until(() => Events.Count() > count + 18);
            // Read before the install is disposed, because a disposed track package no longer has
            // a service.
            var id = game.Track.Service.AppLoadId!.Value;
            game.Dispose();
            return id;
        }

        IEnumerable<string> Counters() => Events.Select(static item => (string?)item["counter"] ?? "");
    }

    /// <summary>
    /// The stored text is a timestamp, a percent sign and the version, where {0} is filled with the
    /// present time and {1} with the present version. A time that is old, in the future or
    /// unreadable leads to a new report, but a matching version with no time at all does not.
    /// </summary>
    [Theory]
    [InlineData("", true)]
    [InlineData("{0}%{1}", false)]
    [InlineData("{0}%another", true)]
    [InlineData("9%{1}", true)]            // long ago
    [InlineData("99999999999%{1}", true)]  // before somebody set the clock back
    [InlineData("no time%{1}", true)]
    [InlineData("{1}", false)]
    public void The_operating_system_is_reported_when_it_has_changed_and_after_a_week(string stored, bool isReported)
    {
        var preferences = new InMemoryPreferences();
        preferences.SetString(QTrackClientOsVersion.ClientOsVersionKey, string.Format(CultureInfo.InvariantCulture, stored, TimeUtil.CurrentTimestamp(), DeviceInfo.OperatingSystem));
        var recorder = new Recorder();
        new TrackAppLoadIdProvider(preferences, Start().Client, new(), null, false).InitializeAppLoadId(recorder);
        Assert.Equal(isReported, recorder.Reports.Contains("client_os_version"));
        Assert.DoesNotContain("device_memory_capacity_bytes", recorder.Reports);   // reported only with a new version, and there is none
    }

    [Fact]
    public void Returning_to_the_game_creates_a_new_id_and_repeats_reports_that_were_not_confirmed()
    {
        var recorder = new Recorder();
        var hooks = new TrackHooks();
        var raised = new List<long>();
        hooks.AppLoadIdInitialized += (_, args) => raised.Add(args.AppLoadId);
        hooks.AppLoadIdRefreshed += (_, args) => raised.Add(args.AppLoadId);
        var ids = new TrackAppLoadIdProvider(new InMemoryPreferences(), Start().Client, hooks, null, false);

        // Refreshing before anything was initialized first creates the cold id and then the warm
        // one, which is why the hooks see them in this order.
        var warm = ids.RefreshAppLoadId(recorder, "back", true);
        var cold = ids.ColdAppLoadId(recorder);
        // Asking again returns the existing ids. The check of raised below also shows that these
        // calls raised no further event.
        Assert.Equal((cold, warm), (ids.InitializeAppLoadId(recorder), ids.CurrentAppLoadId(recorder)));
        Assert.Equal([cold!.Value, warm!.Value], raised);
        Assert.NotEqual(cold, warm);

        recorder.Reports.Clear();
        // The recorder is still offline, so this refresh repeats the unconfirmed one above and
        // fails as well. The second repeats that and is confirmed, so the third has nothing to
        // repeat.
        ids.RefreshAppLoadId(recorder);   // the last one was not confirmed
        recorder.IsOnline = true;
        ids.RefreshAppLoadId(recorder);
        ids.RefreshAppLoadId(recorder);
        string[] refresh = ["warm_app_load_id", "server_load_id", "warm_app_load_counter"];
        Assert.Equal(["again", .. refresh, "again", .. refresh, .. refresh], recorder.Reports);
    }

    sealed class Recorder : TrackServiceNoOp
    {
        public List<string> Reports { get; } = [];
        public bool IsOnline { get; set; }

        public override Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent)
        {
            // Takes the second part of a dotted name: "demographic.player_demographics.1.0.0"
            // would become "player_demographics".
            Reports.Add(trackEvent.EventName!.Split('.')[1]);
            return base.LogEvent(trackEvent);
        }

        public override Task<Result<LogEventsResult, LogEventsError>> LogEvents(IEnumerable<TrackEventBase> trackEvents)
        {
            foreach (var item in trackEvents) LogEvent(item);
            // The names are noted even when offline, since the test is about what was attempted.
            // The error tells the provider to keep the reports for the next time.
            return IsOnline ? base.LogEvents(trackEvents) : Task.FromResult(Result<LogEventsResult, LogEventsError>.Error(new LogEventsError(true)));
        }

        protected override Task<Result> Report(TrackApi kind, string line, ReadOnlySpan<object?> values, Func<TrackCallFactoryBase, TrackCallBase?> create)
        {
            // Reports that are repeated come through here and not through LogEvents, so one word
            // is enough to tell them apart.
            Reports.Add("again");
            return base.Report(kind, line, values, create);
        }
    }
}
