namespace Vessel.Motion;

/// <summary>Tweens, pauses and calls, one after the other or together. A part whose target is gone is left out; the others go on.</summary>
public sealed class Sequence : Tween
{
    readonly List<Part> parts = [];
    float time, end, lastStart;

    /// <summary>Makes a sequence that the current scene starts at its next tween step.</summary>
    public Sequence(object? owner = null) : base(owner, 0)
    {
        Ease(Motion.Ease.Linear);
        Scene.Current.Tweens.Add(this);
    }

    public override float Seconds => end;

    /// <summary>Adds something that starts when all before it has ended.</summary>
    public Sequence Append(Tween tween) => Put(tween, end);

    /// <summary>Adds something that starts together with what was added last.</summary>
    public Sequence Join(Tween tween) => Put(tween, lastStart);

    public Sequence AppendInterval(float seconds) => Put(new Pause(null, seconds), end);

    public Sequence AppendCallback(Action action) => Put(new Pause(null, 0).OnComplete(action), end);

    Sequence Put(Tween tween, float start)
    {
        Scene.Current.Tweens.Remove(tween);
        parts.Add(new(tween, start));
        lastStart = start;
        end = Math.Max(end, start + tween.Seconds);
        return this;
    }

    protected override void Apply(float share, float delta)
    {
        time += delta;
        for (var i = 0; i < parts.Count && IsRunning; i++)
        {
            var (tween, start) = parts[i];
            if (!tween.IsRunning || start > time) continue;
            tween.Step(Math.Min(delta, time - start));
        }
    }

    protected override void Finish()
    {
        for (var i = 0; i < parts.Count; i++) parts[i].Tween.Complete();
    }

    internal override bool Concerns(object target) => IsRunning && (base.Concerns(target) || parts.Exists(part => part.Tween.Concerns(target)));

    internal override void CompleteFor(object target)
    {
        if (base.Concerns(target)) { Complete(); return; }
        for (var i = 0; i < parts.Count; i++) parts[i].Tween.CompleteFor(target);
    }

    internal override void KillFor(object target)
    {
        if (base.Concerns(target)) { Kill(); return; }
        for (var i = 0; i < parts.Count; i++) parts[i].Tween.KillFor(target);
    }

    readonly record struct Part(Tween Tween, float Start);
}
