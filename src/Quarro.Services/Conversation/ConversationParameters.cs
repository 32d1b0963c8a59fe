using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

// The parameters of the operations on whole conversations. AppAuthTarget is always the player for whom the application acts; null for the signed-in player.

public sealed class CreateParameters
{
    /// <summary>How long a conversation exists if the caller sets no other time.</summary>
    internal static readonly TimeSpan DefaultTimeToLive = TimeSpan.FromDays(30);

    /// <summary>If null or empty, the service chooses an id.</summary>
    public string? ConversationId { get; private set; }

    public Dictionary<string, object?>? MetaData { get; private set; }
    public AccessType AccessType { get; private set; }
    public TimeSpan TimeToLive { get; private set; }
    public List<Pid>? Subscribers { get; private set; }
    public Dictionary<Pid, Permission>? Permissions { get; private set; }
    public Audience Audience { get; private set; }
    public Pid? AppAuthTarget { get; private set; }

    public sealed class Builder
    {
        public string? ConversationId;
        public Dictionary<string, object?>? MetaData;
        public AccessType AccessType = AccessType.Public;
        public TimeSpan TimeToLive = DefaultTimeToLive;
        public List<Pid>? Subscribers;
        public Dictionary<Pid, Permission>? Permissions;
        public Audience Audience = Audience.Unspecified;
        public Pid? AppAuthTarget;

        public CreateParameters Build() => new()
        {
            ConversationId = ConversationId,
            MetaData = MetaData,
            AccessType = AccessType,
            TimeToLive = TimeToLive,
            Subscribers = Subscribers,
            Permissions = Permissions,
            Audience = Audience,
            AppAuthTarget = AppAuthTarget,
        };
    }
}

public sealed class GetParameters
{
    public string? ConversationId { get; private set; }
    public FilterAttribute FilterAttributes { get; private set; }

    /// <summary>Restricts the response to these players.</summary>
    public List<Pid>? FilterPids { get; private set; }

    public Range? FilterRange { get; private set; }
    public Pid? AppAuthTarget { get; private set; }

    public sealed class Builder(string? conversationId)
    {
        public string? ConversationId = conversationId;
        public FilterAttribute FilterAttributes;
        public List<Pid>? FilterPids;
        public Range? FilterRange;
        public Pid? AppAuthTarget;

        public GetParameters Build() => new()
        {
            ConversationId = ConversationId,
            FilterAttributes = FilterAttributes,
            FilterPids = FilterPids,
            FilterRange = FilterRange,
            AppAuthTarget = AppAuthTarget,
        };
    }
}

public sealed class JoinParameters
{
    public string? ConversationId { get; private set; }
    public Dictionary<string, object?>? MetaData { get; private set; }
    public AccessType AccessType { get; private set; }
    public TimeSpan TimeToLive { get; private set; }
    public List<Pid>? Subscribers { get; private set; }
    public JoinFilterAttribute JoinAttributes { get; private set; }
    public List<Pid>? FilterPids { get; private set; }
    public Range? FilterRange { get; private set; }
    public Pid? AppAuthTarget { get; private set; }

    /// <summary>The name of a retention policy that the service defines.</summary>
    public string? RetentionPolicy { get; private set; }

    public sealed class Builder(string? conversationId)
    {
        public string? ConversationId = conversationId;
        public Dictionary<string, object?>? MetaData;
        public AccessType AccessType = AccessType.Public;
        public TimeSpan TimeToLive = CreateParameters.DefaultTimeToLive;
        public List<Pid>? Subscribers;
        public JoinFilterAttribute JoinAttributes;
        public List<Pid>? FilterPids;
        public Range? FilterRange;
        public Pid? AppAuthTarget;
        public string? RetentionPolicy;

        public JoinParameters Build() => new()
        {
            ConversationId = ConversationId,
            MetaData = MetaData,
            AccessType = AccessType,
            TimeToLive = TimeToLive,
            Subscribers = Subscribers,
            JoinAttributes = JoinAttributes,
            FilterPids = FilterPids,
            FilterRange = FilterRange,
            AppAuthTarget = AppAuthTarget,
            RetentionPolicy = RetentionPolicy,
        };
    }
}

public sealed class GetSubscribedConversationsParameters
{
    public SubscribersFilterAttribute FilterAttributes { get; private set; }

    /// <summary>The number of the page, starting with 0.</summary>
    public int PageNumber { get; private set; }

    public int PageSize { get; private set; }
    public Pid? AppAuthTarget { get; private set; }

    public sealed class Builder
    {
        public SubscribersFilterAttribute FilterAttributes;
        public int PageNumber;
        public int PageSize = 10;
        public Pid? AppAuthTarget;

        public GetSubscribedConversationsParameters Build() => new()
        {
            FilterAttributes = FilterAttributes,
            PageNumber = PageNumber,
            PageSize = PageSize,
            AppAuthTarget = AppAuthTarget,
        };
    }
}

/// <summary>Two are equal if their conversation ids and metadata are.</summary>
public sealed class EditMetaParameters
{
    public string? ConversationId { get; private set; }
    public Dictionary<string, object?>? MetaData { get; private set; }
    public Pid? AppAuthTarget { get; private set; }

    public override bool Equals(object? obj) =>
        obj is EditMetaParameters other && ConversationId == other.ConversationId && SameInOrder(MetaData, other.MetaData);

    public override int GetHashCode() => ConversationId?.GetHashCode() ?? 0;

    /// <summary>Whether both hold the same members in the same order, or both are null.</summary>
    internal static bool SameInOrder(Dictionary<string, object?>? a, Dictionary<string, object?>? b) =>
        a is null || b is null ? a == b : CollectionsUtil.SequenceEqual(a, b);

    public sealed class Builder(string? conversationId)
    {
        public string? ConversationId = conversationId;
        public Dictionary<string, object?>? MetaData;
        public Pid? AppAuthTarget;

        public EditMetaParameters Build() => new() { ConversationId = ConversationId, MetaData = MetaData, AppAuthTarget = AppAuthTarget };
    }
}
