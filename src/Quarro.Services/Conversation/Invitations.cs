/*
 * Carries the data of invitations and the outcomes of sending or cancelling them. Pending
 * invitations share a base class, and their subclass tells which of the two players is named. The
 * outcome classes sort the players of one request into sets. Fields are readonly, but the sets are
 * stored as passed, so their contents can still change.
 */
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

/// <summary>
/// Holds what both directions have in common; it is abstract because an invitation needs one of the
/// subclasses to name the other player.
/// </summary>
public abstract class InvitationCommon(string? conv, DateTime timestamp)
{
    public readonly string? ConversationId = conv;
    public readonly DateTime Timestamp = timestamp;
}

public sealed class IncomingInvitation(string? conv, Pid pid, DateTime creationTime) : InvitationCommon(conv, creationTime)
{
    /// <summary>
    /// The player who sent the invitation. The receiver is not stored, as it is the player whose
    /// incoming invitations were requested.
    /// </summary>
    public readonly Pid Sender = pid;
}

public sealed class OutgoingInvitation(string? conv, Pid pid, DateTime creationTime) : InvitationCommon(conv, creationTime)
{
    /// <summary>
    /// The player who was invited. The sender is the player whose outgoing invitations were
    /// requested.
    /// </summary>
    public readonly Pid Receiver = pid;
}

/// <summary>The outcome of an invitation for each player.</summary>
public sealed class InviteData(
    HashSet<Pid> inviteSentPids, HashSet<Pid> inviteFailedPids, HashSet<Pid> inviteBlockedPids, HashSet<Pid> conversationBlockedPids,
    HashSet<Pid> alreadyInvitedPids, HashSet<Pid> alreadySubscribedPids, string? conversationId, DateTime timestamp)
{
    public readonly HashSet<Pid> InviteSentPids = inviteSentPids;
    /// <summary>
    /// Kept apart from the sets below, which give a specific reason why no invitation was sent.
    /// </summary>
    public readonly HashSet<Pid> InviteFailedPids = inviteFailedPids;

    /// <summary>The players who have blocked the inviting player.</summary>
    public readonly HashSet<Pid> InviteBlockedPids = inviteBlockedPids;

    /// <summary>The players who are excluded from the conversation.</summary>
    public readonly HashSet<Pid> ConversationBlockedPids = conversationBlockedPids;

    public readonly HashSet<Pid> AlreadyInvitedPids = alreadyInvitedPids;
    public readonly HashSet<Pid> AlreadySubscribedPids = alreadySubscribedPids;
    public readonly string? ConversationId = conversationId;
    public readonly DateTime Timestamp = timestamp;
}

/// <summary>The outcome of cancelling an invitation for each player.</summary>
public sealed class CancelInviteData(
    HashSet<Pid> cancelledInvitePids, HashSet<Pid> cancelledInviteFailedPids, HashSet<Pid> inviteUnavailablePids, string? conversationId, DateTime timestamp)
{
    public readonly HashSet<Pid> CancelledInvitePids = cancelledInvitePids;
    /// <summary>
    /// Kept apart from InviteUnavailablePids, where there was nothing to cancel.
    /// </summary>
    public readonly HashSet<Pid> CancelledInviteFailedPids = cancelledInviteFailedPids;

    /// <summary>The players who had no invitation.</summary>
    public readonly HashSet<Pid> InviteUnavailablePids = inviteUnavailablePids;

    public readonly string? ConversationId = conversationId;
    public readonly DateTime Timestamp = timestamp;
}
