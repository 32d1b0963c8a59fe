using Tallowmere.App;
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

    static Scene Start(string level)
    {
        Preferences.Current = new();
        var scene = new Scene();
        GameScene.Enter(scene).UIManager!.LevelMenuController!.StartLevel(level);
        return scene;
    }
}
