namespace Tallowmere.Progress;

/// <summary>A word that the player spelled, and where.</summary>
public struct WordContext
{
    public string? Word;
    public string? Level;

    /// <summary>Seconds that were left, in a level with a clock.</summary>
    public float Time;
    public int Score;
}
