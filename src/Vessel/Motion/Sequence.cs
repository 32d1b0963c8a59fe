namespace Vessel.Motion;

/// <summary>
/// Tweens, pauses and calls, one after the other or together. A part whose target is gone is left out; the others go on. For all of them the
/// sequence says whether they run <see cref="Tween.InRealTime">in real time</see>.
/// </summary>
public sealed class Sequence : Tween
{
    readonly List<Part> parts = [];
    int placed;
    float time, end, lastStart;

    /// <summary>Makes a sequence that the current scene starts at its next tween step.</summary>
    /// <param name="owner">What it ends with, if anything.</param>
    public Sequence(object? owner = null) : base(owner, 0) => Scene.Current.Tweens.Add(this);

    public override float Seconds { get { Place(); return end; } }

    /// <summary>Adds something that starts when all before it has ended.</summary>
    public Sequence Append(Tween tween) => Put(tween, joins: false);

    /// <summary>Adds something that starts together with what was added last.</summary>
    public Sequence Join(Tween tween) => Put(tween, joins: true);

    public Sequence AppendInterval(float seconds) => Append(new Pause(null, seconds));

    public Sequence AppendCallback(Action action) => Append(new Pause(null, 0).OnComplete(action));

    public override void Kill()
    {
        base.Kill();
        foreach (var part in parts) part.Tween.Kill();
    }

    Sequence Put(Tween tween, bool joins)
    {
        Scene.Current.Tweens.Remove(tween);
        parts.Add(new(tween, joins, 0));
        return this;
    }

    /// <summary>Gives the parts their times. Until the sequence begins they may still change, so all are placed anew.</summary>
    void Place()
    {
        if (!HasBegun) (placed, end, lastStart) = (0, 0, 0);
        for (; placed < parts.Count; placed++)
        {
            var part = parts[placed];
            if (!part.Joins) lastStart = end;
            parts[placed] = part with { Start = lastStart };
            end = Math.Max(end, lastStart + part.Tween.SecondsLeft);
        }
    }

    protected override void Begin() => Place();

    protected override void Apply(float share, float delta)
    {
        time += delta;
        for (var i = 0; i < placed && IsRunning; i++)
            if (parts[i].Start <= time) parts[i].Tween.Step(Math.Min(delta, time - parts[i].Start));
    }

    protected override void End(float delta)
    {
        Apply(1, delta);
        for (var i = 0; i < placed && IsRunning; i++) parts[i].Tween.Complete();
    }

    internal override bool Concerns(object target)
    {
        if (!IsRunning) return false;
        if (base.Concerns(target)) return true;
        foreach (var part in parts)
            if (part.Tween.Concerns(target)) return true;
        return false;
    }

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

    readonly record struct Part(Tween Tween, bool Joins, float Start);
}
