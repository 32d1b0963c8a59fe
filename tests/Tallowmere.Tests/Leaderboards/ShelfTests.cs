using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.Leaderboards;
using Tallowmere.Tests.App.Tutorial;
using Vessel;

namespace Tallowmere.Tests.Leaderboards;

/// <summary>Tests how a leaderboard shelf scrolls: a row of players, of which five are visible at once.</summary>
public sealed class ShelfTests : TutorialTest
{
    [Theory]
    [InlineData(0, 1, 0)]
    [InlineData(2, 8, 0)]     // already visible, so the row does not move
    [InlineData(3, 8, 0)]
    [InlineData(4, 8, 171)]   // until the next entry is visible, too
    [InlineData(7, 8, 598)]   // the last entry has no next one
    public void The_row_scrolls_by_itself_to_the_players_own_entry(int own, int count, float moved)
    {
        var row = Fill(own, count);
        var before = row.LocalPosition.X;
        Frames(10, .1);
        Assert.Equal(before, row.LocalPosition.X);   // the row waits a moment before it moves
        for (var i = 0; i < 40; i++)
        {
            Frames(1, .1);
            Assert.True(row.LocalPosition.X <= before + 1, "The row has moved in the wrong direction.");
        }
        Assert.Equal(moved, before - row.LocalPosition.X, 1f);
    }

    [Theory]
    [InlineData(5)]    // before it moves
    [InlineData(15)]   // on its way
    public void Dragging_the_row_stops_its_own_scrolling(int tenths)
    {
        var row = Fill(7, 8);
        Frames(tenths, .1);
        Scene.Input.PressPointer(new(800, 223));
        Frames(1);
        for (var x = 800; x >= 600; x -= 40)
        {
            Scene.Input.MovePointer(new(x, 223));
            Frames(1);
        }
        Frames(15);
        Scene.Input.ReleasePointer(new(600, 223));
        Frames(3);
        var left = row.LocalPosition.X;
        Frames(40, .1);
        Assert.Equal(left, row.LocalPosition.X, 1f);
    }

    /// <summary>Shows a shelf with this many entries, of which one is the player's own, and returns the row that scrolls.</summary>
    Transform Fill(int own, int count)
    {
        var shelf = LeaderboardShelfTemplate.Shelf(App.UIManager.ScreenViewport!.Object);
        shelf.Init(App);
        Frames(2);
        shelf.Fill([.. Enumerable.Range(0, count).Select(i => new GetLeaderboardDataResult.Entry(new("board"), new Pid(i + 1), i, 100 - i, null, null, null))], new(own + 1));
        return shelf._scrollRect.Content!;
    }
}
