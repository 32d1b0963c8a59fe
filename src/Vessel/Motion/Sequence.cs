namespace Vessel.Motion;

/// <summary>
/// Plays tweens, pauses and callbacks, one after the other or together. Tweens whose target was destroyed are skipped. The sequence decides for all
/// of them whether they run <see cref="Tween.InRealTime">in real time</see>.
/// </summary>
public sealed class Sequence : Tween
{
    readonly List<Part> parts = [];
    int placed;   // how many parts have their start time
    float time;        // the seconds since the sequence began
    float end;         // when the last part ends, in seconds from the beginning
    float lastStart;   // when the part that was placed last starts, in seconds from the beginning

    /// <summary>Creates a sequence, which starts when the current scene steps its tweens the next time.</summary>
    /// <param name="owner">The sequence ends when this object is destroyed. Null for none.</param>
    public Sequence(object? owner = null) : base(owner, 0) => Scene.Current.Tweens.Add(this);

    public override float Seconds { get { Place(); return end; } }

    /// <summary>Adds a tween that starts when all parts before it have ended.</summary>
    public Sequence Append(Tween tween) => Put(tween, joins: false);

    /// <summary>Adds a tween that starts together with the part that was added last.</summary>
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

    /// <summary>Calculates the start times of the parts. Their lengths can change until the sequence begins, so until then all are calculated again.</summary>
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
