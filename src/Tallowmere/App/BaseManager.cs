using System.Diagnostics.CodeAnalysis;
using Quarro.Core.Util;
using Vessel;

namespace Tallowmere.App;

/// <summary>What most managers have in common: a place in the scene, the application object, and whether they are in use.</summary>
public abstract class BaseManager : Component, IManager
{
    protected AppManager? _appManager;
    bool _active;

    public bool IsInitialized { get; private set; }

    /// <summary>Initialised and not yet shut down.</summary>
    public bool IsValid => IsInitialized && _active;

    /// <summary>Whoever overrides it calls this first.</summary>
    public virtual void Initialize(AppManager appManager)
    {
        _appManager = appManager;
        IsInitialized = _active = true;
    }

    public void FrameUpdate() => OnFrameUpdate();

    public void Shutdown()
    {
        _active = false;
        OnShutdown();
    }

    public virtual void OnPause(bool paused) { }

    public bool CheckValidWithError([NotNullWhen(false)] out ErrorInfo? error)
    {
        error = IsValid ? null : new(null, $"{GetType()} not in valid state");
        return error is null;
    }

    protected virtual void OnFrameUpdate() { }

    protected virtual void OnShutdown() { }
}
