/*
 * Checks that progress outlives a killed process and a deleted key file, leaving the work to
 * Killer and Accidents and judging only what they report.
 */
using Survival;

namespace Tallowmere.Tests.Progress.Save;

public class SurvivalTests
{
    [Fact]
    public void After_a_kill_at_any_moment_the_last_save_or_a_newer_one_is_found()
    {
        var killer = new Killer();
        // Count() runs through all six lives, so Saved and Uploaded are read only when the last is
        // over.
        Assert.Equal(6, killer.Run(lives: 6).Count());
        Assert.True(killer.Saved is { Spent: > 0, Claimed: > 0, Collected: > 0 }, $"No progress was saved: {killer.Saved}");
        Assert.NotEqual(default, killer.Uploaded);
    }

    [Fact]
    public async Task The_real_game_runs_only_once_at_a_time_and_keeps_its_player_when_the_key_file_is_deleted()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Only there can the game be given another data folder.");
        await foreach (var line in Accidents.Run(static file => file == "accounts.key"))
        {
            Assert.Equal("accounts.key was deleted: nothing is lost", line);
            break;
        }
    }
}
