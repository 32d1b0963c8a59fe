namespace Vessel.Motion;

/// <summary>
/// A change that takes its time. It starts by itself at the scene's next tween step; until then more can be said about
/// it. When its target is gone it ends quietly.
/// </summary>
public abstract class Tween
{
    float elapsed, delay;
    Ease ease = Motion.Ease.OutQuad;
    Action? started, updated, completed;

    protected Tween(object? target, float seconds) => (Target, Seconds) = (target, seconds);

    /// <summary>What it changes, and by which it is found.</summary>
    public object? Target { get; }

    public virtual float Seconds { get; }

    public bool IsRunning { get; private set; } = true;

    // ---- More about it ----

    public Tween Ease(Ease value) { ease = value; return this; }

    /// <summary>Waits before it starts.</summary>
    public Tween After(float seconds) { delay = seconds; return this; }

    /// <summary>Runs on while the game's time is slowed down or stands still.</summary>
    public Tween InRealTime() { IgnoresTimeScale = true; return this; }

    public Tween OnStart(Action action) { started += action; return this; }

    public Tween OnUpdate(Action action) { updated += action; return this; }

    public Tween OnComplete(Action action) { completed += action; return this; }

    // ---- Its end ----

    /// <summary>Jumps to the end, and runs what was to follow.</summary>
    public void Complete()
    {
        if (IsOrphan) Kill();
        if (!IsRunning) return;
        if (!HasBegun) Start();
        End(0);
        Call(updated);
        Leave();
    }

    /// <summary>Stops where it is. What was to follow does not.</summary>
    public virtual void Kill() => IsRunning = false;

    // ---- For the engine ----

    internal bool IgnoresTimeScale { get; private set; }

    internal bool IsOrphan => Target is not null && !Target.Exists();

    protected bool HasBegun { get; private set; }

    /// <summary>How long it still takes, with what it waits before.</summary>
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
        if (isLast) Leave();
    }

    /// <summary>Notes where it starts from.</summary>
    protected virtual void Begin() { }

    /// <summary>Shows how far it has come, from 0 to 1, and somewhat beyond with some easings.</summary>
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

    void Leave()
    {
        if (!IsRunning) return;   // one of its own calls ended it
        IsRunning = false;
        if (!IsOrphan) Call(completed);
    }

    /// <summary>What a call throws is reported, and the motion goes on.</summary>
    static void Call(Action? action) => Guard.Run(action, static a => a?.Invoke());
}

/// <summary>Leads a property from where it finds it to somewhere else.</summary>
/// <param name="target">What changes.</param>
/// <param name="seconds">How long it takes.</param>
/// <param name="property">What about it changes.</param>
/// <param name="plan">Gives for the value at the start those on the way, by the share of the way from 0 to 1.</param>
sealed class Glide<T>(object target, float seconds, Property<T> property, Func<T, Func<float, T>> plan) : Tween(target, seconds)
{
    Change<T> change = null!;
    Func<float, T> way = null!;

    public T Goal => way(1);

    protected override void Begin()
    {
        change = Scene.Current.Tweens.ChangeOf(Target!, property);
        change.Glide = this;
        way = plan(change.Rest);
    }

    protected override void Apply(float share, float delta)
    {
        if (change.Glide == this) change.Rest = way(share);
    }
}

/// <summary>Moves a property out of its place and back, by offsets that a function gives for the share of its time.</summary>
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

/// <summary>Tells someone a number that changes.</summary>
sealed class Count(object? target, float seconds, float from, float to, Action<float> write) : Tween(target, seconds)
{
    protected override void Apply(float share, float delta) => write(float.Lerp(from, to, share));
}

/// <summary>Only waits.</summary>
sealed class Pause(object? target, float seconds) : Tween(target, seconds)
{
    protected override void Apply(float share, float delta) { }
}
