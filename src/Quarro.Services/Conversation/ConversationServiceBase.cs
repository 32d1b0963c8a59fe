/*
 * Declares the contract that ConversationService implements. Operations are asynchronous and
 * return a Result that holds either a value or an error from an enum suited to the operation; a
 * Result with only an error type tells just whether the call succeeded. Where overloads differ
 * only by appAuthTarget, the shorter one is for the signed-in player and the longer one for the
 * application. Operations that take a parameters object have a single form. A new abstract member
 * here has to be implemented in ConversationService, or that class no longer compiles.
 */
using System.Collections.ObjectModel;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

/// <summary>
/// Creates and changes conversations between players, and sends their messages. Operations act for the signed-in player; a client that is
/// authorised as the application passes the player as <c>appAuthTarget</c>. A <see cref="ConversationNotifierBase"/> raises events for
/// what other players do.
/// </summary>
public abstract class ConversationServiceBase
{
    /// <summary>
    /// Has an error type of its own, so callers cannot share their error handling with the
    /// operations that return ConversationReadError.
    /// </summary>
    public abstract Task<Result<Conversation, CreateConversationError>> Create(CreateParameters parameters);

    /// <summary>
    /// Reads one conversation and reports failure through the Result. The overloads for several ids
    /// differ in this: there a conversation that cannot be read is a null entry in a successful
    /// result.
    /// </summary>
    public abstract Task<Result<Conversation, ConversationReadError>> Get(GetParameters parameters);

    /// <summary>Reads several conversations, and returns them by id. One that cannot be read is null.</summary>
    public abstract Task<Result<Dictionary<string, Conversation?>, ConversationReadError>> Get(
        IEnumerable<string> conversationIds, FilterAttribute filterAttributes, List<Pid>? filterPids, Range? filterRange);

    /// <inheritdoc cref="Get(IEnumerable{string}, FilterAttribute, List{Pid}, Range)"/>
    public abstract Task<Result<Dictionary<string, Conversation?>, ConversationReadError>> Get(
        IEnumerable<string> conversationIds, FilterAttribute filterAttributes, List<Pid>? filterPids, Range? filterRange, Pid appAuthTarget);

    /// <summary>Subscribes the player to a conversation, and creates it if it does not exist.</summary>
    public abstract Task<Result<Conversation, JoinConversationError>> Join(JoinParameters parameters);

    /// <summary>
    /// Takes only an id and no settings for a new conversation, unlike Join, which creates one that
    /// is missing. ConversationReadError has the value ConversationDoesNotExist for an unknown id.
    /// </summary>
    public abstract Task<Result<Conversation, ConversationReadError>> Subscribe(string conversationId);
    public abstract Task<Result<Conversation, ConversationReadError>> Subscribe(string conversationId, Pid appAuthTarget);

    /// <summary>
    /// The counterpart of Subscribe. It also returns the conversation, not just success.
    /// </summary>
    public abstract Task<Result<Conversation, ConversationReadError>> Unsubscribe(string conversationId);
    public abstract Task<Result<Conversation, ConversationReadError>> Unsubscribe(string conversationId, Pid appAuthTarget);

    /// <summary>
    /// Exists only with a target, so the caller has to name a player. Success carries no value, as
    /// there is no conversation left to return.
    /// </summary>
    public abstract Task<Result<ConversationRemoveError>> RemoveConversation(string conversationId, Pid appAuthTarget);

