namespace Quarro.Qdk.Services.Conversation;

/// <summary>Raises events for what other players do in the conversations of the signed-in player.</summary>
public abstract class ConversationNotifierBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public abstract event EventHandler<ConversationMessageEventArgs>? ChatMessageReceived;
    public abstract event EventHandler<ConversationEditedEventArgs>? ConversationEdited;

    /// <summary>Raised when another player invites the signed-in player.</summary>
    public abstract event EventHandler<IncomingInvitationNotifEventArgs>? InvitationReceived;

    public abstract event EventHandler<IncomingInvitationNotifEventArgs>? InvitationCancelled;

    /// <summary>Raised when a player accepts an invitation of the signed-in player.</summary>
    public abstract event EventHandler<OutgoingInvitationNotifEventArgs>? InvitationAccepted;

    public abstract event EventHandler<OutgoingInvitationNotifEventArgs>? InvitationDeclined;
    public abstract event EventHandler<PlayersKickedEventArgs>? PlayersKicked;
    public abstract event EventHandler<PlayersKickedEventArgs>? CurrentPlayerKicked;
    public abstract event EventHandler<ConversationJoinEventArgs>? PlayerSubscribed;
    public abstract event EventHandler<ConversationLeaveEventArgs>? PlayerUnsubscribed;
    public abstract event EventHandler<ConversationCreateEventArgs>? ConversationCreated;
    public abstract event EventHandler<ConversationDeleteEventArgs>? ConversationDeleted;
    public abstract event EventHandler<ConversationLikedEventArgs>? ConversationLiked;
    public abstract event EventHandler<ConversationUnlikedEventArgs>? ConversationUnliked;
    public abstract event EventHandler<ConversationMessageDeletedEventArgs>? MessageDeleted;
    public abstract event EventHandler<ConversationMessageEditedEventArgs>? MessageEdited;
    public abstract event EventHandler<UserBlockedEventArgs>? UsersBlocked;
    public abstract event EventHandler<UserUnblockedEventArgs>? UsersUnblocked;

    protected abstract void Dispose(bool disposing);
}
