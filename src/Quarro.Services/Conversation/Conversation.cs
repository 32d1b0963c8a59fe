using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

/// <summary>Who may come into a conversation.</summary>
public enum AccessType { Public, Private, Moderated }

public enum Audience { Unspecified, OneToOne, OneToMany }

/// <summary>What a player may do in a conversation.</summary>
[Flags]
public enum Permission { Read = 1, Write = 2, Delete = 4, Grant = 8, Revoke = 16 }

/// <summary>Players who write to each other. Two are equal when all is, but for what others have yet to read.</summary>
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

    /// <summary>What the own player has yet to read.</summary>
    public readonly long UnreadMessages = unreadMessages;

    /// <summary>What the one who is furthest behind of all others has yet to read.</summary>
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

/// <summary>What a list of conversations shows of one.</summary>
public sealed class SubscribedConversation(
    string? conversationId, DateTime creationTime, DateTime modifiedTime, int unreadMessageCount, Message message, IEnumerable<Pid> subscribers,
    Dictionary<string, object?>? meta)
{
    public readonly string? ConversationId = conversationId;
    public readonly DateTime CreationTime = creationTime;
    public readonly DateTime ModifiedTime = modifiedTime;

    /// <summary>What the own player has yet to read; -1 when that is not known.</summary>
    public readonly int UnreadMessageCount = unreadMessageCount;

    public readonly Message LastMessage = message;
    public readonly Dictionary<string, object?>? Meta = meta;
    public readonly IEnumerable<Pid> Subscribers = subscribers;
}

/// <summary>What has become of a conversation whose meta data were changed.</summary>
public sealed class EditConversationData(string? conversationId, Audience audience, DateTime creationTime, DateTime modifiedTime)
{
    public readonly string? ConversationId = conversationId;
    public readonly Audience Audience = audience;
    public readonly DateTime CreationTime = creationTime;
    public readonly DateTime ModifiedTime = modifiedTime;
}

/// <summary>Who was removed from a conversation.</summary>
public sealed class ConversationRemoveUsersData(string? conversationId, IEnumerable<Pid> removedPids)
{
    public readonly string? ConversationId = conversationId;
    public readonly IEnumerable<Pid> RemovedPids = removedPids;
}
