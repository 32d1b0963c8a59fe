using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Leaderboards;

/// <summary>
/// The scores of players on named leaderboards. A leaderboard exists as soon as it has a score, and its only period never ends. Players are
/// ranked within their tier. Values that were not set are empty texts in the answers.
/// </summary>
sealed class LeaderboardService : Service
{
    /// <summary>The number of rows after the first one, if the request does not specify it.</summary>
    const int PageLength = 10;

    sealed record Score(long Player, long Value, string Extra, string Tier);

    public override string Tables => """
        CREATE TABLE IF NOT EXISTS scores(
            app INTEGER NOT NULL,
            board TEXT NOT NULL,
            player INTEGER NOT NULL REFERENCES players,
            score INTEGER NOT NULL,
            extra TEXT NOT NULL,
            tier TEXT NOT NULL,
            PRIMARY KEY(app, board, player)) WITHOUT ROWID;
        """;

    public override Route[] Routes =>
    [
        new("PUT", "leaderboards/v2/app/{app}/leaderboard/{board}/id/{player}", Set),
        new("POST", "leaderboards/v2/app/{app}/leaderboard/{board}/id/{player}", Increase),
        new("DELETE", "leaderboards/v2/app/{app}/leaderboard/{board}/id/{player}", Delete),
        new("POST", "leaderboards/v2/app/{app}/leaderboard/{board}/ids/get", ScoresOfPlayers),
        new("GET", "leaderboards/v2/app/{app}/id/{player}", BoardsOfPlayer),
        new("GET", "leaderboards/v2/app/{app}/leaderboard/{board}", Page),
        new("GET", "leaderboards/v2/app/{app}/leaderboard/{board}/id/{player}", PageOfPlayer),
    ];

    // ---- Writing ----

    static Answer Set(Call call) =>
        Put(call, Session.Own(call), call.Json.Number("score") ?? throw Refused(308, "There is no score."), call.Json.Text("tier"));

    static Answer Increase(Call call)
    {
        var player = Session.Own(call);
        var more = call.Json.Number("incr") ?? throw Refused(307, "There is nothing to add.");
        return Scores(call, call["board"]).Find(score => score.Player == player) is { } known
            ? Put(call, player, (long)Int128.Clamp((Int128)known.Value + more, long.MinValue, long.MaxValue), tier: null)
            : Put(call, player, more, call.Json.Text("default_tier"));
    }

    /// <summary>Stores a score. If no tier or no extra text is given, the old one is kept.</summary>
    static Answer Put(Call call, long player, long score, string? tier)
    {
        var extra = call.Json.Text("extra");
        call.Data.Run($"""
            INSERT INTO scores(app, board, player, score, extra, tier)
            VALUES ({call.App}, {call["board"]}, {player}, {score}, coalesce({extra}, ''), coalesce({tier}, ''))
            ON CONFLICT DO UPDATE SET score = excluded.score, extra = coalesce({extra}, extra), tier = coalesce({tier}, tier)
            """);
        return Done(call, player, score);
    }

    /// <summary>Deletes a score. It may be deleted already, because the answer to the first request may have been lost.</summary>
    static Answer Delete(Call call)
    {
        var player = Session.Own(call);
        call.Data.Run($"DELETE FROM scores WHERE app = {call.App} AND board = {call["board"]} AND player = {player}");
        return Done(call, player, 0);
    }

    static Answer Done(Call call, long player, long score) =>
        Answer.Data(new JsonObject { [call["board"]] = new JsonObject { [Id(player)] = score } });

    // ---- Reading ----

    static Answer ScoresOfPlayers(Call call)
    {
        Session.In(call);
        RequirePeriod(call.Json["period_offset"]);
        var players = call.Json.List("ids").Select(player => player.Number()).ToHashSet();
        return Answer.Data(new JsonObject
        {
            [call["board"]] = new JsonObject(Scores(call, call["board"]).Where(score => players.Contains(score.Player)).Select(score =>
                KeyValuePair.Create(Id(score.Player), (JsonNode?)new JsonObject { ["score"] = score.Value, ["extra"] = score.Extra, ["tier"] = score.Tier }))),
        });
    }

