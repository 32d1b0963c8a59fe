namespace Tallowmere.App;

/// <summary>A long-lived service of the game, driven by the application object.</summary>
public interface IManager
{
    void Initialize(AppManager appManager);

    void FrameUpdate();

    void Shutdown();

    void OnPause(bool paused);
}
