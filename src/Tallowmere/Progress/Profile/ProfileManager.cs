using Tallowmere.App;

namespace Tallowmere.Progress.Profile;

/// <summary>Who the players are whose names and pictures are seen.</summary>
public abstract class ProfileManager : IManager
{
    public abstract void Initialize(AppManager appManager);
    public abstract void FrameUpdate();
    public abstract void Shutdown();
    public abstract void OnPause(bool paused);
}
