namespace Tallowmere.Levels.Story;

/// <summary>What is seen at once in a story: a line, or one from each side, and perhaps a question.</summary>
public sealed class NarrativeFrame
{
    public List<NarrativeElementParameters> ElementParameters { get; } = [];

    public Feedback Feedback { get; set; }
}
