/*
 * Sends, cancels, answers and lists invitations to conversations. Invite and CancelInvite each
 * pass a rule to Sort, which gives every named player one outcome; they then change the rows,
 * notify the players affected and let Outcomes turn the same grouping into the answer. Accept and
 * Decline start from Invited instead, which makes sure that the caller holds an invitation and
 * finds out who sent it. The shared state is the invitations table, keyed by conversation and
 * receiver.
 */
using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Conversations;

// Invitations: a player has at most one to each conversation.
sealed partial class ConversationService
{
    /// <summary>Invites players, and returns the outcome for each.</summary>
    static Answer Invite(Call call)
    {
        var sender = Sender.Of(call);
        var conversation = Conversation.RequireExisting(call, sender).RequireSubscription();
        // The first matching test decides, so a player who ignores the sender and is also blocked
        // appears only under "blockedByUsers". The test for an existing invitation keeps the
        // INSERT below from violating the primary key.
        var outcomes = Sort(call, sender, player =>
            Ignores(call, player, sender.Player) ? "blockedByUsers"
            : conversation.IsBlocked(player) ? "blockedUsers"
            : conversation.IsSubscribed(player) ? "subscribedUsers"
            : conversation.InviterOf(player) != null ? "existingInvites"
            : "invitedQIDs");
        // A lookup returns an empty sequence for a missing key, so if nobody can be invited, no
        // row is written.
        var invited = outcomes["invitedQIDs"].ToList();
        foreach (var player in invited)
            call.Data.Run($"INSERT INTO invitations(conversation, receiver, sender, time) VALUES ({conversation.Key}, {player}, {sender.Player}, {call.Now})");

        conversation.Notify(invited, "invite");
        return Outcomes(call, outcomes);
    }

    static Answer CancelInvite(Call call)
    {
        var sender = Sender.Of(call);
        var conversation = Conversation.RequireExisting(call, sender);
        // Only the player who sent an invitation can cancel it. InviterOf gives null if there is
        // none, which also ends as "unavailableInvites". The DELETE therefore need not test the
        // sender again.
        var outcomes = Sort(call, sender, player => conversation.InviterOf(player) == sender.Player ? "cancelledInvites" : "unavailableInvites");
        var cancelled = outcomes["cancelledInvites"].ToList();
        foreach (var player in cancelled)
            call.Data.Run($"DELETE FROM invitations WHERE conversation = {conversation.Key} AND receiver = {player}");

        conversation.Notify(cancelled, "cancelInvite");
        return Outcomes(call, outcomes);
    }

    static Answer Accept(Call call)
    {
        var conversation = Invited(call, out var sender, out var inviter);
        conversation.Notify([inviter], "accept");
        conversation.SubscribeNew([sender.Player]);
        return Done;
    }

    static Answer Decline(Call call)
    {
        var conversation = Invited(call, out var sender, out var inviter);
        conversation.Notify([inviter], "decline");
        // Conversation and receiver are the primary key, so this deletes exactly the invitation
        // that Invited has found.
        call.Data.Run($"DELETE FROM invitations WHERE conversation = {conversation.Key} AND receiver = {sender.Player}");
        return Done;
    }

    /// <summary>Returns the unanswered invitations that the player has received, or those that they have sent.</summary>
    static Answer PendingInvites(Call call, bool incoming)
    {
        var player = Sender.Of(call).Player;
        // One query serves both directions: the flag picks which column must be the player and
        // which one is returned. Expired conversations are filtered out because their rows can
        // stay until Begin deletes them.
        var pending = call.Data.All(
            $"""
            SELECT id, CASE WHEN {incoming} THEN sender ELSE receiver END, time FROM invitations JOIN conversations ON key = conversation
            WHERE CASE WHEN {incoming} THEN receiver ELSE sender END = {player} AND expires > {call.Now} ORDER BY time
            """,
            row => (Conversation: row.GetString(0), Other: row.GetInt64(1), Time: row.GetInt64(2)));
        // Groups by conversation, then maps the other player to the time. If the caller invited 5
        // at 100 and 7 at 120 to "a", the outgoing list is {"a": {"5": 100, "7": 120}}.
        return Answer.Json(new JsonObject
        {
            ["pendingInvites"] = new JsonObject(pending.GroupBy(invitation => invitation.Conversation).Select(group => KeyValuePair.Create(
                group.Key,
                (JsonNode?)new JsonObject(group.Select(invitation => KeyValuePair.Create(invitation.Other.ToString(CultureInfo.InvariantCulture), (JsonNode?)invitation.Time)))))),
        });
    }

    /// <summary>Returns the conversation to which the player is invited, and who has invited them. Refuses the request if there is no invitation.</summary>
    static Conversation Invited(Call call, out Sender sender, out long inviter)
    {
        sender = Sender.Of(call);
        // An unknown conversation is refused in the same way as a missing invitation, so the
        // caller cannot tell them apart.
        var conversation = Conversation.Find(call, sender, call.Json.Text("id")) ?? throw Refusals.NotInvited;
        inviter = conversation.InviterOf(sender.Player) ?? throw Refusals.NotInvited;
        return conversation;
    }

    /// <summary>Groups the players in a request by their outcome. Unknown players fail.</summary>
    static ILookup<string, long> Sort(Call call, Sender sender, Func<long, string> outcome)
    {
        // An entry that is not a number counts as 0 instead of being dropped, so it still shows up
        // as a failure. With [5, 5, "x"] and a known player 5, the list is 5 and 0: 5 gets its
        // outcome, and 0 goes to "failedInvites".
        var named = call.Json.List("qids").Select(player => player.Number() ?? 0).Distinct().ToList();
        var known = Known(call, sender, call.Json.List("qids"));
        return named.ToLookup(player => known.Contains(player) ? outcome(player) : "failedInvites");
    }

    static Answer Outcomes(Call call, ILookup<string, long> outcomes)
    {
        // Only outcomes that occurred become keys, since a lookup has no empty groups.
        var json = new JsonObject { ["conversationID"] = call.Json.Text("id"), ["timestamp"] = call.Now };
        foreach (var outcome in outcomes)
            json[outcome.Key] = Ids(outcome);

        return Answer.Json(json);
    }
}
