/*
 * Tests leaderboards from uploading scores to the shelf that displays them, against a test server
 * with several signed-in players. The constructor signs in the own player and gives it a profile;
 * other players are made by signing in again with fresh preferences and another data folder. The
 * manager caches results by a clock that the tests move by hand, and hands the names and icons it
 * reads to the profile manager. Uploads and fetches finish in the background, so helpers run
 * frames until they are done.
 */
using Quarro.Core.Platform;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.App;
using Tallowmere.Backend;
using Tallowmere.Leaderboards;
using Tallowmere.Progress;
using Tallowmere.Progress.Profile;
using Tallowmere.Tests.App.Kit;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Leaderboards;

/// <summary>Tests uploading scores and reading leaderboards with several players.</summary>
public sealed class LeaderboardTests : ServicesTest
{
    static readonly LeaderboardId board = new("lane");

    /// <summary>
    /// Starts at the present time and then stands still until a test moves it, so cached results
    /// expire only when a test wants them to.
    /// </summary>
    readonly WallClock clock = new() { Time = DateTime.UtcNow - DateTime.UnixEpoch };
    readonly LeaderboardsManager manager;
    readonly Pid own;

    public LeaderboardTests()
    {
        TimeStamp.Clock = clock;
        ModelDatabase.AddModel(new ProfileConfigData { ModelId = "e_profile", Icons = ["Hoot"], EarlierIcons = ["Maud"] });
        AppManager.quarro = SignIn();
        own = AppManager.quarro.getPlayerID()!.Value;
        App.Profiles = App.RegisterManager(new ProfileManager());
        App.Profiles.Initialize(App);
        (Player.Profile!.PlayerName, Player.Profile.PlayerIcon) = ("Ann", "Hoot");
        App.RaisePlayerLoaded();
        manager = App.Leaderboards;
    }

    public override void Dispose()
    {
        // The signed-in kit is held in a static property, so it would otherwise remain for the
        // next test.
        AppManager.quarro = null;
        base.Dispose();
    }

    /// <summary>Uploads a score as a new player on another computer, and returns the id of that player.</summary>
    Pid UploadAsOther(int score, string? extra = null)
    {
        // The own player's preferences are put aside during the sign-in and restored afterwards,
        // or later calls would find those of the other player.
        var home = Preferences.Current;
        Preferences.Current = new();
        // The folder is named after the score, so each other player of a test needs a different
        // score to get a folder of its own.
        Device.DataPath = Directory.CreateDirectory(Path.Combine(folder, $"computer {score}")).FullName;
        DeviceInfo.ClearCache();
        var kit = SignIn();
        Await(kit.Leaderboards!.SetScore(board, score, "tier1", extra)).AssertSuccess();
        Preferences.Current = home;
        return kit.getPlayerID()!.Value;
    }

    void Upload(int score)
    {
        manager.UploadScore(board, score);
        // Waits for the upload to end, so that a fetch that follows finds the new score on the
        // server.
        Until(() => manager.TryGetCachedResult(board, out var known) && known.UploadTask is null);
    }

    LeaderboardsManager.CachedLeaderboardResult Fetch() => Await(manager.FetchResults(board));

    IEnumerable<(Pid Player, long Rank)> Ranks => Fetch().Rankings.Select(static entry => (entry.PlayerId, entry.Rank));

    [Fact]
    public void The_players_own_entry_is_added_after_the_best_ones_unless_it_is_among_them()
    {
        // Twelve players with scores from 1200 down to 100, best first, so an index in this list
        // is also a rank counted from 0.
        var others = Enumerable.Range(0, 12).Select(i => UploadAsOther(1200 - i * 100)).ToList();
        Upload(5);
        // With 5 points the own player comes last, at rank 12, and follows the best eleven.
        Assert.Equal([.. others.Take(11).Select(static (player, rank) => (player, (long)rank)), (own, 12)], Ranks);
        Upload(1150);
        // 1150 lies between 1200 and 1100, so the own player has rank 1 and the others after it
        // move down by one. The list then holds eleven entries, as no extra one is needed.
        Assert.Equal([(others[0], 0), (own, 1), .. others.Skip(1).Take(9).Select(static (player, i) => (player, i + 2L))], Ranks);
        Assert.Equal("""{"displayName":"Ann","icon":"Hoot"}""", Fetch().PersonalResult!.Extra);
    }

