/*
 * Lets players hide, ignore, report or remove others, and lets the application block them. Apart
 * from RemovePlayers, which reads "qids", the operations take their targets from Offensive, which
 * keeps only players of the sender's app. The effects differ in reach: hidden_players applies to
 * one player's view of one conversation, ignored_players to one player in all conversations, and
 * the blocked column to a whole conversation.
 */
using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Conversations;

// Operations of players, or of the application, on other players.
sealed partial class ConversationService
{
    static Answer HideUsers(Call call)
    {
        var sender = Sender.Of(call);
        var conversation = Conversation.RequireExisting(call, sender).RequireReading();
        // Hiding someone twice changes nothing, because the existing row wins.
        foreach (var other in Offensive(call, sender))
            call.Data.Run($"INSERT OR IGNORE INTO hidden_players(conversation, player, other) VALUES ({conversation.Key}, {sender.Player}, {other})");

        return Answer.Json(conversation.Describe());
    }

    static Answer ShowUsers(Call call)
    {
        var sender = Sender.Of(call);
        var conversation = Conversation.RequireExisting(call, sender).RequireReading();
        foreach (var other in Offensive(call, sender))
            call.Data.Run($"DELETE FROM hidden_players WHERE conversation = {conversation.Key} AND player = {sender.Player} AND other = {other}");

        return Answer.Json(conversation.Describe());
    }

    /// <summary>Blocks players from a conversation, or unblocks them. Only the application may do this.</summary>
    static Answer Block(Call call, bool blocked)
    {
        Sender.RequireApp(call);
        var sender = Sender.Of(call);
        var conversation = Conversation.RequireExisting(call, sender);
        var players = Offensive(call, sender);
        // The named players are added because they may not be subscribed; Union sends to each only
        // once. Subscribers 1 and 2 with players 2 and 3 give 1, 2 and 3. This is sent before the
        // rows change, so it reaches the subscribers as they were.
        conversation.Notify(conversation.Subscribers.Union(players), blocked ? "blockUsers" : "unblockUsers");
        foreach (var player in players)
        {
            // A player can be blocked without ever having joined: the new row then has no
            // subscription. An existing row keeps its subscription, permissions and read mark.
            call.Data.Run($"""
                INSERT INTO conversation_players(conversation, player, blocked) VALUES ({conversation.Key}, {player}, {blocked})
                ON CONFLICT(conversation, player) DO UPDATE SET blocked = excluded.blocked
                """);
            // Blocking also withdraws an open invitation. Unblocking does not bring it back.
            if (blocked)
                call.Data.Run($"DELETE FROM invitations WHERE conversation = {conversation.Key} AND receiver = {player}");
        }

        return Answer.Json(conversation.Describe());
    }

    static Answer RemovePlayers(Call call)
    {
        var sender = Sender.Of(call);
        var conversation = Conversation.RequireExisting(call, sender).RequireRevoking();
        // Players who are not subscribed are dropped, so they are neither notified nor listed as
        // removed. FindAll returns a separate list, which stays complete while the players are
        // unsubscribed.
        var removed = Known(call, sender, call.Json.List("qids")).FindAll(conversation.IsSubscribed);
        removed.ForEach(conversation.Unsubscribe);
        // The removed players are notified by name, since Subscribers is read only after they have
        // been unsubscribed. Those who remain learn the ids of all who were removed.
        conversation.Notify(removed, "removePlayer");
        conversation.Notify(conversation.Subscribers, "removedPlayersFromChat", new JsonObject { ["qid"] = Ids(removed) });
        return Answer.Json(new JsonObject { ["conversationID"] = conversation.Id, ["removedQIDs"] = Ids(removed) });
    }

    static Answer ReportUsers(Call call)
    {
        var sender = Sender.Of(call);
        var conversation = Conversation.RequireExisting(call, sender).RequireReading();
        // The report only goes to the outbox; no player is notified of it.
        Report(call, sender, conversation, $"Players: {string.Join(", ", Offensive(call, sender))}");
        return Answer.Json(conversation.Describe());
    }

    static Answer IgnoreUsers(Call call)
    {
        var sender = Sender.Of(call);
        // Ignoring someone again keeps the first time, and with it their place in the list that
        // Ignored returns.
        foreach (var other in Offensive(call, sender))
            call.Data.Run($"INSERT OR IGNORE INTO ignored_players(player, other, time) VALUES ({sender.Player}, {other}, {call.Now})");

        return Ignored(call, sender);
    }

    /// <summary>Stops ignoring players. If the request names none, it only returns the ignored players.</summary>
    static Answer AcknowledgeUsers(Call call)
    {
        var sender = Sender.Of(call);
        // If "offensiveQIDs" is missing, Offensive passes a single null to Known, which drops it,
        // so the loop does not run.
        foreach (var other in Offensive(call, sender))
            call.Data.Run($"DELETE FROM ignored_players WHERE player = {sender.Player} AND other = {other}");

        return Ignored(call, sender);
    }

    /// <summary>
    /// Lists those ignored longest first, and by id where the times are equal. If player 42 ignores
    /// 7 since 100 and 9 since 120, the answer is {"42": {"7": 100, "9": 120}}.
    /// </summary>
    static Answer Ignored(Call call, Sender sender) => OwnEntry(sender, new JsonObject(call.Data.All(
        $"SELECT other, time FROM ignored_players WHERE player = {sender.Player} ORDER BY time, other",
        row => KeyValuePair.Create(row.GetInt64(0).ToString(CultureInfo.InvariantCulture), (JsonNode?)row.GetInt64(1)))));

    /// <summary>The players whom a request concerns: a list or a single one.</summary>
    static List<long> Offensive(Call call, Sender sender) =>
        Known(call, sender, call.Json["offensiveQIDs"] as JsonArray ?? Enumerable.Repeat(call.Json["offensiveQIDs"], 1));

    /// <summary>
    /// Writes ids as text, the form that they also have as keys in the answers: 5 and 7 become
    /// ["5", "7"].
    /// </summary>
    static JsonArray Ids(IEnumerable<long> players) => new([.. players.Select(player => JsonValue.Create(player.ToString(CultureInfo.InvariantCulture)))]);

    /// <summary>An answer by player id that contains only the requesting player.</summary>
    static Answer OwnEntry(Sender sender, JsonObject entry) => Answer.Json(new JsonObject { [sender.Player.ToString(CultureInfo.InvariantCulture)] = entry });
}