    /// <summary>Hides the messages of other players from the calling player.</summary>
    public abstract Task<Result<Conversation, ConversationReadError>> HideUsers(string conversationId, List<Pid> offensivePids);
    /// <summary>
    /// The target is the player from whom the messages are hidden; the players whose messages are
    /// hidden are in offensivePids.
    /// </summary>
    public abstract Task<Result<Conversation, ConversationReadError>> HideUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget);

    /// <summary>
    /// Reverses HideUsers for the listed players. A null or empty list is refused before a request
    /// is sent.
    /// </summary>
    public abstract Task<Result<Conversation, ConversationReadError>> ShowUsers(string conversationId, List<Pid> offensivePids);
    public abstract Task<Result<Conversation, ConversationReadError>> ShowUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget);

    /// <summary>Excludes players from a conversation.</summary>
    public abstract Task<Result<Conversation, ConversationReadError>> BlockUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget);

    /// <summary>
    /// Reverses BlockUsers and, like it, exists only with a target.
    /// </summary>
    public abstract Task<Result<Conversation, ConversationReadError>> UnblockUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget);

    /// <summary>Ignores players: the calling player no longer sees anything from them in any conversation.</summary>
    public abstract Task<Result<ConversationReadError>> IgnoreUsers(List<Pid> offensivePids);
    /// <summary>
    /// The target is the player who ignores, not one who is ignored.
    /// </summary>
    public abstract Task<Result<ConversationReadError>> IgnoreUsers(List<Pid> offensivePids, Pid appAuthTarget);

    /// <summary>Removes other players from a conversation.</summary>
    public abstract Task<Result<ConversationRemoveUsersData, ConversationReadError>> RemoveUsers(string conversationId, List<Pid> offensivePids);
    /// <summary>
    /// The target is the player for whom the application acts; the players to remove are in
    /// offensivePids.
    /// </summary>
    public abstract Task<Result<ConversationRemoveUsersData, ConversationReadError>> RemoveUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget);

    /// <summary>Stops ignoring players; see <see cref="IgnoreUsers(List{Pid})"/>.</summary>
    public abstract Task<Result<ConversationReadError>> AcknowledgeUsers(List<Pid> offensivePids);
    /// <summary>
    /// An empty list does not clear the target's ignored players but gives PreconditionFailure. To
    /// stop ignoring everybody, pass the ids that GetIgnoredUsers returns.
    /// </summary>
    public abstract Task<Result<ConversationReadError>> AcknowledgeUsers(List<Pid> offensivePids, Pid appAuthTarget);

    /// <summary>
    /// The target is a member of the parameters, which is why there is no second overload. Null
    /// parameters give PreconditionFailure instead of an exception.
    /// </summary>
    public abstract Task<Result<Conversation, ConversationReadError>> ReportUsers(ReportUsersParameters parameters);

    /// <summary>Sends a message to a conversation.</summary>
    public abstract Task<Result<Message, ConversationMessageError>> Message(MessageParameters parameters);

    /// <summary>
    /// A message id is a number within its conversation, so both ids are needed to find the
    /// message.
    /// </summary>
    public abstract Task<Result<Message, ConversationMessageError>> RemoveMessage(string conversationId, long messageId, Pid appAuthTarget);

    /// <summary>Changes the metadata of a message.</summary>
    public abstract Task<Result<Message, ConversationMessageError>> EditMessage(string conversationId, long messageId, Dictionary<string, object?> metadata);
    public abstract Task<Result<Message, ConversationMessageError>> EditMessage(string conversationId, long messageId, Dictionary<string, object?> metadata, Pid appAuthTarget);

    /// <summary>Marks all messages up to this one as read.</summary>
    public abstract Task<Result<ConversationReadError>> MarkRead(string conversationId, long messageId, FilterAttribute filterAttributes);
    public abstract Task<Result<ConversationReadError>> MarkRead(string conversationId, long messageId, FilterAttribute filterAttributes, Pid appAuthTarget);

    /// <summary>
    /// ReportMessageParameters holds the conversation id, the message id and the optional target.
    /// </summary>
    public abstract Task<Result<Message, ConversationMessageError>> ReportMessage(ReportMessageParameters parameters);

    /// <summary>
    /// Values are not nullable here, unlike in the result of Get for several ids, so callers need
    /// no null check for each entry.
    /// </summary>
    public abstract Task<Result<Dictionary<string, SubscribedConversation>, SubscribedConversationsError>> GetSubscribedConversations(
        GetSubscribedConversationsParameters parameters);

    public abstract Task<Result<EditConversationData, ConversationReadError>> EditMeta(EditMetaParameters parameters);

    /// <summary>
    /// A successful Result does not mean that each player was invited. InviteData sorts the players
    /// into sets by outcome, such as sent, failed or already subscribed, and the caller has to look
    /// there.
    /// </summary>
    public abstract Task<Result<InviteData, InviteError>> Invite(string? conversationId, IEnumerable<Pid> pids);
    public abstract Task<Result<InviteData, InviteError>> Invite(string? conversationId, IEnumerable<Pid> pids, Pid appAuthTarget);

    /// <summary>
    /// As with Invite, the outcome for each player is in the returned sets, not in the success of
    /// the Result.
    /// </summary>
    public abstract Task<Result<CancelInviteData, CancelInviteError>> CancelInvite(string? conversationId, IEnumerable<Pid> pids);
    public abstract Task<Result<CancelInviteData, CancelInviteError>> CancelInvite(string? conversationId, IEnumerable<Pid> pids, Pid appAuthTarget);

    /// <summary>
    /// The invitation is identified by its conversation alone; the inviting player is not passed.
    /// </summary>
    public abstract Task<Result<RespondToInviteError>> AcceptInvite(string? conversationId);
    public abstract Task<Result<RespondToInviteError>> AcceptInvite(string? conversationId, Pid appAuthTarget);

    /// <summary>
    /// Shares its error type with AcceptInvite, so both answers can be handled by the same code.
    /// </summary>
    public abstract Task<Result<RespondToInviteError>> DeclineInvite(string? conversationId);
    public abstract Task<Result<RespondToInviteError>> DeclineInvite(string? conversationId, Pid appAuthTarget);

    /// <summary>
    /// The other player of each invitation is its Sender; for GetOutgoingPendingInvites it is the
    /// Receiver.
    /// </summary>
    public abstract Task<Result<IEnumerable<IncomingInvitation>, PendingInvitesError>> GetIncomingPendingInvites();
    public abstract Task<Result<IEnumerable<IncomingInvitation>, PendingInvitesError>> GetIncomingPendingInvites(Pid appAuthTarget);

    public abstract Task<Result<IEnumerable<OutgoingInvitation>, PendingInvitesError>> GetOutgoingPendingInvites();
    public abstract Task<Result<IEnumerable<OutgoingInvitation>, PendingInvitesError>> GetOutgoingPendingInvites(Pid appAuthTarget);

    /// <summary>
    /// Lists the players set by IgnoreUsers and not yet released by AcknowledgeUsers. The list is
    /// read-only, so changes have to go through those two methods.
    /// </summary>
    public abstract Task<Result<ReadOnlyCollection<Pid>, ConversationReadError>> GetIgnoredUsers();
    public abstract Task<Result<ReadOnlyCollection<Pid>, ConversationReadError>> GetIgnoredUsers(Pid appAuthTarget);

    /// <summary>The codes of the languages into which messages can be translated.</summary>
    public abstract Task<Result<IEnumerable<string>, SupportedLanguagesError>> GetSupportedLanguages();
    public abstract Task<Result<IEnumerable<string>, SupportedLanguagesError>> GetSupportedLanguages(Pid appAuthTarget);

    /// <summary>
    /// The value is nullable, so a successful result can still hold null and callers have to handle
    /// both cases.
    /// </summary>
    public abstract Task<Result<string?, UserLanguageError>> GetUserLanguage();
    public abstract Task<Result<string?, UserLanguageError>> GetUserLanguage(Pid appAuthTarget);

    /// <summary>
    /// Null is accepted as a language, and the returned value can be null too.
    /// </summary>
    public abstract Task<Result<string?, UserLanguageError>> SetUserLanguage(string? language);
    public abstract Task<Result<string?, UserLanguageError>> SetUserLanguage(string? language, Pid appAuthTarget);

    /// <summary>Sets whether messages are translated for the player.</summary>
    public abstract Task<Result<bool, TranslationStatusError>> SetUserTranslationStatus(bool realtime);
    public abstract Task<Result<bool, TranslationStatusError>> SetUserTranslationStatus(bool realtime, Pid appAuthTarget);

    /// <summary>
    /// The bool in a successful result is the setting itself. False therefore means that
    /// translation is off, not that the call failed.
    /// </summary>
    public abstract Task<Result<bool, TranslationStatusError>> GetUserTranslationStatus();
    public abstract Task<Result<bool, TranslationStatusError>> GetUserTranslationStatus(Pid appAuthTarget);
}
