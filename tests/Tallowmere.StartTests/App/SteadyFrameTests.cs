using System.Globalization;
using Tallowmere.Levels;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.App;

public sealed class SteadyFrameTests : StartTest
{
    [Fact]
    public void While_nothing_happens_frames_allocate_no_memory()
    {
        Begin();
        Until(() => !App.IsLoading);
        Frames(600);   // until everything that loading has started is finished
        Assert.True(App.IsValid);
        Assert.Equal(0, Garbage.Of(() => Frames(60)));
    }

    [Fact]
    public void Frames_of_a_level_with_a_running_clock_allocate_no_memory()
    {
        Begin();
        Until(() => !App.IsLoading);
        App.TryStartLevel(Levelset.GetLevelByName("e_level_104")!);
        for (var seconds = 0; seconds < 300; seconds++) _ = seconds.ToString(CultureInfo.InvariantCulture);   // the runtime caches the texts of small numbers when they are first created
        Frames(600);
        Frames(300, 1 / 60d);
        Assert.True(App.InGameManager.Playing);
        var before = GameState.GetGameState().getCounter("level.time_remaining");
        Assert.Equal(0, Garbage.Of(() => Frames(120, 1 / 60d)));
        Assert.True(GameState.GetGameState().getCounter("level.time_remaining") < before);
    }

    void Frames(int count, double seconds = .001)
    {
        for (var i = 0; i < count; i++) Frame(seconds);
    }
}
