using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

/// <summary>Converts notifications into events. Derived classes receive the notifications.</summary>
public abstract class ConversationNotifierCommon : ConversationNotifierBase
{
    /// <summary>The types of notifications, each with its text for the log, if any, and the event that it raises.</summary>
    static readonly Dictionary<string, (string? Trace, Action<ConversationNotifierCommon, Notification> Raise)> kinds = new()
    {
        ["message"] = ("Message received: conversation ID = {0}, sender = {1}",
            static (to, it) => to.Raise(to.ChatMessageReceived, () => new(it.ConversationId, CreateMessageFromJson(it)))),
        ["editMessage"] = ("Conversation message edited: conversation ID = {0}, sender = {1}",
            static (to, it) => to.Raise(to.MessageEdited, () => new(it.ConversationId, CreateMessageFromJson(it)))),
        ["deleteMessage"] = ("Conversation message deleted: conversation ID = {0}, sender = {1}",
            static (to, it) => to.Raise(to.MessageDeleted, () => new(it.ConversationId, CreateMessageFromJson(it)))),
        ["editConversation"] = ("Conversation edited: conversation ID = {0}, editor = {1}",
            static (to, it) => to.Raise(to.ConversationEdited, () => new(it.ConversationId, it.Sender, it.Meta, it.Time))),
        ["invite"] = ("Invite received: conversation ID = {0}, sender = {1}",
            static (to, it) => to.Raise(to.InvitationReceived, () => new(new(it.ConversationId, it.Sender, it.Time)))),
        ["cancelInvite"] = ("Invite cancelled: conversation ID = {0}, sender = {1}",
            static (to, it) => to.Raise(to.InvitationCancelled, () => new(new(it.ConversationId, it.Sender, it.Time)))),
        ["accept"] = ("Invite accepted: conversation ID = {0}, invitee = {1}",
            static (to, it) => to.Raise(to.InvitationAccepted, () => new(new(it.ConversationId, it.Sender, it.Time)))),
        ["decline"] = ("Invite declined: conversation ID = {0}, invitee = {1}",
            static (to, it) => to.Raise(to.InvitationDeclined, () => new(new(it.ConversationId, it.Sender, it.Time)))),
        ["joinConversation"] = ("Join conversation ID = {0}, pid = {1}",
            static (to, it) => to.Raise(to.PlayerSubscribed, () => new(it.ConversationId, it.Sender, it.Time))),
        ["leaveConversation"] = ("Leave conversation ID = {0}, pid = {1}",
            static (to, it) => to.Raise(to.PlayerUnsubscribed, () => new(it.ConversationId, it.Sender, it.Time))),
        ["create"] = ("Create conversation ID = {0}, pid = {1}",
            static (to, it) => to.Raise(to.ConversationCreated, () => new(it.ConversationId, it.Sender, it.Time))),
        ["delete"] = ("Delete conversation ID = {0}, pid = {1}",
            static (to, it) => to.Raise(to.ConversationDeleted, () => new(it.ConversationId, it.Sender, it.Time))),
        ["like"] = ("Conversation liked: conversation ID = {0}, sender = {1}",
            static (to, it) => to.Raise(to.ConversationLiked, () => new(it.ConversationId, it.Sender, it.Time))),
        ["unlike"] = ("Conversation unliked: conversation ID = {0}, sender = {1}",
            static (to, it) => to.Raise(to.ConversationUnliked, () => new(it.ConversationId, it.Sender, it.Time))),
        ["blockUsers"] = ("User blocked: conversation ID = {0}, sender = {1}",
            static (to, it) => to.Raise(to.UsersBlocked, () => new(it.ConversationId, it.Sender, it.Time))),
        ["unblockUsers"] = ("User unblocked: conversation ID = {0}, sender = {1}",
            static (to, it) => to.Raise(to.UsersUnblocked, () => new(it.ConversationId, it.Sender, it.Time))),
        ["removedPlayersFromChat"] = (null, static (to, it) => to.Raise(to.PlayersKicked, () => new(it.ConversationId, KickedPlayersOf(it), it.Time))),
        ["removePlayer"] = (null, static (to, it) => to.Raise(to.CurrentPlayerKicked, () => new(it.ConversationId, [], it.Time))),
    };

