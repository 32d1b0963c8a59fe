using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

public abstract class InvitationCommon(string? conv, DateTime timestamp)
{
    public readonly string? ConversationId = conv;
    public readonly DateTime Timestamp = timestamp;
}

public sealed class IncomingInvitation(string? conv, Pid pid, DateTime creationTime) : InvitationCommon(conv, creationTime)
{
    public readonly Pid Sender = pid;
}

public sealed class OutgoingInvitation(string? conv, Pid pid, DateTime creationTime) : InvitationCommon(conv, creationTime)
{
    public readonly Pid Receiver = pid;
}

/// <summary>What became of an invitation, player by player.</summary>
public sealed class InviteData(
    HashSet<Pid> inviteSentPids, HashSet<Pid> inviteFailedPids, HashSet<Pid> inviteBlockedPids, HashSet<Pid> conversationBlockedPids,
    HashSet<Pid> alreadyInvitedPids, HashSet<Pid> alreadySubscribedPids, string? conversationId, DateTime timestamp)
{
    public readonly HashSet<Pid> InviteSentPids = inviteSentPids;
    public readonly HashSet<Pid> InviteFailedPids = inviteFailedPids;

    /// <summary>Those who want nothing of the player who invites.</summary>
    public readonly HashSet<Pid> InviteBlockedPids = inviteBlockedPids;

    /// <summary>Those who are kept out of the conversation.</summary>
    public readonly HashSet<Pid> ConversationBlockedPids = conversationBlockedPids;

    public readonly HashSet<Pid> AlreadyInvitedPids = alreadyInvitedPids;
    public readonly HashSet<Pid> AlreadySubscribedPids = alreadySubscribedPids;
    public readonly string? ConversationId = conversationId;
    public readonly DateTime Timestamp = timestamp;
}

/// <summary>What became of taking an invitation back, player by player.</summary>
public sealed class CancelInviteData(
    HashSet<Pid> cancelledInvitePids, HashSet<Pid> cancelledInviteFailedPids, HashSet<Pid> inviteUnavailablePids, string? conversationId, DateTime timestamp)
{
    public readonly HashSet<Pid> CancelledInvitePids = cancelledInvitePids;
    public readonly HashSet<Pid> CancelledInviteFailedPids = cancelledInviteFailedPids;

    /// <summary>Those who had none.</summary>
    public readonly HashSet<Pid> InviteUnavailablePids = inviteUnavailablePids;

    public readonly string? ConversationId = conversationId;
    public readonly DateTime Timestamp = timestamp;
}
