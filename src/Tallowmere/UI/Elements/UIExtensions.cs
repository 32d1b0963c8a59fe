using Vessel.Motion;

namespace Tallowmere.UI.Elements;

public static class UIExtensions
{
    /// <summary>Creates a sequence of animations that includes the element's running opening or closing animation, if there is one.</summary>
    public static Sequence CreateUITweenSequence(this UIElement element)
    {
        var sequence = new Sequence(element);
        if (element.CurrentElementTweener is { } running) sequence.Join(running);
        return sequence;
    }
}