    public override event EventHandler<ConversationMessageEventArgs>? ChatMessageReceived;
    public override event EventHandler<ConversationEditedEventArgs>? ConversationEdited;
    public override event EventHandler<IncomingInvitationNotifEventArgs>? InvitationReceived;
    public override event EventHandler<IncomingInvitationNotifEventArgs>? InvitationCancelled;
    public override event EventHandler<OutgoingInvitationNotifEventArgs>? InvitationAccepted;
    public override event EventHandler<OutgoingInvitationNotifEventArgs>? InvitationDeclined;
    public override event EventHandler<PlayersKickedEventArgs>? PlayersKicked;
    public override event EventHandler<PlayersKickedEventArgs>? CurrentPlayerKicked;
    public override event EventHandler<ConversationJoinEventArgs>? PlayerSubscribed;
    public override event EventHandler<ConversationLeaveEventArgs>? PlayerUnsubscribed;
    public override event EventHandler<ConversationCreateEventArgs>? ConversationCreated;
    public override event EventHandler<ConversationDeleteEventArgs>? ConversationDeleted;
    public override event EventHandler<ConversationLikedEventArgs>? ConversationLiked;
    public override event EventHandler<ConversationUnlikedEventArgs>? ConversationUnliked;
    public override event EventHandler<ConversationMessageDeletedEventArgs>? MessageDeleted;
    public override event EventHandler<ConversationMessageEditedEventArgs>? MessageEdited;
    public override event EventHandler<UserBlockedEventArgs>? UsersBlocked;
    public override event EventHandler<UserUnblockedEventArgs>? UsersUnblocked;

    /// <param name="json">The notification, or an envelope that contains it as "msg".</param>
    /// <param name="senderPid">The player who caused the notification; null to read the player from the notification.</param>
    protected void ProcessConversationCommand(Dictionary<string, object?> json, Pid? senderPid)
    {
        if (!Preconditions.NotNull(json, "json")) return;

        var conversationId = CollectionsUtil.GetString(json, "conversationID", null);
        if (conversationId is null && CollectionsUtil.GetDictionary(json, "msg", null) is { } inner)
        {
            ProcessConversationCommand(inner, senderPid);
            return;
        }

        var notification = new Notification(
            conversationId, senderPid ?? SenderOf(json), ConversationService.TimeOrNow(json, "timestamp"), CollectionsUtil.GetDictionary(json, "meta", null), json);
        var type = CollectionsUtil.GetString(json, "type", null);
        if (type is null || !kinds.TryGetValue(type, out var kind))
        {
            Log<ConversationNotifierCommon>.Info("Unkown conversation notification type: {0}", type);
            return;
        }
        if (kind.Trace is not null) Log<ConversationNotifierCommon>.Trace(kind.Trace, conversationId, notification.Sender);
        kind.Raise(this, notification);
    }

    static Pid SenderOf(Dictionary<string, object?> json)
    {
        foreach (var key in (ReadOnlySpan<string>)["actor", "qid"])
            if (json.ContainsKey(key)) return new(CollectionsUtil.GetStringOrThrow(json, key));

        Log<ConversationNotifierCommon>.Error("The conversation service sent us a notification with no sender PID.  Using default(Pid), which may cause issues elsewhere.");
        return default;
    }

    static Message CreateMessageFromJson(Notification it) => new(
        CollectionsUtil.GetLong(it.Json, "messageID", -1), it.Sender, it.Time, CollectionsUtil.GetOrDefault<string>(it.Json, "text", null), it.Meta, null,
        CollectionsUtil.GetString(it.Json, "language", null), ConversationService.TranslationsOf(it.Json));

    static List<Pid> KickedPlayersOf(Notification it)
    {
        var players = new List<Pid>();
        foreach (var player in CollectionsUtil.GetListOrDefault<object?>(it.Json, "qid").OfType<object>())
        {
            Log<ConversationNotifierCommon>.Trace("Player kicked from chat: conversation ID = {0}, kicker = {1}, removed player = {2}", it.ConversationId, it.Sender, player);
            players.Add(new(StringUtil.ToStringInvariant(player)));
        }
        return players;
    }

    /// <summary>Raises an event. Its data is created only if it has listeners.</summary>
    void Raise<T>(EventHandler<T>? handler, Func<T> create) => handler?.Invoke(this, create());

    sealed record Notification(string? ConversationId, Pid Sender, DateTime Time, Dictionary<string, object?>? Meta, Dictionary<string, object?> Json);
}
