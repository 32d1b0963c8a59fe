namespace Vessel.Motion;

/// <summary>
/// A change that takes its time. It starts by itself at the scene's next tween step; until then more can be said about
/// it. When its target is gone it ends quietly.
/// </summary>
public abstract class Tween
{
    bool begun;
    float elapsed;

    protected Tween(object? target, float seconds) => (Target, Seconds) = (target, seconds);

    /// <summary>What it changes, and by which it is found.</summary>
    public object? Target { get; }

    public virtual float Seconds { get; }

    public bool IsRunning { get; private set; } = true;

    internal bool IgnoresTimeScale { get; private set; }

    Ease ease = Motion.Ease.OutQuad;
    float delay;
    Action? started, updated, completed;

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
        if (!IsRunning) return;
        IsRunning = false;
        if (IsOrphan) return;
        if (!begun) Start();
        Finish();
        updated?.Invoke();
        completed?.Invoke();
    }

    /// <summary>Stops where it is. What was to follow does not.</summary>
    public void Kill() => IsRunning = false;

    // ---- For the engine ----

    internal bool IsOrphan => Target is not null && !IsThere(Target);

    /// <summary>Moves on, and gives the seconds that were left over at its end.</summary>
    internal float Step(float seconds)
    {
        if (IsOrphan) IsRunning = false;
        if (!IsRunning) return seconds;
        if (delay > 0)
        {
            delay -= seconds;
            if (delay > 0) return 0;
            (seconds, delay) = (-delay, 0);
        }
        if (!begun) Start();
        var before = elapsed;
        elapsed = Math.Min(elapsed + seconds, Seconds);
        if (elapsed < Seconds)
        {
            Apply(ease.At(elapsed / Seconds), elapsed - before);
            updated?.Invoke();
            return 0;
        }
        var left = seconds - (elapsed - before);
        Apply(ease.At(1), elapsed - before);
        updated?.Invoke();
        if (!IsRunning) return left;   // its own update ended it
        IsRunning = false;
        completed?.Invoke();
        return left;
    }

    /// <summary>Notes where it starts from.</summary>
    protected virtual void Begin() { }

    /// <summary>Shows how far it has come, from 0 to 1, and somewhat beyond with some easings.</summary>
    protected abstract void Apply(float share, float delta);

    protected virtual void Finish() => Apply(ease.At(1), 0);

    internal virtual bool Concerns(object target) => IsRunning && ReferenceEquals(Target, target);

    internal virtual void CompleteFor(object target) { if (Concerns(target)) Complete(); }

    internal virtual void KillFor(object target) { if (Concerns(target)) Kill(); }

    void Start()
    {
        begun = true;
        Begin();
        started?.Invoke();
    }

    static bool IsThere(object target) => target is Transform place ? place.Object.Exists() : target.Exists();
}

/// <summary>Glides from the value that it finds at its start to another.</summary>
sealed class Glide<T>(object? target, float seconds, Func<T> read, Action<T> write, Func<T, T, float, T> mix, T to) : Tween(target, seconds)
{
    T from = default!;

    protected override void Begin() => from = read();

    protected override void Apply(float share, float delta) => write(mix(from, to, share));
}

/// <summary>Moves something away from where it is and back, in a way that a function gives.</summary>
sealed class Swing<T>(object target, float seconds, Func<T> read, Action<T> write, Func<T, float, T> offset) : Tween(target, seconds)
{
    T home = default!;

    protected override void Begin()
    {
        home = read();
        Ease(Motion.Ease.Linear);
    }

    protected override void Apply(float share, float delta) => write(share >= 1 ? home : offset(home, share));
}

/// <summary>Only waits.</summary>
sealed class Pause(object? target, float seconds) : Tween(target, seconds)
{
    protected override void Apply(float share, float delta) { }
}
