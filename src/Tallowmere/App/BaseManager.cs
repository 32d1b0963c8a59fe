using System.Diagnostics.CodeAnalysis;
using Quarro.Core.Util;
using Tallowmere.Progress.Save;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.App;

/// <summary>What most managers have in common: a place in the scene, the application object, and whether they are in use.</summary>
public abstract class BaseManager : Component, IManager
{
    protected AppManager _appManager = AppManager.singleton;   // Shutdown may come without Initialize
    PreferredOverlayAction preferredOverlayAction;
    bool active;

    public bool IsInitialized { get; private set; }

    /// <summary>Initialised and not yet shut down.</summary>
    public bool IsValid => IsInitialized && active;

    protected ContextManager Context => _appManager.Context;

    /// <summary>Whoever overrides it calls this first.</summary>
    public virtual void Initialize(AppManager appManager)
    {
        _appManager = appManager;
        IsInitialized = active = true;
    }

    public void FrameUpdate()
    {
        var action = preferredOverlayAction;
        preferredOverlayAction = PreferredOverlayAction.None;
        if (action != PreferredOverlayAction.None) _appManager.UIManager.ToggleLoadingOverlay(action == PreferredOverlayAction.Show);
        OnFrameUpdate();
    }

    public void Shutdown()
    {
        (preferredOverlayAction, active) = (PreferredOverlayAction.None, false);
        _appManager.UIManager.ToggleLoadingOverlay(false);
        StopAllRoutines();   // they would go on into the next start
        OnShutdown();
    }

    public virtual void OnPause(bool paused) { }

    public bool CheckValidWithError([NotNullWhen(false)] out ErrorInfo? error)
    {
        error = IsValid ? null : new(null, $"{GetType()} not in valid state");
        return error is null;
    }

    /// <summary>Asks the player to wait, or lets them go on, from the next frame on. The last wish of a frame counts.</summary>
    protected void ToggleLoadingOverlay(bool toggle) => preferredOverlayAction = toggle ? PreferredOverlayAction.Show : PreferredOverlayAction.Hide;

    protected virtual void OnFrameUpdate() { }

    protected virtual void OnShutdown() { }
}
