using Tallowmere.App;

namespace Tallowmere.Progress;

/// <summary>Reports what the player gains and spends.</summary>
public abstract class TrackingManager : IManager
{
    public abstract void Initialize(AppManager appManager);
    public abstract void FrameUpdate();
    public abstract void Shutdown();
    public abstract void OnPause(bool paused);
}
