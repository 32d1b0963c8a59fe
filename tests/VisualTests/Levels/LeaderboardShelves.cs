/*
 * Wins a level to bring up its result, then fills the leaderboard there with made-up rows instead
 * of fetched ones. Fill caches a profile for each row before it hands the rows to the shelf, and
 * the steps call it with different positions of the player.
 */
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.Leaderboards;

namespace VisualTests.Levels;

/// <summary>The leaderboard below the result of a level: one player, many players, and an error.</summary>
public sealed class LeaderboardShelves() : LevelScene("e_level_102")
{
    static readonly (string Name, string Face)[] players =
        [("Nell Owlby", "owl"), ("Linnet", ""), ("Theodora Lanternwright", "fox"), ("Tam", "lamplighter"), ("Ada Inkwell", "baker"), ("Boo", "ghost"), ("Barnaby Candleworth", "chandler")];

    protected override void Build()
    {
        Step("won", () => Engine.DebugGameOverWin(3), 5);
        Step("only the player", () => Fill(0, 1), 1);
        Step("one of many", () => Fill(2, 8), 1);
        Step("player at the end", () => Fill(7, 8), 1);
        Step("scrolled to the player", () => { }, 2.5);
        Step("error", () => Shelf.ShowError("Failed to Fetch Leaderboard Data: InternalError"), 1);
        Step("hidden", () => Shelf.HideShelf(), 1);
    }

    /// <summary>
    /// Looked up anew at each use; it exists only once the result is open, hence the wait after the
    /// win.
    /// </summary>
    LeaderboardShelfController Shelf => Scene.Find<LeaderboardShelfController>()!;

    void Fill(int own, int count)
    {
        var app = Tallowmere.App.AppManager.singleton;
        var rows = new List<GetLeaderboardDataResult.Entry>();
        for (var i = 0; i < count; i++)
        {
            // The player's own id is 1 and the others start at 10, so they cannot collide.
            var id = new Pid(i == own ? 1 : 10 + i);
            // With eight rows the seven names wrap around: row 7 is Nell Owlby again, unless it is
            // the player's own.
            if (i == own) app.Profiles.CacheFromleaderboardData(id, new() { Icon = "witch" });
            else app.Profiles.CacheFromleaderboardData(id, new() { DisplayName = players[i % players.Length].Name, Icon = players[i % players.Length].Face });
            if (i == own && app.Profiles.TryGetProfile(id, out var profile)) profile.IsLocalPlayer = true;
            // A player in the last row gets the place 12,344 to show a large number, which also
            // applies to a list of one. Scores fall by 5 per row, from 71 to 36 in eight rows.
            rows.Add(new(new("board"), id, i == count - 1 && i == own ? 12_344 : i, 71 - i * 5, null, null, null));
        }
        Shelf.ClearLeaderboard();
        Shelf.Fill(rows, new(1));
    }
}
