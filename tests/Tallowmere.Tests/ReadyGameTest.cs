using Tallowmere.App;
using Tallowmere.DebugMenu;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Input;

namespace Tallowmere.Tests;

/// <summary>The base of tests that need the whole game with a new player, without services. A level can be started at once, and the test advances the time.</summary>
[Collection(nameof(GameCollection))]
public abstract class ReadyGameTest : IDisposable
{
    static readonly Preparations preparations = new();   // shared by all tests

    readonly WallClock wallClock = new() { Time = TimeSpan.FromDays(20_000) };

    protected ReadyGameTest(bool isForDevelopers = false)
    {
        Preferences.Current = new();
        UniqueTask.Reset();
        TimeStamp.Clock = wallClock;
        AppConfig.HasDebugMenu = isForDevelopers;
        App = GameScene.Enter(Scene, preparations);
    }

    protected Scene Scene { get; } = new();
    protected AppManager App { get; }
    protected UIManager UI => App.UIManager;

    protected void Frames(int count = 1, double seconds = 1 / 60d)
    {
        for (; count > 0; count--)
        {
            wallClock.Time += TimeSpan.FromSeconds(seconds);
            Scene.Step(TimeSpan.FromSeconds(seconds));
        }
    }

    protected void Seconds(double seconds) => Frames((int)Math.Ceiling(seconds * 60));

    protected void PressEscape() => Scene.Input.TapKey(Key.Escape);

    public virtual void Dispose()
    {
        Scene.Dispose();
        GameState.Reset();
        TimeStamp.Clock = TimeProvider.System;
        AppConfig.HasDebugMenu = false;
        GC.SuppressFinalize(this);
    }
}
