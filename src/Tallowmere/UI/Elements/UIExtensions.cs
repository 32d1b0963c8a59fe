using Vessel.Motion;

namespace Tallowmere.UI.Elements;

public static class UIExtensions
{
    /// <summary>A sequence to which more can be added, and which takes in the opening or closing that is under way.</summary>
    public static Sequence CreateUITweenSequence(this UIElement element)
    {
        var sequence = new Sequence(element);
        if (element.CurrentElementTweener is { } running) sequence.Join(running);
        return sequence;
    }
}
