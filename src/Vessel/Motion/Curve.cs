namespace Vessel.Motion;

/// <summary>A point of a curve.</summary>
/// <param name="Time">The time in seconds.</param>
/// <param name="Value">The value at that time.</param>
/// <param name="Ease">How the value changes between the previous point and this one.</param>
public readonly record struct CurveKey(float Time, float Value, Ease Ease = Ease.Linear);

/// <summary>A value that changes over time, defined by points in the order of their times.</summary>
public sealed class Curve(params IReadOnlyList<CurveKey> keys)
{
    public IReadOnlyList<CurveKey> Keys => keys;

    /// <summary>The time of the last point.</summary>
    public float Seconds => keys.Count > 0 ? keys[^1].Time : 0;

    /// <summary>Returns the value at a time. Before the first point it is that of the first, after the last that of the last; 0 without points.</summary>
    public float At(float time)
    {
        if (keys.Count == 0) return 0;
        var next = 0;
        while (next < keys.Count && keys[next].Time <= time) next++;
        if (next == 0) return keys[0].Value;
        if (next == keys.Count) return keys[^1].Value;
        var (from, to) = (keys[next - 1], keys[next]);
        return float.Lerp(from.Value, to.Value, to.Ease.At((time - from.Time) / (to.Time - from.Time)));
    }
}