    static Answer BoardsOfPlayer(Call call)
    {
        Session.In(call);
        var boards = new JsonObject();
        foreach (var board in call.Data.All($"SELECT board FROM scores WHERE app = {call.App} AND player = {call.Player}", row => row.GetString(0)))
        {
            var ranking = Ranking(call, board, call.Player);
            var rank = ranking.FindIndex(score => score.Player == call.Player);
            boards[board] = new JsonArray(new JsonObject
            {
                ["score"] = ranking[rank].Value,
                ["period_offset"] = 0,
                ["rank"] = rank,
                ["tier"] = ranking[rank].Tier,
                ["bucket"] = "",
                ["extra"] = ranking[rank].Extra,
            });
        }

        return Answer.Data(new JsonObject { [Id(call.Player)] = boards });
    }

    static Answer Page(Call call)
    {
        var viewer = Session.In(call).Player;
        var tier = call.Query("tier") ?? "";
        return Page(call, viewer, Scores(call, call["board"]).FindAll(score => tier is "" || score.Tier == tier), rank: 0, rows => rows);
    }

    static Answer PageOfPlayer(Call call)
    {
        Session.In(call);
        var player = call.Player;
        var ranking = Ranking(call, call["board"], player);
        return Page(call, player, ranking, ranking.FindIndex(score => score.Player == player), rows => new JsonObject { [Id(player)] = rows });
    }

    /// <param name="rank">The rank to show if the request names none; negative if the player has no score.</param>
    static Answer Page(Call call, long player, List<Score> ranking, int rank, Func<JsonArray, JsonNode> wrap)
    {
        RequirePeriod(JsonValue.Create(call.Query("period_offset")));
        var middle = Number(call.Query("rank")) ?? rank;
        if (ranking.Count == 0 || middle < 0)
            throw Refused(303, "There is no score.");

        var first = Math.Max(0, middle - (Number(call.Query("before")) ?? 0));
        var last = Math.Min(ranking.Count - 1, middle + (Number(call.Query("after")) ?? PageLength));
        var rows = new JsonArray();
        for (var i = (int)Math.Min(first, ranking.Count); i <= last; i++)
            rows.Add(new JsonObject { ["id"] = Id(ranking[i].Player), ["rank"] = i, ["score"] = ranking[i].Value, ["extra"] = ranking[i].Extra });

        var data = new JsonObject { [call["board"]] = wrap(rows) };
        if (call.Query("details") != null)
        {
            var tier = Scores(call, call["board"]).Find(score => score.Player == player)?.Tier ?? "";
            data["metadata"] = new JsonObject { [call["board"]] = new JsonObject { ["is_active"] = true, ["period_number"] = 0, ["tier"] = tier } };
        }

        return Answer.Data(data);
    }

    /// <summary>All scores of a leaderboard, the best first. Equal scores are ordered by player id.</summary>
    static List<Score> Scores(Call call, string board) => call.Data.All(
        $"SELECT player, score, extra, tier FROM scores WHERE app = {call.App} AND board = {board} ORDER BY score DESC, player",
        row => new Score(row.GetInt64(0), row.GetInt64(1), row.GetString(2), row.GetString(3)));

    /// <summary>The scores among which a player is ranked: those of the player's tier, or all if the player has no score.</summary>
    static List<Score> Ranking(Call call, string board, long player)
    {
        var scores = Scores(call, board);
        return scores.Find(score => score.Player == player) is { } own ? scores.FindAll(score => score.Tier == own.Tier) : scores;
    }

    /// <summary>Refuses requests for other periods than the current one, which has the offset 0.</summary>
    static void RequirePeriod(JsonNode? offset)
    {
        if (offset.Number() is not (null or 0))
            throw Refused(304, "There is no such period.");
    }

    static string Id(long player) => player.ToString(CultureInfo.InvariantCulture);

    static long? Number(string? text) => JsonValue.Create(text).Number();

    static Refusal Refused(int code, string message) => new(400, "leaderboards.request", message, code: code);
}
