namespace Vessel;

/// <summary>The random numbers that everybody shares who needs no sequence of his own.</summary>
public static class Chance
{
    /// <summary>A test sets a seeded generator, so that the same things happen each time.</summary>
    public static Random Generator { get; set; } = new();
}
