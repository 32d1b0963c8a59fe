/*
 * Tests the text and the callback of a countdown. Begin sets an end time relative to a clock that
 * the test controls, and Pass moves that clock and the frames together. Each callback from Begin
 * raises timeouts.
 */
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel.Drawing;

namespace Tallowmere.Tests.UI;

public class CountdownTests : GameTest
{
    readonly WallClock clock = new();
    readonly CountdownTimerController timer;
    int timeouts;

    public CountdownTests()
    {
        TimeStamp.Clock = clock;
        timer = Scene.Create("Timer").Add<CountdownTimerController>(t => t._timerText = t.Object.Add<Text>());
    }

    void Begin(int seconds) => timer.Setup(TimeStamp.Now + TimeSpan.FromSeconds(seconds), () => timeouts++);

    void Pass(int seconds)
    {
        // Goes second by second, because a single jump would skip the updates in between.
        for (; seconds > 0; seconds--)
        {
            clock.Time += TimeSpan.FromSeconds(1);
            Frames(1, 1);
        }
    }

    /// <summary>
    /// 90060 seconds are 1d 1h 1m, of which two units remain. After 59 of 86401 seconds the text is
    /// still "1d 0h", although less than a day is left.
    /// </summary>
    [Theory]
    [InlineData(90060, 0, "1d 1h")]
    [InlineData(90060, 59, "1d 1h")]
    [InlineData(86401, 59, "1d 0h")]      // from a day on, the text is updated once a minute
    [InlineData(86401, 61, "23h 59m")]
    [InlineData(5400, 0, "1h 30m")]
    [InlineData(61, 0, "1m 1s")]
    [InlineData(61, 2, "59s")]
    [InlineData(5, 5, "0s")]
    [InlineData(-600, 0, "0s")]
    public void The_two_largest_units_of_the_remaining_time_are_shown(int left, int passed, string text)
    {
        Begin(left);
        Pass(passed);
        Assert.Equal((text, text == "0s" ? 1 : 0), (timer._timerText!.Content, timeouts));
    }

    [Fact]
    public void A_new_countdown_replaces_the_old_one_and_a_disabled_timer_stops()
    {
        Begin(3);
        Begin(10);
        // The first countdown would have ended by now.
        Pass(5);
        Assert.Equal(0, timeouts);
        Pass(10);
        Assert.Equal(1, timeouts);

        Begin(3);
        timer.Enabled = false;
        Pass(5);
        Assert.Equal((1, "3s"), (timeouts, timer._timerText!.Content));
    }

    [Fact]
    public void The_callback_of_a_countdown_can_start_the_next_one()
    {
        // This one is already over, so Setup calls back before it returns and must not overwrite
        // the new text.
        timer.Setup(TimeStamp.Now, () => Begin(3));
        Assert.Equal("3s", timer._timerText!.Content);
        timer.Cleanup();
        Pass(5);
        Assert.Equal(0, timeouts);
    }
}
