/*
 * Runs leaderboard requests of two signed-in players against the test server. The constructor
 * joins both for each test and names them by the order of their ids. Tests set scores through one
 * player's service and read pages through either, mostly with the Page helper, which awaits the
 * request for a page around a player or a rank. Answers that need a certain form or error code are
 * planned on the server beforehand.
 */
using System.Globalization;
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Leaderboard;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Leaderboard;

public sealed class LeaderboardServiceTests : SignInTest
{
    /// <summary>
    /// The space, slash and question mark have to be escaped in the address of a request, or it
    /// would name another path. The same name unescaped is the key in the JSON answers.
    /// </summary>
    static readonly LeaderboardId board = new("level 1/a?b");

    /// <summary>
    /// Ada is the player with the lower id. The expected lists put her before bob when their scores
    /// are equal, so the constructor cannot rely on the order of joining.
    /// </summary>
    readonly Pid ada, bob;
    readonly LeaderboardServiceBase adas, bobs;

    public LeaderboardServiceTests()
    {
        (Pid Player, LeaderboardServiceBase Boards)[] players = [Join(), Join()];
        (ada, adas) = players.MinBy(static player => player.Player);
        (bob, bobs) = players.MaxBy(static player => player.Player);
    }

    (Pid Player, LeaderboardServiceBase Boards) Join()
    {
        var install = StartAsNewPlayer();
        return (PlayerOf(install), new LeaderboardV2Package(install.Common).Leaderboard);
    }

    /// <summary>
    /// With a rank, the page is placed around that rank and the player needs no score. With null it
    /// is placed around the player, who must then have one.
    /// </summary>
    GetLeaderboardDataResult Page(LeaderboardServiceBase boards, Pid player, long? rank, int before = 0, int after = 10, int? period = 0) =>
        Await(boards.GetLeaderboardDataForPlayerId(board, player, rank, before, after, false, true, period, true));

    [Fact]
    public void A_player_with_a_score_has_a_rank_on_the_leaderboard()
    {
        // On an empty leaderboard even a request by rank ends with this error.
        Assert.Equal(LeaderboardError.NoScore, Page(adas, ada, 0).ErrorValue);
        Await(adas.SetScore(board, 20, "tier1", "{\"icon\":\"owl\"}", ada)).AssertSuccess();
        Assert.Equal(LeaderboardError.NoScore, Page(bobs, bob, null).ErrorValue);

        var seen = Page(bobs, bob, 0);
        // Bob has no score yet and therefore no tier. The entries take their tier from the page's
        // metadata, so ada's entry shows an empty one here and "tier1" once bob has a score.
        Assert.Equal((true, ""), (seen.Metadata!.IsActive, seen.Metadata.Tier));
        Assert.Equal([new(board, ada, 0, 20, "{\"icon\":\"owl\"}", "", 0)], seen.Entries);

        Await(bobs.SetScore(board, 20, "tier1"));
        GetLeaderboardDataResult.Entry[] all = [new(board, ada, 0, 20, "{\"icon\":\"owl\"}", "tier1", 0), new(board, bob, 1, 20, "", "tier1", 0)];
        Assert.Equal(all, Page(bobs, bob, 0).Entries);
        Assert.Equal(all.Order(), all);
        Assert.Equal(all[1..], Page(bobs, bob, null, after: 0).Entries);

        // Adds 1 to 20, which moves bob to rank 0. The other tier given here does not move him:
        // the next checks still find him in "tier1".
        Await(bobs.IncrementScore(board, 1, "tier2"));
        // Five ranks before rank 0 do not exist, so the page just starts at the top.
        Assert.Equal([bob, ada], Page(bobs, bob, null, before: 5).Entries!.Select(static entry => entry.PlayerId));
        Assert.Equal([new(bob, board, 21, 0, 0, "tier1", "", "")], Await(adas.GetPlayerData(bob, true, true, true, true)).Entries);
        // The player without a score is left out of the list and causes no error.
        Assert.Equal([new(bob, board, 21, null, "tier1", null)], Await(adas.GetScoresFromList([bob, new(5)], board, false, true, null)).Entries);

        Await(bobs.DeleteScore(board)).AssertSuccess();
        Assert.Equal([ada], Await(adas.GetLeaderboardData(board, null, -1, -1, "tier1", true, false, null, false)).Entries!.Select(static entry => entry.PlayerId));
    }

    [Fact]
    public void A_page_contains_only_the_requested_ranks()
    {
        // Twelve further players get the scores 1 to 12, so rank r has the score 12 - r. Ada and
        // bob stay without a score.
        for (var i = 1; i <= 12; i++) Await(Join().Boards.SetScore(board, i));
        // The requested rank and the 10 after it make 11 entries, from rank 0 with score 12 to
        // rank 10 with score 2.
        Assert.Equal(Enumerable.Range(0, 11).Select(static rank => ((long)rank, 12L - rank)), Page(adas, ada, 0).Entries!.Select(static entry => (entry.Rank, entry.Score)));
        Assert.Equal([9, 10, 11], Page(adas, ada, 10, before: 1).Entries!.Select(static entry => entry.Rank));
        // A rank behind the end gives an empty page, unlike a leaderboard without scores, which
        // gives an error.
        Assert.Empty(Page(adas, ada, 50).Entries!);
        Assert.Equal(LeaderboardError.ScoresForPeriodUnavailable, Page(adas, ada, 0, period: -1).ErrorValue);
        Assert.Equal(LeaderboardError.ScoresForPeriodUnavailable, Await(adas.GetScoresFromList([ada], board, true, true, -1)).ErrorValue);
    }

