namespace Vessel;

/// <summary>The random number generator for all code that needs no sequence of its own.</summary>
public static class SharedRandom
{
    /// <summary>The shared generator. Tests replace it with a seeded one, which makes them repeatable.</summary>
    public static Random Generator { get; set; } = new();
}
