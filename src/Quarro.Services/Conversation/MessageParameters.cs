using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

/// <summary>A message to send. Two are equal if their conversation ids and metadata are; the text is not compared.</summary>
public sealed class MessageParameters
{
    public string? ConversationId { get; private set; }
    public string? Text { get; private set; }

    /// <summary>The code of the language whose bad words the service masks; "all" for every language, null for none.</summary>
    public string? ProfanityFilterLanguage { get; private set; }

    public Dictionary<string, object?>? MetaData { get; private set; }

    /// <summary>The player for whom the application writes; null for the signed-in player.</summary>
    public Pid? AppAuthTarget { get; private set; }

    public bool IgnorePermissionChecks { get; private set; }

    public override bool Equals(object? obj) =>
        obj is MessageParameters other && ConversationId == other.ConversationId && EditMetaParameters.SameInOrder(MetaData, other.MetaData);

    public override int GetHashCode() => ConversationId?.GetHashCode() ?? 0;

    public sealed class Builder(string? conversationId, string? text, string? profanityFilterLanguage)
    {
        public string? ConversationId = conversationId;
        public string? Text = text;
        public string? ProfanityFilterLanguage = profanityFilterLanguage;
        public Dictionary<string, object?>? MetaData;
        public Pid? AppAuthTarget;
        public bool IgnorePermissionChecks;

        public MessageParameters Build() => new()
        {
            ConversationId = ConversationId,
            Text = Text,
            ProfanityFilterLanguage = ProfanityFilterLanguage,
            MetaData = MetaData,
            AppAuthTarget = AppAuthTarget,
            IgnorePermissionChecks = IgnorePermissionChecks,
        };
    }
}
