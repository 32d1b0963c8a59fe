using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

/// <summary>Who may join a conversation.</summary>
public enum AccessType { Public, Private, Moderated }

public enum Audience { Unspecified, OneToOne, OneToMany }

/// <summary>What a player may do in a conversation.</summary>
[Flags]
public enum Permission { Read = 1, Write = 2, Delete = 4, Grant = 8, Revoke = 16 }

/// <summary>A conversation between players. Two are equal if all their fields except <see cref="MaxUnreadMessagesOtherSubscribers"/> are.</summary>
public sealed class Conversation(
    string? conversationId, Snid snid, string? appId, Dictionary<Pid, DateTime> subscribers, Pid creator, DateTime creationTime, List<Message> messages,
    DateTime modifiedTime, long unreadMessages, long maxUnreadMessagesOtherSubscribers, Dictionary<string, object?>? meta)
{
    public readonly string? ConversationId = conversationId;
    public readonly Snid Snid = snid;
    public readonly string? AppId = appId;
    public readonly Dictionary<Pid, DateTime> Subscribers = subscribers;
    public readonly Dictionary<string, object?>? Meta = meta;
    public readonly Pid Creator = creator;
    public readonly DateTime CreationTime = creationTime;
    public readonly DateTime ModifiedTime = modifiedTime;

    /// <summary>The number of messages that the signed-in player has not read.</summary>
    public readonly long UnreadMessages = unreadMessages;

    /// <summary>The highest number of unread messages that any other subscriber has.</summary>
    public readonly long MaxUnreadMessagesOtherSubscribers = maxUnreadMessagesOtherSubscribers;

    public readonly List<Message> Messages = messages;

    public Conversation(
        string? conversationId, Snid snid, string? appId, Dictionary<Pid, DateTime> subscribers, Pid creator, DateTime creationTime, List<Message> messages,
        DateTime modifiedTime, long unreadMessages, long maxUnreadMessagesOtherSubscribers)
        : this(conversationId, snid, appId, subscribers, creator, creationTime, messages, modifiedTime, unreadMessages, maxUnreadMessagesOtherSubscribers, []) { }

    public override bool Equals(object? obj) =>
        obj is Conversation other
        && (ConversationId, Snid, AppId, Creator, CreationTime, ModifiedTime, UnreadMessages)
            == (other.ConversationId, other.Snid, other.AppId, other.Creator, other.CreationTime, other.ModifiedTime, other.UnreadMessages)
        && CollectionsUtil.SameContents(Subscribers, other.Subscribers)
        && CollectionsUtil.SequenceEqual(Messages, other.Messages)
        && CollectionsUtil.SameContents(Meta, other.Meta);

    public override int GetHashCode() => ConversationId?.GetHashCode() ?? 0;
}

/// <summary>A conversation as an entry in the list of the player's conversations, with only its last message.</summary>
public sealed class SubscribedConversation(
    string? conversationId, DateTime creationTime, DateTime modifiedTime, int unreadMessageCount, Message message, IEnumerable<Pid> subscribers,
    Dictionary<string, object?>? meta)
{
    public readonly string? ConversationId = conversationId;
    public readonly DateTime CreationTime = creationTime;
    public readonly DateTime ModifiedTime = modifiedTime;

    /// <summary>The number of messages that the signed-in player has not read; -1 if it is not known.</summary>
    public readonly int UnreadMessageCount = unreadMessageCount;

    public readonly Message LastMessage = message;
    public readonly Dictionary<string, object?>? Meta = meta;
    public readonly IEnumerable<Pid> Subscribers = subscribers;
}

/// <summary>The state of a conversation after its metadata was changed.</summary>
public sealed class EditConversationData(string? conversationId, Audience audience, DateTime creationTime, DateTime modifiedTime)
{
    public readonly string? ConversationId = conversationId;
    public readonly Audience Audience = audience;
    public readonly DateTime CreationTime = creationTime;
    public readonly DateTime ModifiedTime = modifiedTime;
}

/// <summary>The players who were removed from a conversation.</summary>
public sealed class ConversationRemoveUsersData(string? conversationId, IEnumerable<Pid> removedPids)
{
    public readonly string? ConversationId = conversationId;
    public readonly IEnumerable<Pid> RemovedPids = removedPids;
}
