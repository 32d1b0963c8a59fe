/*
 * Checks the text that QTrack events are serialised to and the conditions under which the QTrack
 * modules accept them. The modules of a test share one QTrackSharedState: QTrackCore marks the
 * start and the shutdown of the app there, and the other modules refuse events outside that span.
 * Recorder stands in for the track service and lists what gets through, while CapturedLog shows
 * why the rest was refused. LogEvent reports a refusal by returning false, not by throwing.
 */
using Quarro.Core.Net;
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Metrics.QTrack;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;
using Quarro.Services.Tests.Track;

namespace Quarro.Services.Tests.Metrics;

public sealed class QTrackTests
{
    static readonly Pid ada = new(20_000_000_001), bert = new(20_000_000_002);

    /// <summary>
    /// Each row holds the expected event name, the event and its expected members. The bodies are
    /// compared as text, so the order of the members counts. Player IDs are written as strings, and
    /// an unset Sender becomes "0". An unset Amount is left out of the economy event, while an
    /// unset Action is written as null. Guild events join role and rank, so a leader of rank 1
    /// gives "LEADER:1" and an event with neither gives ":0". The system ban writes "SYSTEM:3"
    /// although its Role is set to member. The spaces inside the raw strings keep their quotes
    /// apart from the delimiters.
    /// </summary>
    public static TheoryData<string, QTrackEvent, string> Bodies => new()
    {
        { "economy.game_economy", new QTrackGameEconomyAction { Currency = "coin", Action = "shop" }, """ "currency1":"coin","kingdom":"shop","currencyFlow":null,"currency2":null,"amount2":0 """ },
        {
            "economy.game_economy",
            new QTrackGameEconomyAction { Currency = "coin", Amount = -5, FreeStartingBalance = 5, PaidStartingBalance = 5, TotalEndingBalance = 0 },
            """ "currency1":"coin","amount1":-5,"kingdom":null,"currencyFlow":null,"amount3":5,"family":"5","currency2":null,"amount2":0,"currency4":"0" """
        },
        { "count.adjust_attribution", new QTrackAdjustAttributionEvent { AdjustId = "a" }, """ "counter":"adjust_id","kingdom":"a" """ },
        { "visit.player_active", new QTrackPlayerActiveEvent { SNUId = "QisGameAccount" }, """ "SNUid":"QisGameAccount","isActive":false """ },
        { "install.player_auth", new QTrackPlayerAuthEvent { ClientId = 3, Channel = "pn" }, """ "clientId":3,"channel":"pn" """ },
        { "count.device_locale", new QTrackDeviceLocaleEvent { Locale = "de" }, """ "counter":"locale","kingdom":"de","phylum":"device_platform_lang" """ },
        {
            "message.messaging_notification_scheduled", new QTrackScheduledNotificationAction { Sender = ada, TemplateId = "7" },
            """ "fromPlayerId":"20000000001","channel":null,"overrideFamily":"7:","overrideClass":":","overrideGenus":null,"overrideKingdom":"scheduled","status":null """
        },
        {
            "message.friend_list", new QTrackPlayerGraphAction { Sender = ada, Recipients = [ada, bert], Action = "created" },
            """ "fromPlayerId":"20000000001","targetPlayerIds":["20000000001","20000000002"],"overrideFamily":"created","channel":"game_client" """
        },
        { "message.friend_list", new QTrackPlayerGraphAction(), """ "fromPlayerId":"0","targetPlayerIds":null,"overrideFamily":null,"channel":"game_client" """ },
        { "social.gifts", new QTrackPlayerGiftAction { Gift = "" }, """ "action":"gift","kingdom":null,"phylum":"","amount":0 """ },
        {
            "payment.payment_iap", new QTrackInAppPurchaseEvent { PaymentProvider = new("google_play"), PackagePrice = 4.99 },
            """ "provider":"GOOGLE_PLAY","currency1":null,"amount1":0,"kingdom":null,"phylum":4.99,"transId":null,"receiptId":0,"local_currency_code":null,"local_amount":0,"amount2":0,"status":null """
        },
        {
            "count.guilds_guild_create",
            new QTrackGuildCreateEvent { Id = 42, Role = QTrackGuildEvent.RoleLeader, Rank = 1, Environment = QTrackGuildEvent.EnvironmentProduction, InviteStatus = QTrackGuildCreateEvent.InviteStatusOpen },
            """ "counter":"game_client","value":42,"kingdom":"create_guild","phylum":"LEADER:1","attribute":"production","genus":"open" """
        },
        {
            "count.guilds_player_system_ban", new QTrackGuildPlayerSystemBanEvent { Role = QTrackGuildEvent.RoleMember, Rank = 3, Action = QTrackGuildPlayerSystemBanEvent.ActionSystemBan },
            """ "counter":"game_client","value":0,"kingdom":"System_Ban","phylum":"SYSTEM:3","attribute":null """
        },
        {
            "count.guilds_member_role", new QTrackGuildMemberRoleEvent { Action = "add_role", TargetPlayer = ada, TargetPlayerRole = "MEMBER" },
            """ "counter":"game_client","value":0,"kingdom":"add_role","phylum":":0","attribute":null,"family":"20000000001","genus":"MEMBER:" """
        },
        { "count.guilds_member_leave", new QTrackGuildMemberLeaveEvent { MemberCount = 9 }, """ "counter":"game_client","value":0,"kingdom":"leave_guild","phylum":":0","attribute":null,"genus":9 """ },
    };