    [Fact]
    public void Scores_for_another_player_or_without_signing_in_and_invalid_names_are_refused()
    {
        Assert.Equal("Service reported an error.", Await(adas.SetScore(board, 20, targetId: bob)).ErrorInfo!.Message);
        Assert.Equal(LeaderboardError.NoScore, Page(bobs, bob, 0).ErrorValue);

        Server.Faults.Plan(Fault.Status(500), "leaderboards", times: 9);   // none of the following requests is sent
        Assert.Equal(LeaderboardError.InternalError, Await(new LeaderboardV2Package(Start().Common).Leaderboard.SetScore(board, 20)).ErrorValue);
        // In a web address "." and ".." are steps in the path and would be resolved away, and an
        // empty name leaves no segment, so such requests would go to another resource.
        foreach (var name in new[] { "", ".", ".." })
            Assert.Equal("The leaderboard's name cannot be used.", Await(adas.GetLeaderboardData(new(name), 0, 0, 0, null, false, false, null, false)).ErrorInfo!.Message);
    }

    /// <summary>
    /// A negative count, a null, a false flag and an empty tier are left out of the query, whereas
    /// a count of 0 is sent.
    /// </summary>
    [Theory]
    [InlineData(-1, -1, false, "")]
    [InlineData(0, 0, true, "?rank=5&before=0&after=0&tier=a%26b&card=True&extra=True&period_offset=-1&details=True")]
    public void The_request_for_a_page_contains_only_the_given_parameters(int before, int after, bool all, string query)
    {
        using var log = new CapturedLog();
        // The default id has no name and appears in the address as "not set".
        Await(adas.GetLeaderboardData(default, all ? 5 : null, before, after, all ? "a&b" : "", all, all, all ? -1 : null, all));
        Assert.Contains(log.Messages, line => line.Contains($"/leaderboards/v2/app/7/leaderboard/not%20set{query}", StringComparison.Ordinal));
    }

    [Theory]
    [InlineData("303", LeaderboardError.NoScore)]
    [InlineData("999", LeaderboardError.Unknown)]
    public void An_error_is_recognised_by_its_code(string code, LeaderboardError error)
    {
        Server.Faults.Plan(Fault.Refused("C", "M", code: int.Parse(code, CultureInfo.InvariantCulture)), "leaderboards");
        var refused = Page(adas, ada, 0);
        Assert.Equal((error, "C - M"), (refused.ErrorValue, refused.ErrorInfo!.Message));
    }

    [Fact]
    public void Missing_and_malformed_answers_are_returned_as_errors()
    {
        var ended = Start();
        var endedBoards = new LeaderboardV2Package(ended.Common).Leaderboard;
        // With its client disposed, the service gets no response at all, which is reported
        // differently from the status 500 below.
        ended.Client.Dispose();
        Assert.Equal("Service returned empty response", Page(endedBoards, ada, 0).ErrorInfo!.Message);
        Server.Faults.Plan(Fault.Status(500), "leaderboards");
        Assert.Equal("Service reported an error.", Page(adas, ada, 0).ErrorInfo!.Message);

        // Status 200 is not enough: the answer must contain an entry for this leaderboard and
        // player 5. The last text has both keys but a null entry.
        foreach (var answer in new[] { "{}", """{"data":{}}""", """{"data":{"level 1/a?b":{"5":null}}}""" })
        {
            Server.Faults.Plan(Fault.Reply(200, answer), "leaderboards");
            var score = Await(adas.SetScore(board, 1, targetId: new Pid(5)));
            Assert.Equal((LeaderboardError.Unknown, "Unexpected JSON response."), (score.ErrorValue, score.ErrorInfo!.Message));
        }
    }

    [Fact]
    public void The_metadata_of_a_leaderboard_contain_the_periods_in_which_it_is_active()
    {
        using var log = new CapturedLog();
        // Covers missing and mixed members: the rank is a string and the score a number, there is
        // no end time, and only the last of the three windows has both a start and an end.
        Server.Faults.Plan(Fault.Reply(200, """
            {"data": {"level 1/a?b": {"5": [{"id": "5", "rank": "0", "score": 3, "extra": ""}]}, "metadata": {"level 1/a?b": {
                "start_time": 0, "time_left": 90, "tier": "gold", "in_windows": [{"start": 1}, 7, {"start": 1, "end": 2}]}}}}
            """), "leaderboards");
        var page = Page(adas, new(5), null);
        Assert.Equal("gold", page.Entries!.Single().Tier);

        var metadata = page.Metadata!;
        // Time 0 is a real start, the beginning of 1970, and not a missing one, while the missing
        // end time becomes null.
        Assert.Equal((false, DateTime.UnixEpoch, null, TimeSpan.FromSeconds(90)), (metadata.IsActive, metadata.StartTime, metadata.EndTime, metadata.TimeLeft));
        Assert.Equal(TimeUtil.TimestampToDateTime(2), metadata.InWindows.Single().End);
        Assert.Single(log.Messages, static line => line == "Could not parse start/end times for leaderboard active window.  Skipping.  {\"start\":1}");
    }
}
