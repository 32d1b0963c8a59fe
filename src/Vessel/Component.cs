using System.Collections;

namespace Vessel;

/// <summary>
/// A part of an object's behaviour or looks. Override the callbacks that you need; the engine calls them on the main thread, and only while the
/// object is in a scene.
/// </summary>
public abstract class Component : IDestroyable
{
    bool enabled = true;
    bool created;   // whether OnCreated was called
    bool on;        // whether the component receives callbacks

    public SceneObject Object { get; internal set; } = null!;

    public Transform Transform => Object.Transform;

    /// <summary>The scene to which the component's object belongs. Throws an exception if there is none.</summary>
    public Scene Scene => Object.Scene ?? throw new InvalidOperationException($"{GetType().Name} on '{Object.Name}' is in no scene.");

    public bool IsDestroyed { get; private set; }

    /// <summary>Whether the component itself is switched on. If not, it gets no updates and is not drawn.</summary>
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

    /// <summary>Whether the component is enabled and its object is active.</summary>
    public bool IsOn => on;

    // ---- Callbacks, in the order in which they are called ----

    /// <summary>Called once, when the object becomes active for the first time or, if it is active already, while the component is being added.</summary>
    protected virtual void OnCreated() { }

    /// <summary>Called whenever the component is switched on, also when an ancestor becomes active.</summary>
    protected virtual void OnEnabled() { }

    /// <summary>Called once, before the first update, after <see cref="OnCreated"/> of all other new components.</summary>
    protected virtual void OnStarted() { }

    /// <summary>Called for every <see cref="Clock.FixedStep"/> of scaled time.</summary>
    protected virtual void OnFixedStep() { }

    /// <summary>Called in every frame.</summary>
    protected virtual void OnUpdate() { }

    /// <summary>Called when the program is paused (true) or continues (false).</summary>
    protected virtual void OnPaused(bool paused) { }

    /// <summary>Called when the program is about to end, before anything is destroyed.</summary>
    protected virtual void OnQuit() { }

    /// <summary>Called whenever the component is switched off, also when an ancestor becomes inactive and before the component is destroyed.</summary>
    protected virtual void OnDisabled() { }

    /// <summary>Called once, when the component is destroyed, unless <see cref="OnCreated"/> was never called.</summary>
    protected virtual void OnDestroyed() { }

    // ---- Routines ----

    /// <summary>
    /// Starts a routine: its first step runs at once, the others in later frames. Returns null if it has ended with the first step, or if the object
    /// is inactive.
    /// </summary>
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

    /// <summary>The routines that the component has started, perhaps with some that have ended in this frame. Null before the first one.</summary>
    internal List<Routine>? Routines { get; set; }

    /// <summary>The number of the component's current entry in the scene's <see cref="CallbackList"/>; 0 while it is off.</summary>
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
            created = false;   // if OnDestroyed destroys the component again, this method is called a second time
            Guard.Run(this, static c => c.OnDestroyed());
        }
        IsDestroyed = true;
    }
}
