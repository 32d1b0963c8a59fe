/*
 * Plays for two minutes, leaves the game in one of several ways, comes back after a given time and
 * compares the session counts that reached the back end. The time away is split into two halves,
 * the first passed with the kit still there and the second after it was killed or left paused.
 * Whether the session id survives must agree with whether an end was reported.
 */
using Kit = Quarro.SocialEngine.Core.SocialEngine;

namespace Quarro.Services.Tests.SocialEngine;

/// <summary>Tests of when an analytics session ends and the next one begins.</summary>
public sealed class SessionTests : KitTest
{
    const string started = "started/cold_start", left = "backgrounded/background", back = "foregrounded/warm_start", ended = "ended/background";

    /// <summary>
    /// The limit for a minimised game lies at 15 minutes: 14 gives 2 × 420 = 840 seconds and the
    /// session goes on, 15 gives 900 and it ends. In that case the return is reported before the
    /// end of the old session.
    /// </summary>
    [Theory]
    [InlineData("kill", 10, started)]
    [InlineData("kill", 20, started, ended, started)]
    [InlineData("minimise", 14, started, left, back)]
    [InlineData("minimise", 15, started, left, back, ended, "started/warm_start")]
    [InlineData("minimise and kill", 20, started, left, ended, started)]
    [InlineData("restart", 0, started)]
    [InlineData("minimise and restart", 10, started, left)]
    public void A_session_continues_if_the_player_returns_soon(string leaves, int minutes, params string[] expected)
    {
        var kit = Start();
        Play(kit, minutes: 2);
        var first = kit.Analytics!.AnalyticsService.SessionId;

        if (leaves.StartsWith("minimise", StringComparison.Ordinal)) kit.Pause(true);
        // Half of the minutes in seconds, so 20 minutes are 600 seconds here and 600 more below.
        Pass(kit, minutes * 30);
        if (leaves.StartsWith("minimise", StringComparison.Ordinal))
        {
            kit.Analytics.AnalyticsService.Count("download", 1);   // the game continues to work in the background
            kit.Preferences.Save();
            Flush(kit);
        }
        if (leaves.EndsWith("kill", StringComparison.Ordinal)) Kill(kit);
        Clock.Pass(minutes * 30);
        // Only the plain "minimise" resumes the same kit. All other ways build a new one, which
        // has to find the session in what was stored.
        if (leaves is "minimise") kit.Pause(false);
        else
        {
            kit.Dispose();
            kit = Start();
        }
        Flush(kit);
        Assert.Equal(expected, Counts("session"));
        Assert.Equal(!expected.Contains(ended), kit.Analytics!.AnalyticsService.SessionId == first);

        // Only the end of a session writes an event with these times, so there must be one for
        // each expected end.
        var record = Events.Where(static item => item["startTs"] is not null || item["endTs"] is not null).ToList();
        Assert.Equal(expected.Count(static count => count == ended), record.Count);
    }

    void Play(Kit kit, int minutes)
    {
        for (var minute = 0; minute < minutes; minute++)
        {
            Pass(kit, 60);
            Frames(1);
            kit.Update(1 / 60f);
        }
        kit.Preferences.Save();   // as the game does after each level
    }
}
