using Vessel.Desktop;

namespace Vessel.Tests.Desktop;

public class ClickFilterTests
{
    [Theory]
    [InlineData(.4, 16, true)]
    [InlineData(60, 16, false)]    // a real second click, as fast as a finger can be
    [InlineData(.2, 120, false)]   // both clicks waited for a long frame, and got their times after it
    public void A_click_that_is_reported_twice_counts_once(double millisecondsLater, double frame, bool isRepeated)
    {
        var (clicks, released) = (new ClickFilter(), TimeSpan.FromSeconds(100));
        Assert.False(clicks.IsRepeated(released, TimeSpan.FromMilliseconds(frame)));
        clicks.Release(released);
        Assert.Equal(isRepeated, clicks.IsRepeated(released + TimeSpan.FromMilliseconds(millisecondsLater), TimeSpan.FromMilliseconds(frame)));
    }
}
