using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.Leaderboards;
using Tallowmere.Tests.App.Tutorial;
using Vessel;

namespace Tallowmere.Tests.Leaderboards;

/// <summary>The best players of a level in a row, of which five have room at once.</summary>
public sealed class ShelfTests : TutorialTest
{
    [Theory]
    [InlineData(0, 1, 0)]
    [InlineData(2, 8, 0)]     // in view: the row stays at its edge
    [InlineData(3, 8, 0)]
    [InlineData(4, 8, 171)]   // as far as the next one needs
    [InlineData(7, 8, 598)]   // the last one has no next
    public void The_players_own_place_comes_into_view_by_itself(int own, int count, float moved)
    {
        var shelf = LeaderboardShelfTemplate.Shelf(App.UIManager!.ScreenViewport!.Object);
        shelf.Init(App);
        Frames(2);
        var row = shelf._scrollRect.Content!;
        var before = row.LocalPosition.X;
        shelf.Fill([.. Enumerable.Range(0, count).Select(i => new GetLeaderboardDataResult.Entry(new("board"), new Pid(i + 1), i, 100 - i, null, null, null))], new(own + 1));
        Frames(10, .1);
        Assert.Equal(before, row.LocalPosition.X);   // there is a moment to look around
        for (var i = 0; i < 40; i++)
        {
            Frames(1, .1);
            Assert.True(row.LocalPosition.X <= before + 1, "The row has left its edge.");
        }
        Assert.Equal(moved, before - row.LocalPosition.X, 1f);
    }
}
