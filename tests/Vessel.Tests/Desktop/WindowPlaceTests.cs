using Vessel.Desktop;

namespace Vessel.Tests.Desktop;

public class WindowPlaceTests
{
    static readonly Display laptop = new(new(0, 30, 1920, 1050), 1), tall = new(new(1920, 0, 2160, 3800), 2);

    [Theory]
    [InlineData("304 127 600 700", "304 127 600 700")]
    [InlineData("-20 40 540 960 maximised", "0 40 540 960")]
    [InlineData("2000 100 540 960", "2000 100 1080 1920")]      // content is enlarged on this display
    [InlineData("100 40 4000 4000", "0 30 1920 1050")]          // no larger than the display
    [InlineData("1500 700 540 960", "1380 120 540 960")]        // stored on a larger display
    [InlineData("1800 100 540 960", "1920 100 1080 1920")]      // lies mostly on the second display
    [InlineData("-500 100 540 960", "0 100 540 960")]
    [InlineData("100 10 540 960", "100 30 540 960")]            // under the desktop's own bar
    [InlineData("5000 100 540 960", null)]                      // the display is gone
    public void A_window_opens_where_it_was_but_as_a_whole_on_one_display(string stored, string? expected)
    {
        var place = WindowPlace.Parse(stored);
        Assert.Equal(stored, place?.ToString());
        Assert.Equal(expected, place?.On([laptop, tall]) is { } area ? FormattableString.Invariant($"{area.X} {area.Y} {area.Width} {area.Height}") : null);
    }

    [Theory]
    [InlineData("")]
    [InlineData("1 2 3")]
    [InlineData("1 2 0 400")]
    [InlineData("1 2 300 wide")]
    public void A_damaged_place_is_ignored(string stored) => Assert.Null(WindowPlace.Parse(stored));

    [Fact]
    public void A_window_is_as_large_as_the_scale_asks_and_the_display_allows()
    {
        Assert.Equal((1080, 1920), WindowPlace.Fit(540, 960, tall));
        Assert.Equal((540, 960), WindowPlace.Fit(540, 960, laptop));
        var (width, height) = WindowPlace.Fit(540, 960, laptop with { Scale = 2 });
        Assert.InRange(height, 900, 1050);
        Assert.Equal(540 / 960d, width / (double)height, 2);
    }

    [Fact]
    public void The_place_that_a_window_had_before_it_was_maximised_is_remembered()
    {
        Area first = new(10, 20, 500, 800), second = new(300, 20, 600, 900);
        var (tracker, now) = (new PlaceTracker(first), TimeSpan.FromSeconds(10));
        tracker.Change(second, now);
        Assert.Equal(second, tracker.Current);

        // The system reports position and size of the maximised window before it reports the state.
        now += TimeSpan.FromSeconds(5);
        tracker.Change(new(0, 0, 600, 900), now);
        tracker.Change(new(0, 0, 1920, 1080), now);
        tracker.Leave(now);
        Assert.Equal(second, tracker.Current);

        // On other systems, the state is reported first.
        now += TimeSpan.FromSeconds(5);
        tracker.Leave(now);
        Assert.Equal(second, tracker.Current);
    }
}
