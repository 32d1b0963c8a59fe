namespace Vessel.Motion;

/// <summary>
/// An animation that changes a value gradually. It starts by itself when the scene steps its tweens the next time, and can be configured until then.
/// If its target is destroyed, it ends without calling the actions of <see cref="OnComplete"/>.
/// </summary>
public abstract class Tween
{
    float elapsed;   // seconds, including the delay
    float delay;     // seconds
    Ease ease = Motion.Ease.OutQuad;
    Action? started, updated, completed;

    protected Tween(object? target, float seconds) => (Target, Seconds) = (target, seconds);

    /// <summary>The object that the tween changes, and by which other code can find the tween. Null for none.</summary>
    public object? Target { get; }

    public virtual float Seconds { get; }

    public bool IsRunning { get; private set; } = true;

    // ---- Options ----

    public Tween Ease(Ease value) { ease = value; return this; }

    /// <summary>Delays the start by a time in seconds.</summary>
    public Tween After(float seconds) { delay = seconds; return this; }

    /// <summary>Lets the tween run at the same speed while the game's time is slowed down or paused.</summary>
    public Tween InRealTime() { IgnoresTimeScale = true; return this; }

    public Tween OnStart(Action action) { started += action; return this; }

    public Tween OnUpdate(Action action) { updated += action; return this; }

    public Tween OnComplete(Action action) { completed += action; return this; }

    // ---- Ending ----

    /// <summary>Jumps to the end, and calls the actions of <see cref="OnComplete"/>.</summary>
    public void Complete()
    {
        if (IsOrphan) Kill();
        if (!IsRunning) return;
        if (!HasBegun) Start();
        End(0);
        Call(updated);
        Finish();
    }

    /// <summary>Stops at the current value, without calling the actions of <see cref="OnComplete"/>.</summary>
    public virtual void Kill() => IsRunning = false;

    // ---- For the engine ----

    internal bool IgnoresTimeScale { get; private set; }

    /// <summary>Whether its target was destroyed.</summary>
    internal bool IsOrphan => Target is not null && !Target.Exists();

    protected bool HasBegun { get; private set; }

    /// <summary>The remaining seconds, including the delay.</summary>
    internal float SecondsLeft => delay + Seconds - elapsed;

    internal void Step(float seconds)
    {
        if (IsOrphan) Kill();
        if (!IsRunning) return;
        if (delay > 0)
        {
            delay -= seconds;
            if (delay > 0) return;
            (seconds, delay) = (-delay, 0);
        }
        if (!HasBegun) Start();
        var before = elapsed;
        elapsed = Math.Min(elapsed + seconds, Seconds);
        var isLast = elapsed >= Seconds;
        if (isLast) End(elapsed - before);
        else Apply(ease.At(elapsed / Seconds), elapsed - before);
        Call(updated);
        if (isLast) Finish();
    }

    /// <summary>Called when the tween starts, to store the value from which it starts.</summary>
    protected virtual void Begin() { }

    /// <summary>
    /// Applies the change up to a progress from 0 to 1. Some easings go slightly beyond that. Delta is the time since the last step in seconds.
    /// </summary>
    protected abstract void Apply(float share, float delta);

    protected virtual void End(float delta) => Apply(1, delta);

    internal virtual bool Concerns(object target) => IsRunning && ReferenceEquals(Target, target);

    internal virtual void CompleteFor(object target) { if (Concerns(target)) Complete(); }

    internal virtual void KillFor(object target) { if (Concerns(target)) Kill(); }

    void Start()
    {
        HasBegun = true;
        Begin();
        Call(started);
    }

    void Finish()
    {
        if (!IsRunning) return;   // one of its own callbacks has ended it
        IsRunning = false;
        if (!IsOrphan) Call(completed);
    }

    /// <summary>Calls an action. Logs its exceptions and continues.</summary>
    static void Call(Action? action) => Guard.Run(action, static a => a?.Invoke());
}

/// <summary>Moves a property from its current value to another one.</summary>
/// <param name="target">The object to which the property belongs.</param>
/// <param name="seconds">The duration.</param>
/// <param name="property">The property.</param>
/// <param name="plan">Takes the value at the start, and returns a function that calculates the value for a progress from 0 to 1.</param>
sealed class Glide<T>(object target, float seconds, Property<T> property, Func<T, Func<float, T>> plan) : Tween(target, seconds)
{
    Change<T> change = null!;
    Func<float, T> path = null!;

    public T Goal => path(1);

    protected override void Begin()
    {
        change = Scene.Current.Tweens.ChangeOf(Target!, property);
        change.Glide = this;
        path = plan(change.Rest);
    }

    protected override void Apply(float share, float delta)
    {
        if (change.Glide == this) change.Rest = path(share);
    }
}

/// <summary>Adds an offset to a property, which a function calculates for a progress from 0 to 1. In the end it is removed again.</summary>
sealed class Swing<T>(object target, float seconds, Property<T> property, Func<float, T> offset) : Tween(target, seconds)
{
    Change<T> change = null!;

    protected override void Begin()
    {
        Ease(Motion.Ease.Linear);
        change = Scene.Current.Tweens.ChangeOf(Target!, property);
        change.Swing = this;
    }

    protected override void Apply(float share, float delta)
    {
        if (change.Swing == this) change.Offset = share >= 1 ? default : offset(share);
    }
}

/// <summary>Changes a number gradually, and passes it to a callback.</summary>
sealed class Count(object? target, float seconds, float from, float to, Action<float> write) : Tween(target, seconds)
{
    protected override void Apply(float share, float delta) => write(float.Lerp(from, to, share));
}

/// <summary>Waits without changing anything.</summary>
sealed class Pause(object? target, float seconds) : Tween(target, seconds)
{
    protected override void Apply(float share, float delta) { }
}
