using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

/// <summary>The data of events about a message that a player wrote, edited or deleted.</summary>
public abstract class MessageEventArgs(string? conversationId, Message message) : EventArgs
{
    public readonly string? ConversationId = conversationId;
    public readonly Message Message = message;
}

public sealed class ConversationMessageEventArgs(string? conversationId, Message message) : MessageEventArgs(conversationId, message);

public sealed class ConversationMessageDeletedEventArgs(string? conversationId, Message message) : MessageEventArgs(conversationId, message);

public sealed class ConversationMessageEditedEventArgs(string? conversationId, Message message) : MessageEventArgs(conversationId, message);

/// <summary>The data of events about a whole conversation.</summary>
public abstract class ActionEventArgs(string? conversationId, Pid actor, DateTime ts) : EventArgs
{
    public readonly string? ConversationId = conversationId;

    /// <summary>The player who caused the event.</summary>
    public readonly Pid Pid = actor;

    public readonly DateTime Timestamp = ts;
}

public sealed class ConversationCreateEventArgs(string? conversationId, Pid actor, DateTime ts) : ActionEventArgs(conversationId, actor, ts);

public sealed class ConversationDeleteEventArgs(string? conversationId, Pid actor, DateTime ts) : ActionEventArgs(conversationId, actor, ts);

public sealed class ConversationLikedEventArgs(string? conversationId, Pid actor, DateTime ts) : ActionEventArgs(conversationId, actor, ts);

public sealed class ConversationUnlikedEventArgs(string? conversationId, Pid actor, DateTime ts) : ActionEventArgs(conversationId, actor, ts);

public sealed class UserBlockedEventArgs(string? conversationId, Pid actor, DateTime ts) : ActionEventArgs(conversationId, actor, ts);

public sealed class UserUnblockedEventArgs(string? conversationId, Pid actor, DateTime ts) : ActionEventArgs(conversationId, actor, ts);

/// <summary>The data of events about a player who joined or left a conversation.</summary>
public abstract class SubscriptionEventArgs(string? conversationId, Pid actor, DateTime ts) : EventArgs
{
    public readonly string? ConversationId = conversationId;
    public readonly Pid Pid = actor;
    public readonly DateTime TimeStamp = ts;
}

public sealed class ConversationJoinEventArgs(string? conversationId, Pid actor, DateTime ts) : SubscriptionEventArgs(conversationId, actor, ts);

public sealed class ConversationLeaveEventArgs(string? conversationId, Pid actor, DateTime ts) : SubscriptionEventArgs(conversationId, actor, ts);

/// <summary>The data of the event that a player changed a conversation's metadata.</summary>
public sealed class ConversationEditedEventArgs(string? conversationId, Pid editor, Dictionary<string, object?>? meta, DateTime timeChanged) : EventArgs
{
    public readonly string? ConversationId = conversationId;
    public readonly Pid Editor = editor;
    public readonly Dictionary<string, object?>? Meta = meta;
    public readonly DateTime TimeChanged = timeChanged;
}

/// <summary>The data of the event that players were removed from a conversation. The list is empty if it was the signed-in player.</summary>
public sealed class PlayersKickedEventArgs(string? conversationId, IEnumerable<Pid> kickedPlayers, DateTime timeKicked) : EventArgs
{
    public readonly string? ConversationId = conversationId;
    public readonly IEnumerable<Pid> KickedPlayers = kickedPlayers;
    public readonly DateTime TimeKicked = timeKicked;
}

public sealed class IncomingInvitationNotifEventArgs(IncomingInvitation invitation) : EventArgs
{
    public readonly IncomingInvitation Invitation = invitation;
}

public sealed class OutgoingInvitationNotifEventArgs(OutgoingInvitation invitation) : EventArgs
{
    public readonly OutgoingInvitation Invitation = invitation;
}
