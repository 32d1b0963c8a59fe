using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Conversations;

// What players, or the application, do about others.
sealed partial class ConversationService
{
    static Answer HideUsers(Call call)
    {
        var sender = Sender.Of(call);
        var room = Room.Need(call, sender).RequireReading();
        foreach (var other in Offensive(call, sender))
            call.Data.Run($"INSERT OR IGNORE INTO hidden_players(conversation, player, other) VALUES ({room.Key}, {sender.Player}, {other})");

        return Answer.Json(room.Describe());
    }

    static Answer ShowUsers(Call call)
    {
        var sender = Sender.Of(call);
        var room = Room.Need(call, sender).RequireReading();
        foreach (var other in Offensive(call, sender))
            call.Data.Run($"DELETE FROM hidden_players WHERE conversation = {room.Key} AND player = {sender.Player} AND other = {other}");

        return Answer.Json(room.Describe());
    }

    /// <summary>Keeps players out of a conversation, or lets them in again: for the application alone.</summary>
    static Answer Block(Call call, bool blocked)
    {
        Sender.RequireApp(call);
        var sender = Sender.Of(call);
        var room = Room.Need(call, sender);
        var players = Offensive(call, sender);
        room.Tell(room.Subscribers.Union(players), blocked ? "blockUsers" : "unblockUsers");
        foreach (var player in players)
        {
            call.Data.Run($"""
                INSERT INTO conversation_players(conversation, player, blocked) VALUES ({room.Key}, {player}, {blocked})
                ON CONFLICT(conversation, player) DO UPDATE SET blocked = excluded.blocked
                """);
            if (blocked)
                call.Data.Run($"DELETE FROM invitations WHERE conversation = {room.Key} AND receiver = {player}");
        }

        return Answer.Json(room.Describe());
    }

    static Answer RemovePlayers(Call call)
    {
        var sender = Sender.Of(call);
        var room = Room.Need(call, sender).RequireRevoking();
        var removed = Known(call, sender, call.Json.List("qids")).FindAll(room.IsSubscribed);
        removed.ForEach(room.Unsubscribe);
        room.Tell(removed, "removePlayer");
        room.Tell(room.Subscribers, "removedPlayersFromChat", new JsonObject { ["qid"] = Ids(removed) });
        return Answer.Json(new JsonObject { ["conversationID"] = room.Id, ["removedQIDs"] = Ids(removed) });
    }

    static Answer ReportUsers(Call call)
    {
        var sender = Sender.Of(call);
        var room = Room.Need(call, sender).RequireReading();
        Report(call, sender, room, $"Players: {string.Join(", ", Offensive(call, sender))}");
        return Answer.Json(room.Describe());
    }

    static Answer IgnoreUsers(Call call)
    {
        var sender = Sender.Of(call);
        foreach (var other in Offensive(call, sender))
            call.Data.Run($"INSERT OR IGNORE INTO ignored_players(player, other, time) VALUES ({sender.Player}, {other}, {call.Now})");

        return Ignored(call, sender);
    }

    /// <summary>Ends ignoring players. Who names nobody is only told who is ignored.</summary>
    static Answer AcknowledgeUsers(Call call)
    {
        var sender = Sender.Of(call);
        foreach (var other in Offensive(call, sender))
            call.Data.Run($"DELETE FROM ignored_players WHERE player = {sender.Player} AND other = {other}");

        return Ignored(call, sender);
    }

    static Answer Ignored(Call call, Sender sender) => OwnEntry(sender, new JsonObject(call.Data.All(
        $"SELECT other, time FROM ignored_players WHERE player = {sender.Player} ORDER BY time, other",
        row => KeyValuePair.Create(row.GetInt64(0).ToString(CultureInfo.InvariantCulture), (JsonNode?)row.GetInt64(1)))));

    /// <summary>The players whom a request is about: a list of them, or a single one.</summary>
    static List<long> Offensive(Call call, Sender sender) =>
        Known(call, sender, call.Json["offensiveQIDs"] as JsonArray ?? Enumerable.Repeat(call.Json["offensiveQIDs"], 1));

    static JsonArray Ids(IEnumerable<long> players) => new([.. players.Select(player => JsonValue.Create(player.ToString(CultureInfo.InvariantCulture)))]);

    /// <summary>Some answers are keyed by player, and hold only the one who asks.</summary>
    static Answer OwnEntry(Sender sender, JsonObject entry) => Answer.Json(new JsonObject { [sender.Player.ToString(CultureInfo.InvariantCulture)] = entry });
}
