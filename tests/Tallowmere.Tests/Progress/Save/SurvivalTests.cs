using Survival;

namespace Tallowmere.Tests.Progress.Save;

public class SurvivalTests
{
    [Fact]
    public void Who_is_killed_at_any_moment_finds_what_was_saved_last_or_newer()
    {
        var killer = new Killer();
        Assert.Equal(6, killer.Run(lives: 6).Count());
        Assert.True(killer.Saved is { Spent: > 0, Claimed: > 0, Collected: > 0 }, $"Nobody has lived: {killer.Saved}");
        Assert.NotEqual(default, killer.Uploaded);
    }

    [Fact]
    public async Task The_real_game_runs_once_and_finds_its_player_without_a_file()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Only there can the game be given another data folder.");
        await foreach (var line in Accidents.Run(static file => file == "accounts.key"))
        {
            Assert.Equal("accounts.key was deleted: nothing is lost", line);
            break;
        }
    }
}
