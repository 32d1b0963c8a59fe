namespace Vessel.Motion;

/// <summary>Steps the tweens of a scene, in the order in which they were created: if two change the same property, the newer one takes effect.</summary>
public sealed class TweenRunner
{
    readonly List<Tween> tweens = [];
    readonly List<Change> changes = [];

    public int Count => tweens.Count;

    internal T Add<T>(T tween) where T : Tween
    {
        tweens.Add(tween);
        return tween;
    }

    /// <summary>Removes a tween without ending it, since it has become part of a sequence.</summary>
    internal void Remove(Tween tween)
    {
        // Replaced, not removed, since the list may be in use at the moment.
        if (tweens.IndexOf(tween) is var at and >= 0) tweens[at] = Removed.Instance;
    }

    internal void Advance(Clock clock)
    {
        for (int i = 0, count = tweens.Count; i < count; i++)
        {
            var tween = tweens[i];
            if (!tween.IsRunning) continue;
            var step = (tween, seconds: tween.IgnoresTimeScale ? clock.UnscaledDelta : clock.Delta);
            if (Guard.Run(step, static s => s.tween.Step(s.seconds)) is not null) tween.Kill();
        }
        tweens.RemoveAll(static tween => !tween.IsRunning);
        changes.RemoveAll(static change => change.IsOver);
    }

    /// <summary>Returns the current change of an object's property, or a new one if no tween changes it.</summary>
    internal Change<T> ChangeOf<T>(object item, Property<T> property)
    {
        if (FindChange(item, property) is { } known) return known;
        var begun = new Change<T>(item, property);
        changes.Add(begun);
        return begun;
    }

    /// <summary>Returns the value that a property will have when its tweens have ended.</summary>
    internal T GoalOf<T>(object item, Property<T> property) => FindChange(item, property) is { } change ? change.Goal : property.Read(item);

    Change<T>? FindChange<T>(object item, Property<T> property)
    {
        foreach (var change in changes)
            if (!change.IsOver && change.Concerns(item, property)) return (Change<T>)change;
        return null;
    }

    /// <summary>Whether a tween with this target is running.</summary>
    public bool IsRunning(object target)
    {
        foreach (var tween in tweens)
            if (tween.Concerns(target)) return true;
        return false;
    }

    /// <summary>Completes all tweens with this target: they jump to their end and call their completion actions.</summary>
    public void Complete(object target)
    {
        for (int i = 0, count = tweens.Count; i < count; i++) tweens[i].CompleteFor(target);
    }

    /// <summary>Stops all tweens with this target, without calling their completion actions.</summary>
    public void Kill(object target)
    {
        for (int i = 0, count = tweens.Count; i < count; i++) tweens[i].KillFor(target);
    }

    public void KillAll()
    {
        foreach (var tween in tweens) tween.Kill();
    }

    /// <summary>Takes the place of a removed tween in the list.</summary>
    sealed class Removed : Tween
    {
        public static readonly Removed Instance = new();
        Removed() : base(null, 0) => Kill();
        protected override void Apply(float share, float delta) { }
    }
}
