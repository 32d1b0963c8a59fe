using System.Net;
using System.Net.Sockets;
using Quarro.Core.Tests;
using Tallowmere.Account.Privacy;
using Tallowmere.Account.Terms;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Backend;
using Tallowmere.UI.Popups;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.App;

public sealed class LoadingTests : StartTest
{
    static readonly (string Name, Fault Fault)[] faults =
    [
        ("not processed", Fault.NotProcessed), ("silence", Fault.NoAnswer), ("cut off", Fault.CutOff), ("garbage", Fault.Garbage), ("down", Fault.Status(503)), ("refused", Fault.Refused("x")),
    ];

    [Fact]
    public void The_start_runs_all_loading_steps_in_order()
    {
        Begin();
        var seen = new List<string>();
        App.LoadingProgress += (progress, step) => seen.Add(FormattableString.Invariant($"{progress * 12:0} {step}"));
        App.AssetsLoaded += () => seen.Add("assets");
        App.PlayerLoaded += () => seen.Add("player");
        App.LoadingComplete += () => seen.Add("complete");
        Load();
        Assert.Equal(
            ["2 Data Services", "3 Notifs", "4 Assets", "assets", "5 Checking for updates", "7 Compliance", "8 Fetch Varo Data", "9 PID", "10 Words", "11 Player Data", "player", "12 Almost There", "complete"],
            seen);
        Assert.True(App.IsValid && App.GetPlayerId() is not null);
    }

    [Fact]
    public void The_reported_loading_time_excludes_pauses_and_signing_in()
    {
        var clock = new WallClock { Time = DateTime.UtcNow - DateTime.UnixEpoch };
        TimeStamp.Clock = clock;
        Begin();
        var reported = new List<string>();
        Until(() => App.SocialEngine is not null);
        App.SocialEngine!.Analytics!.AnalyticsHooks.Count += (_, args) => reported.Add($"{args.Value} {string.Join('/', args.Parameters)}");
        clock.Time += TimeSpan.FromSeconds(5);
        Pause();
        var dialog = App.UIManager.OpenAuthFlowDialog()!;
        clock.Time += TimeSpan.FromSeconds(20);
        Pause();
        dialog.CloseImmediate();
        Load();
        Assert.Contains("5 load_time/load_screen/exclude_auth", reported);

        void Pause()
        {
            Scene.Pause(true);
            clock.Time += TimeSpan.FromSeconds(100);
            Scene.Pause(false);
        }
    }

    [Theory]
    [InlineData("account/create", "offline offline offline error offline error")]
    [InlineData("token/refresh", "offline offline offline error offline error")]
    [InlineData("getUserAttributesV2", "error error error play error error")]   // an answer that does not mention the player means that there are no attributes
    [InlineData("blobs/users/get", "error error error error error error")]
    [InlineData("blob/Player", "error error error error error error")]
    public void A_failed_request_during_the_start_shows_a_popup_and_the_game_can_restart(string request, string outcomes)
    {
        Begin();
        Load();
        using var time = new KitClock { Now = DateTime.UtcNow };
        var ends = faults.Select(item =>
        {
            if (request is "account/create" or "blob/Player")   // as a new player
            {
                Preferences.Current = new();
                Preferences.Current.SetInt(TermsOfServiceManager.AcceptedKey, 1);
            }
            Server.Faults.Plan(item.Fault, request);
            App.Restart();
            if (item.Name == "silence")
            {
                Until(() => Server.Faults.IsOver);
                time.Pass(Address.Timeout.TotalSeconds);
            }
            var end = Load();
            Server.Faults.Clear();
            if (end is "error" or "offline") Scene.Find<SimpleMessageModalController>()!.OnBtn();
            else App.Restart();
            Assert.Equal("play", Load());
            return end;
        });
        Assert.Equal(outcomes, string.Join(' ', ends));
    }

    [Fact]
    public void If_nothing_answers_at_the_address_the_game_reports_that_it_is_offline()
    {
        Address = new(new("http://127.0.0.1:1/"), "7");
        Begin();
        Assert.Equal("offline", Load());
        for (var i = 0; i < 100; i++) Frame();   // the managers still run behind the popup
        Assert.Null(App.SocialEngine);
    }

    [Fact]
    public void Local_services_that_could_not_start_are_started_by_the_next_restart()
    {
        using var squatter = new TcpListener(IPAddress.Loopback, 0);
        squatter.Start();
        using var local = new LocalServices(new() { Folder = Path.Combine(folder, "own"), Port = ((IPEndPoint)squatter.LocalEndpoint).Port });
        Begin(local.Start);
        Assert.Equal("offline", Load());
        squatter.Stop();
        App.Restart();
        Assert.Equal("play", Load());
        var address = local.Start();
        App.Restart();
        Assert.Equal("play", Load());
        Assert.Same(address, local.Start());
    }

    [Fact]
    public void The_exception_of_a_request_from_a_cancelled_start_is_observed()
    {
        var unobserved = new List<string>();
        void Listen(object? sender, UnobservedTaskExceptionEventArgs args)
        {
            if ($"{args.Exception}".Contains(nameof(ComplianceState), StringComparison.Ordinal)) unobserved.Add($"{args.Exception}");   // others may come from earlier tests
        }
        TaskScheduler.UnobservedTaskException += Listen;
        LoadAfterGivingUp("getUserAttributesV2");
        GC.Collect();
        GC.WaitForPendingFinalizers();
        TaskScheduler.UnobservedTaskException -= Listen;
        Assert.Empty(unobserved);
    }