    /// <summary>
    /// ClientDeviceTs is set to 9 because a real timestamp would differ on each run. It is written
    /// after the event's own members, so the test appends it to the trimmed body instead of
    /// repeating it in each row.
    /// </summary>
    [Theory, MemberData(nameof(Bodies))]
    public void Events_are_serialised_with_their_name_and_members(string name, QTrackEvent tracked, string body)
    {
        ((CatalogEvent)tracked).ClientDeviceTs = 9;
        var sent = tracked.ToTrackEvent()!;
        Assert.Equal((name, body.Trim() + ",\"clientDeviceTs\":9"), (sent.EventName, sent.SerializeData()));
    }

    [Fact]
    public void Modules_accept_events_only_between_the_start_and_the_shutdown_of_the_app()
    {
        using var log = new CapturedLog();
        var track = new Recorder();
        // All modules below get this one state, which is how a call on core changes what locale
        // and shop accept.
        using var state = new QTrackSharedState(new QTrackSettings.Builder("7", "1").Build(), track, new InMemoryPreferences(), new Common());
        var (core, locale, shop) = (new QTrackCore(state), new QTrackLocale(state), new QTrackInAppPurchase(state));
        var german = new QTrackGameLocaleEvent { Locale = "de" };

        Assert.False(locale.LogEvent(german));
        core.OnAppStarted();
        Assert.True(locale.LogEvent(german));
        // The cast selects the overload for device locales. A null event is refused and logged.
        Assert.False(locale.LogEvent((QTrackDeviceLocaleEvent?)null));
        Assert.False(shop.LogEvent(new QTrackInAppPurchaseEvent()));   // has no payment provider
        // Disposing ends this module alone. The shared state is still started, so the locale
        // update through core is accepted afterwards.
        locale.Dispose();
        Assert.False(locale.LogEvent(german));
        Assert.True(core.OnAppLocaleUpdate("game_ui_lang", "fr"));   // this method has its own module
        core.OnAppShutdown();
        // A module created after the shutdown is refused as well, since the started flag belongs
        // to the state and not to the module. The log gives the same reason as before the start.
        Assert.False(new QTrackLocale(state).LogEvent(german));

        // Two events got through: the German locale sent after the start and the French one sent
        // through core.
        Assert.Equal(["count.game_locale", "count.game_locale"], track.Events);
        Assert.Equal(["QTrackCore.OnAppStarted", "QTrackCore.OnAppShutdown"], track.AppLoads);
        // The five refusals log one error each, in the order of the calls: too early, null event,
        // no payment provider, disposed module, after the shutdown. Splitting at ". " keeps the
        // last sentence of each message, so the text before it may change freely.
        Assert.Equal(
            ["LogEvent has been called before AppStarted", "device locale", "LogEvent failed", "QTrackGameLocaleEvent was already disposed when calling LogEvent", "LogEvent has been called before AppStarted"],
            log.Lines.Where(static line => line.Level is Quarro.Core.QLogger.LogLevel.Error).Select(static line => line.Message.Split(". ")[^1]));
    }

