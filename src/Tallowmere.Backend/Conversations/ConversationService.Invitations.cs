using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Conversations;

// Invitations: a player has at most one to each conversation.
sealed partial class ConversationService
{
    /// <summary>Invites players, and tells of each what came of it.</summary>
    static Answer Invite(Call call)
    {
        var sender = Sender.Of(call);
        var room = Room.Need(call, sender).RequireSubscription();
        var outcomes = Sort(call, sender, player =>
            Ignores(call, player, sender.Player) ? "blockedByUsers"
            : room.IsBlocked(player) ? "blockedUsers"
            : room.IsSubscribed(player) ? "subscribedUsers"
            : room.InviterOf(player) != null ? "existingInvites"
            : "invitedQIDs");
        var invited = outcomes["invitedQIDs"].ToList();
        foreach (var player in invited)
            call.Data.Run($"INSERT INTO invitations(conversation, receiver, sender, time) VALUES ({room.Key}, {player}, {sender.Player}, {call.Now})");

        room.Tell(invited, "invite");
        return Outcomes(call, outcomes);
    }

    static Answer CancelInvite(Call call)
    {
        var sender = Sender.Of(call);
        var room = Room.Need(call, sender);
        var outcomes = Sort(call, sender, player => room.InviterOf(player) == sender.Player ? "cancelledInvites" : "unavailableInvites");
        var cancelled = outcomes["cancelledInvites"].ToList();
        foreach (var player in cancelled)
            call.Data.Run($"DELETE FROM invitations WHERE conversation = {room.Key} AND receiver = {player}");

        room.Tell(cancelled, "cancelInvite");
        return Outcomes(call, outcomes);
    }

    static Answer Accept(Call call)
    {
        var room = Invited(call, out var sender, out var inviter);
        room.Tell([inviter], "accept");
        room.LetIn([sender.Player]);
        return Done;
    }

    static Answer Decline(Call call)
    {
        var room = Invited(call, out var sender, out var inviter);
        room.Tell([inviter], "decline");
        call.Data.Run($"DELETE FROM invitations WHERE conversation = {room.Key} AND receiver = {sender.Player}");
        return Done;
    }

    /// <summary>The invitations that wait for an answer: those that the player got, or those that the player sent.</summary>
    static Answer PendingInvites(Call call, bool incoming)
    {
        var player = Sender.Of(call).Player;
        var pending = call.Data.All(
            $"""
            SELECT id, CASE WHEN {incoming} THEN sender ELSE receiver END, time FROM invitations JOIN conversations ON key = conversation
            WHERE CASE WHEN {incoming} THEN receiver ELSE sender END = {player} AND expires > {call.Now} ORDER BY time
            """,
            row => (Conversation: row.GetString(0), Other: row.GetInt64(1), Time: row.GetInt64(2)));
        return Answer.Json(new JsonObject
        {
            ["pendingInvites"] = new JsonObject(pending.GroupBy(invitation => invitation.Conversation).Select(group => KeyValuePair.Create(
                group.Key,
                (JsonNode?)new JsonObject(group.Select(invitation => KeyValuePair.Create(invitation.Other.ToString(CultureInfo.InvariantCulture), (JsonNode?)invitation.Time)))))),
        });
    }

    /// <summary>The conversation to which the player is invited, and by whom.</summary>
    static Room Invited(Call call, out Sender sender, out long inviter)
    {
        sender = Sender.Of(call);
        var room = Room.Find(call, sender, call.Json.Text("id")) ?? throw Refusals.NotInvited;
        inviter = room.InviterOf(sender.Player) ?? throw Refusals.NotInvited;
        return room;
    }

    /// <summary>The players whom a request names, by what becomes of each. Those whom nobody knows fail.</summary>
    static ILookup<string, long> Sort(Call call, Sender sender, Func<long, string> outcome)
    {
        var named = call.Json.List("qids").Select(player => player.Number() ?? 0).Distinct().ToList();
        var known = Known(call, sender, call.Json.List("qids"));
        return named.ToLookup(player => known.Contains(player) ? outcome(player) : "failedInvites");
    }

    static Answer Outcomes(Call call, ILookup<string, long> outcomes)
    {
        var json = new JsonObject { ["conversationID"] = call.Json.Text("id"), ["timestamp"] = call.Now };
        foreach (var outcome in outcomes)
            json[outcome.Key] = Ids(outcome);

        return Answer.Json(json);
    }
}
