namespace Tallowmere.App;

/// <summary>A long-lived service of the game, which the application object initialises, updates, pauses and shuts down.</summary>
public interface IManager
{
    void Initialize(AppManager appManager);

    void FrameUpdate();

    void Shutdown();

    void OnPause(bool paused);
}