    [Fact]
    public void A_new_name_is_uploaded_to_the_leaderboards_at_once()
    {
        Upload(5);
        // The second name is uploaded without waiting for the first, and the last one must win
        // while the score stays 5.
        foreach (var name in new[] { "Bea", "Cleo" })
        {
            Player.Profile!.PlayerName = name;
            manager.UploadName();
        }
        Until(() => Fetch().PersonalResult is { Extra: """{"displayName":"Cleo","icon":"Hoot"}""", Score: 5 });
    }

    [Fact]
    public void Results_are_cached_until_they_expire_or_a_new_score_is_uploaded()
    {
        Upload(5);
        var (first, second) = (manager.FetchResults(board), manager.FetchResults(board));
        // The second request is made before the first is awaited, and both must end with the same
        // result object.
        Assert.Same(Await(first), Await(second));
        UploadAsOther(10);
        // After 10 seconds the result still counts as fresh, so the other player's score is
        // missing; one second later it is fetched anew.
        clock.Time += TimeSpan.FromSeconds(10);
        Assert.Single(Fetch().Rankings);
        clock.Time += TimeSpan.FromSeconds(1);
        Assert.Equal(2, Fetch().Rankings.Count);

        UploadAsOther(20);
        Assert.Equal(2, Fetch().Rankings.Count);
        Upload(6);
        // No time has passed, so only the own upload can have made the cached result outdated.
        Assert.Equal(3, Fetch().Rankings.Count);

        clock.Time += TimeSpan.FromMinutes(1);
        server.Faults.Plan(Fault.Status(500), "leaderboards", times: 9);
        var old = Fetch();
        // When the server fails, the last good result is returned as successful, with the error
        // attached to it.
        Assert.Equal((true, 3), (old.WasSuccessful, old.Rankings.Count));
        Assert.NotNull(old.ErrorInfo);
        server.Faults.Clear();
        // The clock has not moved since the failure, so a failed fetch must not count as a fresh
        // result.
        Assert.Null(Fetch().ErrorInfo);

        manager.Shutdown();
        Assert.False(manager.TryGetCachedResult(board, out _));   // the cache must not be used for the next player
    }

    [Fact]
    public void Invalid_names_and_icons_of_other_players_are_corrected_or_ignored()
    {
        var hoot = UploadAsOther(50, """{"displayName":"<b>Hoot</b>","icon":"Maud"}""");
        var thief = UploadAsOther(40, """{"displayName":"\nThief\n\nof all the candles in all the streets of all the towns","icon":"../../secrets"}""");
        var mute = UploadAsOther(30, "{nonsense");
        Upload(20);
        Player.Profile!.PlayerName = "Anna";   // after the score was uploaded
        Fetch();
        // "Maud" is accepted because it is among the earlier icons, while an icon in neither list
        // becomes null. Line breaks turn into single spaces, and a long name is cut to 40
        // characters and an ellipsis. Unreadable data gives no name at all, and the own name comes
        // from the local profile.
        Assert.Equal([("<b>Hoot</b>", "Maud"), ("Thief of all the candles in all the stre…", null), (null, null), ("Anna", "Hoot")], new[] { hoot, thief, mute, own }.Select(Profile));

        // The server now holds an outdated name for the own player, which must not replace the
        // local one in any of the fetches below.
        Await(AppManager.quarro!.Leaderboards!.SetScore(board, 20, "tier1", """{"displayName":"Ann of old"}"""));
        manager.CachedLeaderboardFreshnessSeconds = 0;
        App.Profiles.CacheFromleaderboardData(hoot, new() { DisplayName = "Hoot the owl" });
        // A name cached by hand holds for 29 seconds, although each fetch brings another one; at
        // 30 seconds the name from the leaderboard takes over.
        foreach (var (seconds, name) in new[] { (29, "Hoot the owl"), (1, "<b>Hoot</b>") })
        {
            clock.Time += TimeSpan.FromSeconds(seconds);
            Frames(1);
            Fetch();
            Assert.Equal((name, "Anna"), (Profile(hoot).Name, Profile(own).Name));
        }
    }

