namespace Vessel.Motion;

/// <summary>Moves the tweens of a scene on, in the order in which they were made: of two that change the same, the newer wins.</summary>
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

    /// <summary>Takes a tween out without ending it: it is a part of something else now.</summary>
    internal void Remove(Tween tween)
    {
        // In place, since the list may be being walked.
        if (tweens.IndexOf(tween) is var at and >= 0) tweens[at] = Gone.Instance;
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

    /// <summary>What goes on with a property of a thing; new when nothing does.</summary>
    internal Change<T> ChangeOf<T>(object item, Property<T> property)
    {
        if (FindChange(item, property) is { } known) return known;
        var begun = new Change<T>(item, property);
        changes.Add(begun);
        return begun;
    }

    /// <summary>What a property will be when nothing moves it any more.</summary>
    internal T GoalOf<T>(object item, Property<T> property) => FindChange(item, property) is { } change ? change.Goal : property.Read(item);

    Change<T>? FindChange<T>(object item, Property<T> property)
    {
        foreach (var change in changes)
            if (!change.IsOver && change.Concerns(item, property)) return (Change<T>)change;
        return null;
    }

    /// <summary>Whether anything moves this just now.</summary>
    public bool IsRunning(object target)
    {
        foreach (var tween in tweens)
            if (tween.Concerns(target)) return true;
        return false;
    }

    /// <summary>Brings whatever moves this to its end; what was to follow runs.</summary>
    public void Complete(object target)
    {
        for (int i = 0, count = tweens.Count; i < count; i++) tweens[i].CompleteFor(target);
    }

    /// <summary>Stops whatever moves this; what was to follow does not run.</summary>
    public void Kill(object target)
    {
        for (int i = 0, count = tweens.Count; i < count; i++) tweens[i].KillFor(target);
    }

    public void KillAll()
    {
        foreach (var tween in tweens) tween.Kill();
    }

    sealed class Gone : Tween
    {
        public static readonly Gone Instance = new();
        Gone() : base(null, 0) => Kill();
        protected override void Apply(float share, float delta) { }
    }
}
