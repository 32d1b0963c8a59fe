using System.Numerics;

namespace Vessel.Desktop;

/// <summary>Detects duplicate clicks: some touchpads and remote desktops report a short click twice, less than a millisecond apart.</summary>
sealed class ClickFilter
{
    /// <summary>A press that follows a release sooner than this is a duplicate.</summary>
    static readonly TimeSpan shortestGap = TimeSpan.FromMilliseconds(5);

    /// <summary>After a longer frame, the times of events are too inaccurate: two clicks at different positions are both real.</summary>
    static readonly TimeSpan longFrame = TimeSpan.FromMilliseconds(50);

    TimeSpan? lastRelease;
    Vector2 lastPosition;

    /// <summary>Stores when and where the button was released.</summary>
    public void Release(TimeSpan time, Vector2 position) => (lastRelease, lastPosition) = (time, position);

    /// <summary>Whether a press is a duplicate, because it follows the last release sooner than a finger can press again.</summary>
    /// <param name="time">The time of the event.</param>
    /// <param name="position">The position of the pointer.</param>
    /// <param name="frame">
    /// The time between the last two frames in which events were fetched. On X11, events carry the time at which they were fetched, so two real clicks
    /// seem to be simultaneous after a long frame. A duplicate is then recognised by its position, which is exactly the same.
    /// </param>
    public bool IsRepeated(TimeSpan time, Vector2 position, TimeSpan frame) => time - lastRelease < shortestGap && (frame <= longFrame || position == lastPosition);
}
