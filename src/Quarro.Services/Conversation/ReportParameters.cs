/*
 * Describes reports about players or single messages. A caller fills the public fields of a
 * Builder, and Build copies them into a parameters object whose setters are private. Build checks
 * nothing; for players, ReportUsers does that before it sends the request.
 */
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

/// <summary>The reasons for reporting a player or a message.</summary>
[Flags]
public enum ReportCategoryCode
{
    /// <summary>
    /// The service receives bit positions, not these values: Other (1) is sent as 0 and
    /// PhotoDNAReject (128) as 7. Changing a value therefore changes the code that is sent.
    /// </summary>
    Other = 1,
    Nudity = 2,
    Violence = 4,
    Impersonation = 8,
    Threatening = 16,
    Spam = 32,
    SexuallyExplicit = 64,
    PhotoDNAReject = 128,
}

public sealed class ReportUsersParameters
{
    public string? ConversationId { get; private set; }
    public List<Pid>? OffensivePids { get; private set; }
    /// <summary>
    /// Several categories can be combined with |. The default of 0 means none, and ReportUsers then
    /// leaves the member out.
    /// </summary>
    public ReportCategoryCode CategoryCodes { get; private set; }
    public string? Reason { get; private set; }

    /// <summary>The player for whom the application reports; null for the signed-in player.</summary>
    public Pid? AppAuthTarget { get; private set; }

    public sealed class Builder(string? conversationId)
    {
        public string? ConversationId = conversationId;
        public List<Pid>? OffensivePids;
        public ReportCategoryCode CategoryCodes;
        public string? Reason;
        public Pid? AppAuthTarget;

        /// <summary>
        /// The list is passed on by reference, so later changes to it also show in the built
        /// parameters.
        /// </summary>
        public ReportUsersParameters Build() => new()
        {
            ConversationId = ConversationId,
            OffensivePids = OffensivePids,
            CategoryCodes = CategoryCodes,
            Reason = Reason,
            AppAuthTarget = AppAuthTarget,
        };
    }
}

public sealed class ReportMessageParameters
{
    public string? ConversationId { get; private set; }
    /// <summary>
    /// Counts within the conversation, so it identifies a message only together with
    /// ConversationId.
    /// </summary>
    public long MessageId { get; private set; }
    public ReportCategoryCode CategoryCodes { get; private set; }
    public string? Reason { get; private set; }

    /// <inheritdoc cref="ReportUsersParameters.AppAuthTarget"/>
    public Pid? AppAuthTarget { get; private set; }

    public sealed class Builder(string? conversationId, long messageId)
    {
        public string? ConversationId = conversationId;
        public long MessageId = messageId;
        public ReportCategoryCode CategoryCodes;
        public string? Reason;
        public Pid? AppAuthTarget;

        public ReportMessageParameters Build() => new()
        {
            ConversationId = ConversationId,
            MessageId = MessageId,
            CategoryCodes = CategoryCodes,
            Reason = Reason,
            AppAuthTarget = AppAuthTarget,
        };
    }
}