    [Fact]
    public void If_the_services_cannot_be_found_an_error_is_shown()
    {
        Begin(static () => throw new InvalidOperationException("lost"));
        Assert.Equal("error", Load());
    }

    [Fact]
    public void If_the_preferences_cannot_be_written_the_error_mentions_the_disk()
    {
        var file = Path.Combine(folder, "no-folder");
        File.WriteAllText(file, "");
        Preferences.Current = new(Path.Combine(file, "preferences.json"));
        Begin(static () => throw new InvalidOperationException("lost"));
        Assert.Equal("error", Load());
        Assert.EndsWith("disk full?", Scene.Find<SimpleMessageModalController>()!._mainText.Content);
    }

    [Theory]
    [InlineData("Dictionaries/dictionary_ftue_en.json", null)]
    [InlineData("Entities/e_tuning.json", "{")]
    [InlineData("Entities/e_player.json", null)]
    public void Broken_content_shows_an_error_and_repaired_content_loads_after_a_restart(string file, string? text)
    {
        using var content = new ContentCopy();
        var whole = content.Replace(file, text);
        Preparations = new();
        Begin();
        Assert.Equal("error", Load());
        Assert.Contains(Path.GetFileNameWithoutExtension(file), $"{App.LoadingError}");
        content.Replace(file, whole);
        App.Restart();
        Assert.Equal("play", Load());
    }

    [Fact]
    public void A_manager_that_cannot_be_initialised_shows_an_error()
    {
        Begin();
        Load();
        var whole = App.Compliance;
        App.Compliance = App.Object.Add<BrokenManager>();
        App.Restart();
        Assert.Equal("error", Load());
        App.Compliance = whole;
        App.Restart();
        Assert.Equal("play", Load());
    }

    [Fact]
    public void A_listener_that_fails_at_the_end_of_loading_shows_an_error()
    {
        Begin();
        App.UIManager.LoadingController!.TryCloseApp();   // opens no question, since the texts are not loaded yet
        Assert.False(App.UIManager.PopupsOpen);
        App.LoadingComplete += Fail;
        Assert.Equal("error", Load());
        App.LoadingComplete -= Fail;
        App.Restart();
        Assert.Equal("play", Load());

        static void Fail() => throw new InvalidOperationException("not now");
    }

    [Fact]
    public void A_sign_in_that_is_cancelled_by_a_restart_does_not_affect_the_new_start()
    {
        Server.Faults.Plan(Fault.NoAnswer, "account/create");
        Begin();
        Until(() => Server.Faults.IsOver);
        App.Restart();   // cancels the old request
        Assert.Equal("play", Load());
        for (var i = 0; i < 100; i++) Frame();
        Assert.NotNull(App.SocialEngine);
    }

    [Fact]
    public void The_attributes_of_the_player_are_requested_if_the_settings_list_them()
    {
        Begin();
        Load();
        var (id, player) = (App.GetPlayerId(), App.getPlayer()!);
        Assert.Null(player.getAllAttributes());
        Assert.Equal(new[] { "achiever", "explorer", "killer", "socializer" }[id!.Value.Value % 4], App.getPlayerCluster());

        App.AssetsLoaded += static () => AppManager.data.addSettings(new() { userAttributes = ["inkvale_dataservice.player_cluster"] });
        var known = """{"ID":{"APP":{"inkvale_dataservice.player_cluster":"collector"}}}""".Replace("ID", $"{id}").Replace("APP", BackendServer.LocalAppId);
        Server.Faults.Plan(Fault.Reply(200, known), "getUserAttributesV2", times: 2);
        App.Restart();
        Assert.Equal("play", Load());
        Assert.Equal("collector", App.getPlayerCluster());
    }

    [Fact]
    public void An_old_build_or_a_deleted_account_cannot_play()
    {
        Begin();
        Load();
        var id = App.GetPlayerId();
        void Raise() => App.TuningData!.lowestVersion = "999.0.0";
        App.AssetsLoaded += Raise;
        App.Restart();
        Assert.Equal("Update Available", Load());
        App.AssetsLoaded -= Raise;

        var closed = """{"ID":{"APP":{"gdpr_request_status.status":"delete","gdpr_request_status.stat_date":"1000"}}}""".Replace("ID", $"{id}").Replace("APP", BackendServer.LocalAppId);
        Server.Faults.Plan(Fault.Reply(200, closed), "getUserAttributesV2");
        App.Restart();
        Assert.Equal("nothing", Load());
        Assert.Equal(DateTime.UnixEpoch.AddSeconds(1), App.CurrentComplianceState!.Timestamp);
        Assert.IsType<ComplianceDeletedPageController>(Scene.Find<ComplianceUIController>()!.CurrentPage);
        App.Restart();
        Assert.Equal("play", Load());
    }

    [Theory]
    [InlineData("1.9.5", "1.10.0", false)]
    [InlineData("1.10", "1.10.0", true)]   // versions with different numbers of parts are not compared
    [InlineData("1.5.0", "2.x.0", false)]
    [InlineData("2.5.0", "2.x.0", true)]
    [InlineData("1.0.0", "", true)]
    [InlineData("1.0.0", null, true)]
    [InlineData("3.0.0", "2.9.9", true)]
    public void Old_builds_are_refused(string build, string? lowest, bool accepted) => Assert.Equal(accepted, BuildCheck.Refuse(build, lowest) is null);

    sealed class BrokenManager : ComplianceManager
    {
        public override void Initialize(AppManager appManager) => throw new InvalidOperationException("broken");
    }
}
