namespace Vessel.Desktop;

/// <summary>
/// Finds presses that repeat the click before. Some touchpads and remote desktops report a short click twice, less than a millisecond apart.
/// </summary>
sealed class ClickFilter
{
    static readonly TimeSpan shortest = TimeSpan.FromMilliseconds(5), longFrame = TimeSpan.FromMilliseconds(50);

    TimeSpan? released;

    /// <summary>Notes when the button was released.</summary>
    public void Release(TimeSpan time) => released = time;

    /// <summary>Whether a press follows the last release sooner than a finger can.</summary>
    /// <param name="time">The time of the event.</param>
    /// <param name="frame">
    /// How long events have waited at most. On X11 they carry the time at which they were fetched, so that two real clicks seem to come
    /// at once after a long frame.
    /// </param>
    public bool IsRepeated(TimeSpan time, TimeSpan frame) => time - released < shortest && frame <= longFrame;
}
