using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

/// <summary>Somebody wrote, changed or removed a message.</summary>
public abstract class MessageEventArgs(string? conversationId, Message message) : EventArgs
{
    public readonly string? ConversationId = conversationId;
    public readonly Message Message = message;
}

public sealed class ConversationMessageEventArgs(string? conversationId, Message message) : MessageEventArgs(conversationId, message);

public sealed class ConversationMessageDeletedEventArgs(string? conversationId, Message message) : MessageEventArgs(conversationId, message);

public sealed class ConversationMessageEditedEventArgs(string? conversationId, Message message) : MessageEventArgs(conversationId, message);

/// <summary>Somebody did something about a whole conversation.</summary>
public abstract class ActionEventArgs(string? conversationId, Pid actor, DateTime ts) : EventArgs
{
    public readonly string? ConversationId = conversationId;

    /// <summary>Who did it.</summary>
    public readonly Pid Pid = actor;

    public readonly DateTime Timestamp = ts;
}

public sealed class ConversationCreateEventArgs(string? conversationId, Pid actor, DateTime ts) : ActionEventArgs(conversationId, actor, ts);

public sealed class ConversationDeleteEventArgs(string? conversationId, Pid actor, DateTime ts) : ActionEventArgs(conversationId, actor, ts);

public sealed class ConversationLikedEventArgs(string? conversationId, Pid actor, DateTime ts) : ActionEventArgs(conversationId, actor, ts);

public sealed class ConversationUnlikedEventArgs(string? conversationId, Pid actor, DateTime ts) : ActionEventArgs(conversationId, actor, ts);

public sealed class UserBlockedEventArgs(string? conversationId, Pid actor, DateTime ts) : ActionEventArgs(conversationId, actor, ts);

public sealed class UserUnblockedEventArgs(string? conversationId, Pid actor, DateTime ts) : ActionEventArgs(conversationId, actor, ts);

/// <summary>Somebody came or went.</summary>
public abstract class SubscriptionEventArgs(string? conversationId, Pid actor, DateTime ts) : EventArgs
{
    public readonly string? ConversationId = conversationId;
    public readonly Pid Pid = actor;
    public readonly DateTime TimeStamp = ts;
}

public sealed class ConversationJoinEventArgs(string? conversationId, Pid actor, DateTime ts) : SubscriptionEventArgs(conversationId, actor, ts);

public sealed class ConversationLeaveEventArgs(string? conversationId, Pid actor, DateTime ts) : SubscriptionEventArgs(conversationId, actor, ts);

/// <summary>Somebody changed the meta data of a conversation.</summary>
public sealed class ConversationEditedEventArgs(string? conversationId, Pid editor, Dictionary<string, object?>? meta, DateTime timeChanged) : EventArgs
{
    public readonly string? ConversationId = conversationId;
    public readonly Pid Editor = editor;
    public readonly Dictionary<string, object?>? Meta = meta;
    public readonly DateTime TimeChanged = timeChanged;
}

/// <summary>Somebody removed players. There are none when it was the own one.</summary>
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
