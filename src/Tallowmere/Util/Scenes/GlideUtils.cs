using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Util.Scenes;

/// <summary>Tweens that the displays share.</summary>
public static class GlideUtils
{
    const float TextColorSeconds = .5f;

    /// <summary>Lets a text change its colour within half a second. A longer duration makes it start slower and jump at the end.</summary>
    public static Sequence TweenTextColor(Text text, float durationSeconds, Color fromColor, Color toColor)
    {
        var sequence = new Sequence(text).AppendInterval(TextColorSeconds);
        sequence.OnUpdate(GetColorTweenCallback(text, durationSeconds, fromColor, toColor));
        sequence.OnComplete(() => text.Tint = toColor);
        return sequence;
    }

    /// <summary>What to call at each update: it keeps its own time.</summary>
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
