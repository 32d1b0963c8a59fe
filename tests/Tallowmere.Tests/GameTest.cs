using Tallowmere.Progress;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests;

/// <summary>Classes that use a scene or the game's registries run one after another: the whole program shares them.</summary>
[CollectionDefinition(nameof(GameCollection), DisableParallelization = true)]
public sealed class GameCollection;

/// <summary>A fresh scene and empty registries for each test, and a way to let time pass.</summary>
[Collection(nameof(GameCollection))]
public abstract class GameTest : IDisposable
{
    protected Scene Scene { get; } = new();

    protected void Frames(int count, double seconds = 1 / 60d)
    {
        for (var i = 0; i < count; i++) Scene.Step(TimeSpan.FromSeconds(seconds));
    }

    public virtual void Dispose()
    {
        Scene.Dispose();
        ModelDatabase.Shutdown();
        TimeStamp.Clock = TimeProvider.System;
        GC.SuppressFinalize(this);
    }
}
