namespace Vessel.Tests;

/// <summary>Classes that use a scene run one after another: the current scene is shared by the whole program.</summary>
[CollectionDefinition(nameof(SceneCollection), DisableParallelization = true)]
public sealed class SceneCollection;

/// <summary>A fresh scene for each test, and a way to let time pass in it.</summary>
[Collection(nameof(SceneCollection))]
public abstract class SceneTest : IDisposable
{
    protected Scene Scene { get; } = new();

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