    [Fact]
    public void A_shelf_shows_the_players_on_its_board_or_why_there_are_none()
    {
        var counts = new SentCounts();
        AppManager.data = counts.Data;
        App.Leaderboards = manager;
        var shelf = LeaderboardShelfTemplate.Shelf(Scene.Create("Screen"));
        shelf.Init(App);

        Assert.Equal("", Show(board));   // nobody has a score yet
        var hoot = UploadAsOther(50, """{"displayName":"Hoot <b>","icon":"Hoot"}""");
        var mute = UploadAsOther(30);
        Upload(40);
        // The shelf counts ranks from 1, calls the own player "You" and names a player without a
        // profile name "Unknown".
        Assert.Equal("1 Hoot <b> 50, 2 You 40, 3 Unknown 30", Show(board));
        // Exactly one record was sent, so showing the empty board sent none. It lists the other
        // players' ids without the own one.
        Assert.Equal($"leaderboard 1 load,2,,,,{{ {hoot} {mute} }}", Assert.Single(counts.Sent));

        server.Faults.Plan(Fault.Status(500), "leaderboards", times: 9);
        Assert.Equal("Failed to Fetch Leaderboard Data: InternalError", Show(new("street")));
        server.Faults.Clear();
        Assert.Equal("1 Hoot <b> 50, 2 You 40, 3 Unknown 30", Show(board));
        AppManager.quarro = null;
        Assert.Equal("No player Id", Show(board));

        string Show(LeaderboardId id)
        {
            shelf.Setup(id);
            // The wait also ends if the fetch has failed, because a failed result must be shown
            // too.
            Until(() => manager.TryGetCachedResult(id, out var known) && known.FetchTask is not { IsCompleted: false });
            Frames(60);
            var strip = shelf.Object.Find("Strip")!;
            // A strip below zero has not been moved into view, which is how the shelf looks when
            // it has nothing to show.
            if (strip.Transform.LocalPosition.Y < 0) return "";
            return shelf._errorText.Object.IsActive ? shelf._errorText.Content : string.Join(", ", shelf.Object.GetAllBelow<LeaderboardShelfCellController>()
                .Where(static cell => cell.Object.IsActive).Select(static cell => $"{cell._rankText.Content} {cell._nameText.Content} {cell._scoreText.Content}"));
        }
    }

    (string? Name, string? Icon) Profile(Pid player) => App.Profiles.TryGetProfile(player, out var profile) ? (profile.PlayerName, profile.PlayerIcon) : default;

    /// <summary>
    /// The length is that of the whole JSON text: its frame takes 18 characters, so a name of 2030
    /// gives 2048, which is still sent. With one more character the score is uploaded without the
    /// extra text, so there is a personal result but its extra is empty.
    /// </summary>
    [Theory]
    [InlineData(2048, true)]
    [InlineData(2049, false)]
    public void A_name_that_is_too_long_is_not_uploaded(int length, bool isSent)
    {
        (Player.Profile!.PlayerName, Player.Profile.PlayerIcon) = (new('a', length - """{"displayName":""}""".Length), null);
        Upload(5);
        Assert.Equal(isSent ? length : 0, Fetch().PersonalResult!.Extra?.Length ?? 0);
    }
}