    [Fact]
    public void Demographics_need_a_source_and_their_channel_contains_the_app_id()
    {
        var track = new Recorder();
        // HasStarted is set by hand, which spares this test a QTrackCore. Without it the first
        // LogEvent would be refused for the wrong reason.
        using var state = new QTrackSharedState(new QTrackSettings.Builder("7", "1").Build(), track, new InMemoryPreferences(), new Common()) { HasStarted = true };
        var module = new QTrackDemographics(state);
        var who = new QTrackPlayerDemographicsData { SurfaceLocation = "profile", SourceLocation = "internal" };
        Assert.False(module.LogEvent(who));
        who.SourceAppId = "another";
        Assert.True(module.LogEvent(who));
        // The 7 is the app ID from the settings. The SourceAppId "another" is required but does
        // not appear in the channel.
        Assert.Equal("7_profile_internal", who.GetChannel());
    }

    /// <summary>Missing parts are logged. The game that called goes on.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Modules_without_state_or_service_reject_everything_without_an_exception(bool hasState)
    {
        using var log = new CapturedLog();
        // The first case has a state whose four parts are null, the second has no state at all.
        using var state = hasState ? new QTrackSharedState(null!, null!, null!, null!) : null;
        var core = new QTrackCore(state);
        // The app lifecycle methods need only the state, so they succeed even when the track
        // service is missing. Because OnAppStarted has run by then, the events below are refused
        // for the missing service and not for a missing start.
        Assert.Equal([hasState, hasState, hasState, hasState], [core.OnAppStarted(), core.OnAppPaused(), core.OnAppResumed(), core.OnUserAuthenticated()]);
        Assert.False(core.OnAppLocaleUpdate("game_ui_lang", "fr"));
        Assert.False(new QTrackDemographics(state).LogEvent(new() { SourceAppId = "7", SurfaceLocation = "profile", SourceLocation = "internal" }));
        Assert.Equal(hasState, core.OnAppShutdown());
        // Without settings the key is still built and ends at its underscore. Without a state it
        // is null.
        Assert.Equal(hasState ? "Quarro_Metrics_QTrack_adjust_id_" : null, new QTrackAdjust(state).PrefsAdjustIdKey);
        // The log has to name the part that was missing, which differs between the two cases.
        Assert.Contains(log.Messages, message => message.EndsWith(hasState ? "trackService" : "sharedState", StringComparison.Ordinal));
    }

    /// <summary>A common package in which no player is signed in.</summary>
    sealed class Common : ServicesCommonPackageBase
    {
        public override ServicesSettings Settings { get; } = new();
        /// <summary>
        /// A real service client on top of a web client that does nothing, so the modules find a
        /// complete package but send no requests.
        /// </summary>
        public override ServiceClientBase Client { get; } = new ServiceClient(new WebClientNoOp(), new());
    }

    /// <summary>
    /// Notes each event name before passing the event to the no-op service, so Events holds just
    /// what the modules let through.
    /// </summary>
    sealed class Recorder : TrackServiceNoOp
    {
        public readonly List<string?> Events = [], AppLoads = [];

        public override Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent)
        {
            Events.Add(trackEvent.EventName);
            return base.LogEvent(trackEvent);
        }

        /// <summary>
        /// Both calls write to the same list, so AppLoads shows the actions and their order but not
        /// which of the two methods was used.
        /// </summary>
        public override long? InitializeAppLoadId(string? action, bool analyticsTriggered = false) => AddAppLoad(action);
        public override long? RefreshAppLoadId(string? action, bool analyticsTriggered = false) => AddAppLoad(action);

        /// <summary>
        /// Returns null as the app load ID, so the modules must cope without one.
        /// </summary>
        long? AddAppLoad(string? action)
        {
            AppLoads.Add(action);
            return null;
        }
    }
}
