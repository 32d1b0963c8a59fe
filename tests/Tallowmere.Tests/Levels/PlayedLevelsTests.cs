using Tallowmere.App;
using Tallowmere.Levels.Play;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Levels;

[Collection(nameof(GameCollection))]
public sealed class PlayedLevelsTests : IDisposable
{
    readonly WallClock wallClock = new();

    public PlayedLevelsTests() => TimeStamp.Clock = wallClock;

    public void Dispose() => TimeStamp.Clock = TimeProvider.System;

    [Theory, MemberData(nameof(Content.Levels), MemberType = typeof(Content))]
    public void Every_level_can_be_won(string level)
    {
        using var scene = Start(level);
        Assert.True(new SpellingBot(scene, AppManager.singleton!.InGameManager!, wallClock).Win());
    }

    [Fact]
    public void The_clock_rests_with_the_player()
    {
        using var scene = Start("e_level_04");
        var engine = AppManager.singleton!.InGameManager!;
        Pass(10);
        var left = engine.GetTimer();
        Assert.InRange(left, 75, 85);

        var screen = scene.FindByTag("GameScreen")!.Get<LevelScreen>()!;
        screen.OnBack();
        Pass(10);
        Assert.Equal(left, engine.GetTimer());
        screen._end.OnGoOn();
        Pass(5);
        Assert.InRange(engine.GetTimer(), left - 6, left - 4);

        void Pass(int seconds)
        {
            for (var i = 0; i < seconds * 10; i++) scene.Step(TimeSpan.FromSeconds(.1));
        }
    }

    static Scene Start(string level)
    {
        Preferences.Current = new();
        var scene = new Scene();
        GameScene.Enter(scene).UIManager!.LevelMenuController!.StartLevel(level);
        return scene;
    }
}
