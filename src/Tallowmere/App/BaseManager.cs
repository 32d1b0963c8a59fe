using System.Diagnostics.CodeAnalysis;
using Quarro.Core.Util;
using Tallowmere.Progress.Save;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.App;

/// <summary>The base class of most managers: a component with access to the application object, which tracks whether it is initialised.</summary>
public abstract class BaseManager : Component, IManager
{
    protected AppManager _appManager = AppManager.singleton;   // Shutdown may be called without Initialize
    PreferredOverlayAction preferredOverlayAction;
    bool active;

    public bool IsInitialized { get; private set; }

    /// <summary>Whether the manager is initialised and not yet shut down.</summary>
    public bool IsValid => IsInitialized && active;

    protected ContextManager Context => _appManager.Context;

    /// <summary>Marks the manager as initialised. Overrides have to call this first.</summary>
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
        StopAllRoutines();   // otherwise they would continue after a restart
        OnShutdown();
    }

    public virtual void OnPause(bool paused) { }

    public bool CheckValidWithError([NotNullWhen(false)] out ErrorInfo? error)
    {
        error = IsValid ? null : new(null, $"{GetType()} not in valid state");
        return error is null;
    }

    /// <summary>Shows or hides the loading overlay in the next frame. The last call within a frame counts.</summary>
    protected void ToggleLoadingOverlay(bool toggle) => preferredOverlayAction = toggle ? PreferredOverlayAction.Show : PreferredOverlayAction.Hide;

    protected virtual void OnFrameUpdate() { }

    protected virtual void OnShutdown() { }
}
