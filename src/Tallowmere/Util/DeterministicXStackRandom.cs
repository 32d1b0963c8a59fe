namespace Tallowmere.Util;

/// <summary>A random generator whose numbers depend only on the seed, so that a seed creates the same map on every computer.</summary>
public sealed class DeterministicXStackRandom(int seed)
{
    uint lastGen = unchecked((uint)seed);

    public uint Random() => lastGen = unchecked(lastGen * 2914298157 + 9999999);

    /// <summary>Returns a number from <paramref name="min"/> to <paramref name="max"/> - 1, and very rarely <paramref name="max"/> itself.</summary>
    public int Range(int min, int max) => (int)MathF.Floor(Unit() * unchecked(max - min) + min);

    public float Range(float min, float max) => (max - min) * Unit() + min;

    float Unit() => (float)Random() * (1f / (1L << 32));
}
