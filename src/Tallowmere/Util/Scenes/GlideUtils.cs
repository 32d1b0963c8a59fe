using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Util.Scenes;

/// <summary>Animations of text colours.</summary>
public static class GlideUtils
{
    const float TextColorSeconds = .5f;

    /// <summary>
    /// Changes the colour of a text within half a second. With a longer <paramref name="durationSeconds"/> the colour changes more slowly, and jumps to
    /// its final value at the end.
    /// </summary>
    public static Sequence TweenTextColor(Text text, float durationSeconds, Color fromColor, Color toColor)
    {
        var sequence = new Sequence(text).AppendInterval(TextColorSeconds);
        sequence.OnUpdate(GetColorTweenCallback(text, durationSeconds, fromColor, toColor));
        sequence.OnComplete(() => text.Tint = toColor);
        return sequence;
    }

    /// <summary>Returns a callback that changes the colour at each update of a sequence. It measures the time itself, from its first call.</summary>
    public static Action GetColorTweenCallback(Text text, float durationSeconds, Color fromColor, Color toColor)
    {
        var elapsed = 0f;
        return () =>
        {
            if (!text.Exists()) return;

            elapsed += text.Scene.Clock.Delta;
            text.Tint = Color.Lerp(fromColor, toColor, Math.Min(elapsed / durationSeconds, 1));
        };
    }
}
