namespace Tallowmere.Util;

/// <summary>A generator whose numbers depend on nothing but the seed: the same seed draws the same map on every machine.</summary>
public sealed class DeterministicXStackRandom(int seed)
{
    uint lastGen = unchecked((uint)seed);

    public uint Random() => lastGen = unchecked(lastGen * 2914298157 + 9999999);

    /// <summary><paramref name="min"/> to <paramref name="max"/> - 1, and very rarely <paramref name="max"/> itself.</summary>
    public int Range(int min, int max) => (int)MathF.Floor(Unit() * unchecked(max - min) + min);

    public float Range(float min, float max) => (max - min) * Unit() + min;

    float Unit() => (float)Random() * (1f / (1L << 32));
}
