namespace Vessel.Motion;

/// <summary>A point of a curve.</summary>
/// <param name="Time">When.</param>
/// <param name="Value">How much.</param>
/// <param name="Ease">How the curve comes here from the point before.</param>
public readonly record struct CurveKey(float Time, float Value, Ease Ease = Ease.Linear);

/// <summary>A value over time, as designers write it down: points in the order of their times.</summary>
public sealed class Curve(params IReadOnlyList<CurveKey> keys)
{
    public IReadOnlyList<CurveKey> Keys => keys;

    /// <summary>The time of the last point.</summary>
    public float Seconds => keys.Count > 0 ? keys[^1].Time : 0;

    /// <summary>The value at a time. Before the first point and after the last it stays as it is there.</summary>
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
