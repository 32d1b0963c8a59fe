namespace Vessel.Tests;

/// <summary>The test classes that use a scene. They do not run in parallel, since the whole program shares the current scene.</summary>
[CollectionDefinition(nameof(SceneCollection), DisableParallelization = true)]
public sealed class SceneCollection;

/// <summary>Base class of tests that need a scene. Each test has a new one.</summary>
[Collection(nameof(SceneCollection))]
public abstract class SceneTest : IDisposable
{
    protected Scene Scene { get; } = new();

    /// <summary>Runs a number of frames, each of which lasts the given seconds.</summary>
    protected void Frames(int count, double seconds = 1 / 60d)
    {
        for (var i = 0; i < count; i++) Scene.Step(TimeSpan.FromSeconds(seconds));
    }

    public virtual void Dispose()
    {
        Scene.Dispose();
        GC.SuppressFinalize(this);
    }
}
