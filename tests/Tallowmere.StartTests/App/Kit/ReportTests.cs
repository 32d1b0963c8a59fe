using System.Text.Json.Nodes;
using Quarro.Core.Util;
using Tallowmere.Levels;
using Tallowmere.Util;

namespace Tallowmere.Tests.App.Kit;

/// <summary>Tests which analytics events the whole game sends while a level is played.</summary>
public sealed class ReportTests : StartTest
{
    readonly WallClock clock = new() { Time = DateTime.UtcNow - DateTime.UnixEpoch };

    [Fact]
    public void All_expected_events_are_sent_from_the_installation_to_a_pause_after_a_level()
    {
        TimeUtil.Clock = TimeStamp.Clock = clock;
        Begin();
        Assert.Equal("play", Load());
        App.TryStartLevel(Levelset.GetLevelByName("e_level_101")!);
        for (var i = 0; i < 20; i++) Frame(.02);
        App.ScriptableActionManager.InterruptAndCleanup();   // ends the tutorial
        Assert.True(new BrilliantBot(Scene, clock).Play().IsWon);

        Scene.Pause(true);
        clock.Time += TimeSpan.FromMinutes(1);
        Scene.Pause(false);
        var missing = new HashSet<string>
        {
            "install", "session started", "game session_start", "game level_load", "game word_spelled", "performance fps", "session backgrounded", "session foregrounded",
        };
        long last = 0;
        Until(() =>
        {
            foreach (var report in Server.Reports("event", last))
            {
                var sent = JsonNode.Parse(report.Text)!;
                missing.Remove($"{sent["counter"] ?? sent["qtrackEvent"]} {sent["kingdom"]}".TrimEnd());
                last = report.Id;
            }
            return missing.Count == 0;
        });
    }

    public override void Dispose()
    {
        TimeUtil.Clock = TimeProvider.System;
        base.Dispose();
    }
}
