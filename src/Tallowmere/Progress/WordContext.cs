namespace Tallowmere.Progress;

/// <summary>A word that the player spelled, with its level and score.</summary>
public struct WordContext
{
    public string? Word;
    public string? Level;

    /// <summary>The remaining time in seconds, in a level with a time limit.</summary>
    public float Time;
    public int Score;
}
