namespace Tallowmere.Levels.Story;

/// <summary>One step of a story: the lines that are shown together, usually one per side, and the question that is asked with them, if any.</summary>
public sealed class NarrativeFrame
{
    public List<NarrativeElementParameters> ElementParameters { get; } = [];

    public Feedback Feedback { get; set; }
}
