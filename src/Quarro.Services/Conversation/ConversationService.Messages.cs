/*
 * Turns actions on single messages into service requests. Sending, editing, removing and reporting
 * go through RequestMessage, which supplies the shared error table and reads the affected message
 * from the reply. Marking as read returns no message, so it uses Execute and the error table for
 * reading conversations. Apart from sending, these actions need a message id, which CheckMessage
 * tests before the request is made.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

// Sends, edits, removes and reports messages, and marks them as read.
public sealed partial class ConversationService
{
    /// <summary>
    /// One service code covers several cases here, so the key joins the code and a message text
    /// with "|". The code objectDoesNotExist, for example, may mean the conversation or the
    /// message, and only the text tells them apart. The texts are part of the keys and must not be
    /// reworded.
    /// </summary>
    static readonly Dictionary<string, ConversationMessageError> conversationMessageErrors = new()
    {
        [objectDoesNotExist + "|The Conversation"] = ConversationMessageError.ConversationDoesNotExist,
        [objectDoesNotExist + "|The Message"] = ConversationMessageError.MessageDoesNotExist,
        [accessDenied + "|Access Denied. The actor qid does not have the 'read' permission."] = ConversationMessageError.ReadAccessDenied,
        [accessDenied + "|Access Denied. The actor qid does not have the 'write' permission."] = ConversationMessageError.WriteAccessDenied,
    };

    /// <summary>The codes of the languages whose bad words the service can mask.</summary>
    static readonly HashSet<string> profanityFilterLanguages =
        ["ar", "da", "de", "en", "es", "fr", "id", "it", "ja", "ko", "ms", "nl", "no", "pl", "pt", "ru", "sv", "th", "tr", "zh", "all"];

    /// <summary>
    /// Both Chinese variants share one filter. Codes not listed here are used unchanged.
    /// </summary>
    static readonly Dictionary<string, string> languageCodeToFilterCode = new() { ["zh-chs"] = "zh", ["zh-cht"] = "zh" };

    public override Task<Result<Message, ConversationMessageError>> Message(MessageParameters parameters)
    {
        if (!Preconditions.NotNull(parameters, "parameters")) return Refused<Message, ConversationMessageError>();

        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(parameters.ConversationId, "parameters");
        checks.HasUserOrInternalAuth(serviceClient, parameters.AppAuthTarget);
        // The attrs filter names messages because the reader takes the sent message from the
        // "messages" entry of the reply. The flag for ignoring permission checks is sent only as
        // true; otherwise it is absent, never false.
        return RequestMessage(checks, "/conversation/message", Body(
            ("filters", Body(("attrs", FilterAttribute.Messages.ListValue()))),
            ("id", parameters.ConversationId),
            ("text", IfSet(parameters.Text)),
            ("profanityFilterLocales", FilterCode(parameters.ProfanityFilterLanguage)),
            ("meta", IfSet(parameters.MetaData)),
            ("qid", Target(parameters.AppAuthTarget)),
            ("ignorePermissionChecks", parameters.IgnorePermissionChecks ? true : absent)));
    }

    /// <summary>
    /// Maps a language to a code the filter knows, or to absent. For example, "zh-chs" becomes "zh"
    /// and is accepted, while "fi" stays "fi", is not in the set and gives absent. The comparison
    /// is case-sensitive, and an unsupported language raises no error.
    /// </summary>
    static object FilterCode(string? language)
    {
        // Null is handled first because a dictionary lookup with a null key throws.
        var code = language is null ? null : languageCodeToFilterCode.GetValueOrDefault(language, language);
        return code is not null && profanityFilterLanguages.Contains(code) ? code : absent;
    }

    public override Task<Result<Message, ConversationMessageError>> RemoveMessage(string conversationId, long messageId, Pid appAuthTarget)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(conversationId, "conversationId");
        // Removal accepts only internal auth, while sending, editing and reporting also accept a
        // user's.
        checks.HasInternalAuth(serviceClient);
        CheckMessage(ref checks, messageId);
        return RequestMessage(checks, "/conversation/removeMessage", Body(("id", conversationId), ("messageID", messageId), ("qid", Target(appAuthTarget))));
    }

    public override Task<Result<Message, ConversationMessageError>> EditMessage(string conversationId, long messageId, Dictionary<string, object?> metadata) =>
        EditMessageCommon(conversationId, messageId, metadata, null);

    public override Task<Result<Message, ConversationMessageError>> EditMessage(string conversationId, long messageId, Dictionary<string, object?> metadata, Pid appAuthTarget) =>
        EditMessageCommon(conversationId, messageId, metadata, appAuthTarget);

    Task<Result<Message, ConversationMessageError>> EditMessageCommon(string conversationId, long messageId, Dictionary<string, object?> metadata, Pid? appAuthTarget)
    {
        var checks = new MultiPreconditions();
        // Only null is refused. An empty dictionary passes this check and is sent as the new
        // metadata.
        checks.NotNull(metadata, "metadata");
        checks.NotNullOrEmpty(conversationId, "conversationId");
        checks.HasUserOrInternalAuth(serviceClient, appAuthTarget);
        CheckMessage(ref checks, messageId);
        return RequestMessage(checks, "/conversation/editMessage", Body(
            ("id", conversationId),
            ("messageID", messageId),
            ("meta", metadata),
            ("qid", Target(appAuthTarget))));
    }

    public override Task<Result<Message, ConversationMessageError>> ReportMessage(ReportMessageParameters parameters)
    {
        if (!Preconditions.NotNull(parameters, "parameters")) return Refused<Message, ConversationMessageError>();

        var checks = new MultiPreconditions();
        checks.NotNull(parameters.ConversationId, "conversationId");
        checks.HasUserOrInternalAuth(serviceClient, parameters.AppAuthTarget);
        CheckMessage(ref checks, parameters.MessageId);
        // The category codes are a set of flags that ListValue turns into a list. Zero means that
        // no flag is set, so the report would have no category.
        checks.True(parameters.CategoryCodes != 0, "CategoryCodes must be set.");
        return RequestMessage(checks, "/conversation/reportMessage", Body(
            ("id", parameters.ConversationId),
            ("messageID", parameters.MessageId),
            ("categoryCodes", parameters.CategoryCodes.ListValue()),
            ("reason", IfNotEmpty(parameters.Reason)),
            ("qid", Target(parameters.AppAuthTarget))));
    }

    public override Task<Result<ConversationReadError>> MarkRead(string conversationId, long messageId, FilterAttribute filterAttributes) =>
        MarkReadCommon(conversationId, messageId, filterAttributes, null);

    public override Task<Result<ConversationReadError>> MarkRead(string conversationId, long messageId, FilterAttribute filterAttributes, Pid appAuthTarget) =>
        MarkReadCommon(conversationId, messageId, filterAttributes, appAuthTarget);

    /// <summary>
    /// An id and a filter for the returned attributes are sent, but no reader is given, so callers
    /// learn only whether the call succeeded.
    /// </summary>
    Task<Result<ConversationReadError>> MarkReadCommon(string conversationId, long messageId, FilterAttribute filterAttributes, Pid? appAuthTarget)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(conversationId, "conversationId");
        checks.HasUserOrInternalAuth(serviceClient, appAuthTarget);
        CheckMessage(ref checks, messageId);
        return Execute(checks, "/conversation/markRead", Body(
            ("filters", Body(("attrs", filterAttributes.ListValue()))),
            ("id", conversationId),
            ("messageID", messageId),
            ("qid", Target(appAuthTarget))), conversationReadErrors);
    }

    /// <summary>
    /// CreateMessageFromJson returns null when the reply holds no readable message. The ! only
    /// quiets the compiler about that difference in nullability and does not test anything at run
    /// time.
    /// </summary>
    Task<Result<Message, ConversationMessageError>> RequestMessage(MultiPreconditions checks, string path, Dictionary<string, object?> body) =>
        Request(checks, path, body, conversationMessageErrors, CreateMessageFromJson)!;

    /// <summary>
    /// Zero and negative ids fail, and 1 is the lowest that passes. Passing by ref records the
    /// outcome in the caller's own variable, which must happen before that variable goes to
    /// Request.
    /// </summary>
    static void CheckMessage(ref MultiPreconditions checks, long messageId) => checks.True(messageId > 0, "Must be higher then zero.");
}
