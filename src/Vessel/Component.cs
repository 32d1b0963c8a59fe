using System.Collections;

namespace Vessel;

/// <summary>
/// A piece of an object's behaviour or looks. Override the callbacks that you need; the engine calls them on the main
/// thread, and only while the object is in a scene.
/// </summary>
public abstract class Component : IMortal
{
    bool enabled = true, created, on;

    public SceneObject Object { get; internal set; } = null!;

    public Transform Transform => Object.Transform;

    /// <summary>The scene in which the component runs. Only for live components.</summary>
    public Scene Scene => Object.Scene ?? throw new InvalidOperationException($"{GetType().Name} on '{Object.Name}' is in no scene.");

    public bool IsDestroyed { get; private set; }

    /// <summary>The component's own switch; off, it gets no updates and is not drawn.</summary>
    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value) return;
            enabled = value;
            if (!value) SwitchOff();
            else if (Object is { IsActive: true }) SwitchOn();
        }
    }

    /// <summary>Whether it runs now: enabled, on an active object.</summary>
    public bool IsOn => on;

    // ---- Callbacks, in the order of a life ----

    /// <summary>Once, when the object is first active; inside the add call for an object that is.</summary>
    protected virtual void OnCreated() { }

    /// <summary>Whenever it is switched on, also by an ancestor.</summary>
    protected virtual void OnEnabled() { }

    /// <summary>Once, before the first update, after everything that is new in the scene was created.</summary>
    protected virtual void OnStarted() { }

    /// <summary>Every <see cref="Clock.FixedStep"/> of scaled time.</summary>
    protected virtual void OnFixedStep() { }

    /// <summary>Every frame.</summary>
    protected virtual void OnUpdate() { }

    /// <summary>When the program is paused (true) or goes on (false).</summary>
    protected virtual void OnPaused(bool paused) { }

    /// <summary>When the program is about to end, before anything is destroyed.</summary>
    protected virtual void OnQuit() { }

    /// <summary>Whenever it is switched off, also by an ancestor or before its end.</summary>
    protected virtual void OnDisabled() { }

    /// <summary>Once, at its end, if it was ever created.</summary>
    protected virtual void OnDestroyed() { }

    // ---- Routines ----

    /// <summary>Runs the first step at once and the others on later frames. Gives null when it ended with the first.</summary>
    public Routine? StartRoutine(IEnumerator steps)
    {
        if (Object is { IsActive: true }) return Object.Scene!.Routines.Start(this, steps);
        EngineLog.Error($"{GetType().Name} on '{Object?.Name}' cannot start a routine: the object is inactive.");
        return null;
    }

    public void StopRoutine(Routine? routine) => routine?.Stop();

    public void StopAllRoutines()
    {
        for (var i = 0; i < Routines?.Count; i++) Routines[i].Stop();
    }

    /// <summary>Removes the component from its object at once.</summary>
    public void Destroy()
    {
        if (IsDestroyed) return;
        StopAllRoutines();
        SwitchOff();
        Object.Detach(this);
        End();
    }

    // ---- For the engine ----

    internal bool IsStarted { get; private set; }

    /// <summary>Those that it has started, and perhaps some that have ended in this frame.</summary>
    internal List<Routine>? Routines { get; set; }

    /// <summary>The number under which the scene calls it just now; 0 while it is off.</summary>
    internal int CallbackEntry { get; set; }

    internal void SwitchOn()
    {
        if (on || IsDestroyed || !Object.IsActive) return;
        if (!created)
        {
            created = true;
            Guard.Run(this, static c => c.OnCreated());
        }
        if (!enabled || on || IsDestroyed || !Object.IsActive) return;
        on = true;
        Object.Scene!.Callbacks.Add(this);
        Guard.Run(this, static c => c.OnEnabled());
    }

    internal void SwitchOff()
    {
        if (!on) return;
        on = false;
        Object.Scene?.Callbacks.Remove(this);
        Guard.Run(this, static c => c.OnDisabled());
    }

    internal void Start()
    {
        if (IsStarted || !on) return;
        IsStarted = true;
        Guard.Run(this, static c => c.OnStarted());
    }

    internal void Update() => Guard.Run(this, static c => c.OnUpdate());
    internal void FixedStep() => Guard.Run(this, static c => c.OnFixedStep());
    internal void Pause(bool paused) { if (paused) Guard.Run(this, static c => c.OnPaused(true)); else Guard.Run(this, static c => c.OnPaused(false)); }
    internal void Quit() => Guard.Run(this, static c => c.OnQuit());

    internal void End()
    {
        if (IsDestroyed) return;
        if (created)
        {
            created = false;   // a callback that destroys its own component comes by here again
            Guard.Run(this, static c => c.OnDestroyed());
        }
        IsDestroyed = true;
    }
}
