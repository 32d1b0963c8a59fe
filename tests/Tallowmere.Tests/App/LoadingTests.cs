/*
 * Drives the start of the game frame by frame, from the first step to play, and breaks it at one
 * place after another. Begin starts a run, Load goes on until it has an end such as "play",
 * "error" or "offline", and App.Restart begins the next run in the same App. Faults are planned on
 * the test server before the run that is to meet them. Most tests finish with a run that reaches
 * "play", which shows that a failure leaves nothing that blocks the next start.
 */
using System.Net;
using System.Net.Sockets;
using Tallowmere.Account.Privacy;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Backend;
using Tallowmere.UI.Popups;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.App;

public sealed class LoadingTests : StartTest
{
    /// <summary>
    /// The order matters: the words in the outcomes of the request test below belong to these
    /// faults one by one.
    /// </summary>
    static readonly (string Name, Fault Fault)[] faults =
    [
        ("unheard", Fault.Unheard), ("silence", Fault.NoAnswer), ("cut off", Fault.CutOff), ("garbage", Fault.Garbage), ("down", Fault.Status(503)), ("refused", Fault.Refused("x")),
    ];

    [Fact]
    public void A_new_player_is_led_through_all_steps()
    {
        Begin();
        var seen = new List<string>();
        // Progress is a fraction of twelve steps, so 2/12 is noted as "2". The invariant format
        // keeps the text the same in each culture.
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

    /// <summary>
    /// The clock moves by 5 s of loading, 100 s of pause, 20 s in the sign-in dialog and another
    /// 100 s of pause. Of these 225 s only the first 5 may be reported.
    /// </summary>
    [Fact]
    public void The_time_of_loading_is_told_without_pauses_and_without_signing_in()
    {
        var clock = new WallClock { Time = DateTime.UtcNow - DateTime.UnixEpoch };
        TimeStamp.Clock = clock;
        Begin();
        var told = new List<string>();
        // The listener can only be attached once the social engine exists, which takes some frames
        // of loading.
        Until(() => App.SocialEngine is not null);
        App.SocialEngine!.Analytics!.AnalyticsHooks.Count += (_, args) => told.Add($"{args.Value} {string.Join('/', args.Parameters)}");
        clock.Time += TimeSpan.FromSeconds(5);
        Pause();
        var dialog = App.UIManager.OpenAuthFlowDialog()!;
        clock.Time += TimeSpan.FromSeconds(20);
        Pause();
        dialog.CloseImmediate();
        Load();
        Assert.Contains("5 load_time/load_screen/exclude_auth", told);

        void Pause()
        {
            Scene.Pause(true);
            clock.Time += TimeSpan.FromSeconds(100);
            Scene.Pause(false);
        }
    }

    /// <summary>
    /// Each row has six words, one for each fault in order. For "token/refresh" the fourth word,
    /// "error", is thus the outcome of garbage, and the fifth, "offline", that of status 503.
    /// </summary>
    [Theory]
    [InlineData("account/create", "offline offline offline error offline error")]
    [InlineData("token/refresh", "offline offline offline error offline error")]
    [InlineData("getUserAttributesV2", "error error error play error error")]   // an answer without the player is one that knows nothing of them
    [InlineData("blobs/users/get", "error error error error error error")]
    [InlineData("blob/Player", "error error error error error error")]
    public void Whatever_goes_wrong_with_a_request_ends_in_a_popup(string request, string outcomes)
    {
        Begin();
        Load();
        // Select is lazy: the runs take place one after the other while string.Join goes through
        // them, and each leaves the game in play for the next.
        var ends = faults.Select(item =>
        {
            if (request is "account/create" or "blob/Player") Preferences.Current = new();   // as a new player
            // Only the silent server needs the patience to run out, so it gets one second to keep
            // the test short. The others get ten, so that a slow machine is not mistaken for a
            // timeout.
            Address = Address with { Patience = TimeSpan.FromSeconds(item.Name == "silence" ? 1 : 10) };
            Server.Faults.Plan(item.Fault, request);
            App.Restart();
            var end = Load();
            Server.Faults.Clear();
            // The popup's button restarts the game by itself. Without a popup, the restart has to
            // be made here, so that the check below sees a fresh run in both cases.
            if (end is "error" or "offline") Scene.Find<SimpleMessageModalController>()!.OnBtn();
            else App.Restart();
            Assert.Equal("play", Load());
            return end;
        });
        Assert.Equal(outcomes, string.Join(' ', ends));
    }

    [Fact]
    public void An_address_at_which_nobody_answers_is_no_connection()
    {
        Address = new(new("http://127.0.0.1:1/"), "7");
        Begin();
        Assert.Equal("offline", Load());
        for (var i = 0; i < 100; i++) Frame();   // the managers go on behind the popup
        // Still null after a hundred more frames, so nothing that continues behind the popup may
        // create the engine after all.
        Assert.Null(App.SocialEngine);
    }

    [Fact]
    public void Services_of_the_games_own_that_cannot_start_are_started_with_the_game_anew()
    {
        // Takes a free port and holds it, so that the local services given the same port cannot
        // start until it is released.
        using var squatter = new TcpListener(IPAddress.Loopback, 0);
        squatter.Start();
        using var local = new LocalServices(new() { Folder = Path.Combine(folder, "own"), Port = ((IPEndPoint)squatter.LocalEndpoint).Port });
        Begin(local.Start);
        Assert.Equal("offline", Load());
        squatter.Stop();
        // The start function given to Begin has to be called again by the restart; a failure
        // remembered from the first run would keep the game offline.
        App.Restart();
        Assert.Equal("play", Load());
        var address = local.Start();
        App.Restart();
        Assert.Equal("play", Load());
        // Starting services that already run gives back the same address object, so restarts do
        // not start a second server.
        Assert.Same(address, local.Start());
    }

    [Fact]
    public void Nobody_misses_the_answer_to_a_start_that_was_given_up()
    {
        var missed = new List<string>();
        void Listen(object? sender, UnobservedTaskExceptionEventArgs args)
        {
            // The event is raised for the whole process, so only exceptions that mention the
            // compliance state count here.
            if ($"{args.Exception}".Contains(nameof(ComplianceState), StringComparison.Ordinal)) missed.Add($"{args.Exception}");   // others may be left from other tests
        }
        TaskScheduler.UnobservedTaskException += Listen;
        LoadAfterGivingUp("Compliance", "getUserAttributesV2");
        // An unobserved exception is reported only when its task is finalized. Without collecting
        // and waiting here, the list would be empty even if the exception had been missed.
        GC.Collect();
        GC.WaitForPendingFinalizers();
        TaskScheduler.UnobservedTaskException -= Listen;
        Assert.Empty(missed);
    }

    [Fact]
    public void Without_a_way_to_the_services_the_player_is_told()
    {
        Begin(static () => throw new InvalidOperationException("lost"));
        Assert.Equal("error", Load());
    }

    [Fact]
    public void Who_cannot_save_hears_that_it_is_the_disk()
    {
        var file = Path.Combine(folder, "no-folder");
        // The preferences are to lie below this path, but it is a file and not a folder, so they
        // cannot be written.
        File.WriteAllText(file, "");
        Preferences.Current = new(Path.Combine(file, "preferences.json"));
        Begin(static () => throw new InvalidOperationException("lost"));
        Assert.Equal("error", Load());
        // The services fail as well in this run, yet the message has to name the disk.
        Assert.EndsWith("disk full?", Scene.Find<SimpleMessageModalController>()!._mainText.Content);
    }

    [Theory]
    [InlineData("Dictionaries/dictionary_ftue_en.json", null)]
    [InlineData("Entities/e_tuning.json", "{")]
    [InlineData("Entities/e_player.json", null)]
    public void Broken_content_ends_in_a_popup_and_mended_content_in_play(string file, string? text)
    {
        using var content = new ContentCopy();
        // Replace gives back the text it replaces, which is put back below to mend the content.
        var whole = content.Replace(file, text);
        Preparations = new();
        Begin();
        Assert.Equal("error", Load());
        // The error has to name the broken file, so that the cause can be found from the message.
        Assert.Contains(Path.GetFileNameWithoutExtension(file), $"{App.LoadingError}");
        content.Replace(file, whole);
        App.Restart();
        Assert.Equal("play", Load());
    }

    [Fact]
    public void A_manager_that_does_not_come_up_is_told()
    {
        Begin();
        Load();
        var whole = App.Compliance;
        // Takes the place of the working manager, whose reference is kept so that the last run can
        // use it again.
        App.Compliance = App.Object.Add<BrokenManager>();
        App.Restart();
        Assert.Equal("error", Load());
        App.Compliance = whole;
        App.Restart();
        Assert.Equal("play", Load());
    }

    [Fact]
    public void What_fails_when_all_is_loaded_is_told()
    {
        Begin();
        App.UIManager.LoadingController!.TryCloseApp();   // there are no words yet to ask with
        Assert.False(App.UIManager.PopupsOpen);
        App.LoadingComplete += Fail;
        Assert.Equal("error", Load());
        App.LoadingComplete -= Fail;
        App.Restart();
        Assert.Equal("play", Load());

        // A named function, so that the same handler can be removed again; otherwise the next run
        // would fail too.
        static void Fail() => throw new InvalidOperationException("not now");
    }

    [Fact]
    public void Signing_in_that_ends_after_a_restart_says_nothing_about_the_new_run()
    {
        Server.Faults.Plan(Fault.NoAnswer, "account/create");
        Begin();
        // Waits until the request has met its fault. A restart before that would leave the fault
        // for the new run's request.
        Until(() => Server.Faults.IsOver);
        App.Restart();   // which ends the old request
        Assert.Equal("play", Load());
        // Gives the end of the old request time to arrive. If it were taken for an answer to the
        // new run, the social engine would be lost.
        for (var i = 0; i < 100; i++) Frame();
        Assert.NotNull(App.SocialEngine);
    }

    [Fact]
    public void What_the_maker_knows_of_players_is_asked_for_if_the_game_wants_to_know()
    {
        Begin();
        Load();
        var (id, player) = (App.GetPlayerId(), App.getPlayer()!);
        Assert.Null(player.getAllAttributes());
        // Without a known attribute the cluster follows from the player's id: an id of 6 gives 6 %
        // 4 = 2, thus "killer".
        Assert.Equal(new[] { "achiever", "explorer", "killer", "socializer" }[id!.Value.Value % 4], App.getPlayerCluster());

        // The attribute is only asked for if the settings name it. They are added when the assets
        // are loaded, which comes before the player data is fetched.
        App.AssetsLoaded += static () => AppManager.data.addSettings(new() { userAttributes = ["inkvale_dataservice.player_cluster"] });
        var known = """{"ID":{"APP":{"inkvale_dataservice.player_cluster":"collector"}}}""".Replace("ID", $"{id}").Replace("APP", BackendServer.LocalAppId);
        Server.Faults.Plan(Fault.Reply(200, known), "getUserAttributesV2", times: 2);
        App.Restart();
        Assert.Equal("play", Load());
        Assert.Equal("collector", App.getPlayerCluster());
    }

    [Fact]
    public void An_old_build_and_a_closed_account_may_not_play()
    {
        Begin();
        Load();
        var id = App.GetPlayerId();
        // Applied at each AssetsLoaded, so that the version is raised after the records are read
        // and before the build is checked.
        void Raise() => App.TuningData!.lowestVersion = "999.0.0";
        App.AssetsLoaded += Raise;
        App.Restart();
        Assert.Equal("Update Available", Load());
        App.AssetsLoaded -= Raise;

        var closed = """{"ID":{"APP":{"gdpr_request_status.status":"delete","gdpr_request_status.stat_date":"1000"}}}""".Replace("ID", $"{id}").Replace("APP", BackendServer.LocalAppId);
        Server.Faults.Plan(Fault.Reply(200, closed), "getUserAttributesV2");
        App.Restart();
        Assert.Equal("nothing", Load());
        // The date of the status is in milliseconds: "1000" is one second after the epoch.
        Assert.Equal(DateTime.UnixEpoch.AddSeconds(1), App.CurrentComplianceState!.Timestamp);
        Assert.IsType<ComplianceDeletedPageController>(Scene.Find<ComplianceUIController>()!.CurrentPage);
        // The reply was planned for one run only. The next one gets the server's own answer, so a
        // closed account is not remembered by the game.
        App.Restart();
        Assert.Equal("play", Load());
    }

    /// <summary>
    /// Parts are compared as numbers: 1.9.5 is older than 1.10.0, although it would sort after it
    /// as text. An "x" accepts each number in its place, but the parts before it still count, so
    /// 1.5.0 is refused for 2.x.0 and 2.5.0 is not. Without a lowest version each build may play.
    /// </summary>
    [Theory]
    [InlineData("1.9.5", "1.10.0", false)]
    [InlineData("1.10", "1.10.0", true)]   // different numbers of parts are not compared
    [InlineData("1.5.0", "2.x.0", false)]
    [InlineData("2.5.0", "2.x.0", true)]
    [InlineData("1.0.0", "", true)]
    [InlineData("1.0.0", null, true)]
    [InlineData("3.0.0", "2.9.9", true)]
    public void Old_builds_are_refused(string build, string? lowest, bool accepted) => Assert.Equal(accepted, BuildCheck.Refuse(build, lowest) is null);

    /// <summary>
    /// Derives from the compliance manager so that it can be put into App.Compliance.
    /// </summary>
    sealed class BrokenManager : ComplianceManager
    {
        public override void Initialize(AppManager appManager) => throw new InvalidOperationException("broken");
    }
}
