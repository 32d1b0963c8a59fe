using System.Runtime.CompilerServices;
using Quarro.Core.Util;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Quests;
using Tallowmere.Progress.Save;
using Tallowmere.Progress.Shop;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests;

/// <summary>Classes that use a scene or the game's registries run one after another: the whole program shares them.</summary>
[CollectionDefinition(nameof(GameCollection), DisableParallelization = true)]
public sealed class GameCollection;

/// <summary>A fresh scene, a new player and empty registries for each test, and a way to let time pass.</summary>
[Collection(nameof(GameCollection))]
public abstract class GameTest : IDisposable
{
    protected GameTest()
    {
        ClearRegistries();   // a test whose start fails leaves them filled, and all after it would fail, too
        App = Scene.Create("App").Add<AppManager>();
        App.SystemEventManager = Manager<SystemEventManager>();
        ModelDatabase.AddModel(new PlayerData { ExperienceItemId = new() { eTID = "e_xp" }, ShopDataId = new() { eTID = "e_shop" } });
        ModelDatabase.AddModel(new ShopData { ModelId = "e_shop" });
        ModelDatabase.AddModel(new QuestSetData { ModelId = "e_quests" });
        App.Context = App.RegisterManager(new ContextManager(new InMemoryPreferences()));
        App.Context.Initialize(App);
        App.CancelLoading();
        Assert.True(App.Context.NewPlayer().IsSuccessful);
    }

    protected Scene Scene { get; } = new();

    protected AppManager App { get; }

    protected PlayerState Player => App.Context!.Player!;

    /// <summary>Adds a manager to the application, in use.</summary>
    protected T Manager<T>() where T : BaseManager, new()
    {
        var manager = App.RegisterManager(App.Object.Add<T>());
        manager.Initialize(App);
        return manager;
    }

    protected void Frames(int count, double seconds = 1 / 60d)
    {
        for (var i = 0; i < count; i++) Frame(seconds);
    }

    /// <summary>Lets frames pass, as fast as what the test waits for comes.</summary>
    protected void Until(Func<bool> reached, [CallerArgumentExpression(nameof(reached))] string what = "") => Patience.Until(reached, () => Frames(1, seconds: .001), what);

    /// <summary>One frame, with whatever the application does in each.</summary>
    protected virtual void Frame(double seconds) => Scene.Step(TimeSpan.FromSeconds(seconds));

    public virtual void Dispose()
    {
        Scene.Dispose();
        ClearRegistries();
        GameState.Reset();
        TimeStamp.Clock = TimeProvider.System;
        GC.SuppressFinalize(this);
    }

    static void ClearRegistries()
    {
        ModelDatabase.Shutdown();
        Levelset.Clear();
        Ruleset.Clear();
        GameEventManager.Clear();
    }
}

/// <summary>The time of day, which passes as a test says.</summary>
public sealed class WallClock : TimeProvider
{
    public TimeSpan Time { get; set; }

    public override DateTimeOffset GetUtcNow() => DateTimeOffset.UnixEpoch + Time;

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    public override long GetTimestamp() => Time.Ticks;
}
