using System.Collections.ObjectModel;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

/// <summary>
/// Lets players write to each other. An operation acts for the signed-in player; a client that acts for the application itself names
/// the player, as <c>appAuthTarget</c>. What others do is told by a <see cref="ConversationNotifierBase"/>.
/// </summary>
public abstract class ConversationServiceBase
{
    public abstract Task<Result<Conversation, CreateConversationError>> Create(CreateParameters parameters);

    public abstract Task<Result<Conversation, ConversationReadError>> Get(GetParameters parameters);

    /// <summary>Reads several conversations. One that cannot be read is null.</summary>
    public abstract Task<Result<Dictionary<string, Conversation?>, ConversationReadError>> Get(
        IEnumerable<string> conversationIds, FilterAttribute filterAttributes, List<Pid>? filterPids, Range? filterRange);

    /// <inheritdoc cref="Get(IEnumerable{string}, FilterAttribute, List{Pid}, Range)"/>
    public abstract Task<Result<Dictionary<string, Conversation?>, ConversationReadError>> Get(
        IEnumerable<string> conversationIds, FilterAttribute filterAttributes, List<Pid>? filterPids, Range? filterRange, Pid appAuthTarget);

    /// <summary>Subscribes to a conversation, which is made where there is none.</summary>
    public abstract Task<Result<Conversation, JoinConversationError>> Join(JoinParameters parameters);

    public abstract Task<Result<Conversation, ConversationReadError>> Subscribe(string conversationId);
    public abstract Task<Result<Conversation, ConversationReadError>> Subscribe(string conversationId, Pid appAuthTarget);

    public abstract Task<Result<Conversation, ConversationReadError>> Unsubscribe(string conversationId);
    public abstract Task<Result<Conversation, ConversationReadError>> Unsubscribe(string conversationId, Pid appAuthTarget);

    public abstract Task<Result<ConversationRemoveError>> RemoveConversation(string conversationId, Pid appAuthTarget);

    /// <summary>Hides what some players write from the one who asks.</summary>
    public abstract Task<Result<Conversation, ConversationReadError>> HideUsers(string conversationId, List<Pid> offensivePids);
    public abstract Task<Result<Conversation, ConversationReadError>> HideUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget);

    public abstract Task<Result<Conversation, ConversationReadError>> ShowUsers(string conversationId, List<Pid> offensivePids);
    public abstract Task<Result<Conversation, ConversationReadError>> ShowUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget);

    /// <summary>Keeps players out of a conversation.</summary>
    public abstract Task<Result<Conversation, ConversationReadError>> BlockUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget);

    public abstract Task<Result<Conversation, ConversationReadError>> UnblockUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget);

    /// <summary>Has the player hear nothing more of some others, in any conversation.</summary>
    public abstract Task<Result<ConversationReadError>> IgnoreUsers(List<Pid> offensivePids);
    public abstract Task<Result<ConversationReadError>> IgnoreUsers(List<Pid> offensivePids, Pid appAuthTarget);

    /// <summary>Ends the subscriptions of others.</summary>
    public abstract Task<Result<ConversationRemoveUsersData, ConversationReadError>> RemoveUsers(string conversationId, List<Pid> offensivePids);
    public abstract Task<Result<ConversationRemoveUsersData, ConversationReadError>> RemoveUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget);

    /// <summary>Takes <see cref="IgnoreUsers(List{Pid})"/> back.</summary>
    public abstract Task<Result<ConversationReadError>> AcknowledgeUsers(List<Pid> offensivePids);
    public abstract Task<Result<ConversationReadError>> AcknowledgeUsers(List<Pid> offensivePids, Pid appAuthTarget);

    public abstract Task<Result<Conversation, ConversationReadError>> ReportUsers(ReportUsersParameters parameters);

    /// <summary>Writes a message.</summary>
    public abstract Task<Result<Message, ConversationMessageError>> Message(MessageParameters parameters);

    public abstract Task<Result<Message, ConversationMessageError>> RemoveMessage(string conversationId, long messageId, Pid appAuthTarget);

    /// <summary>Changes the meta data of a message.</summary>
    public abstract Task<Result<Message, ConversationMessageError>> EditMessage(string conversationId, long messageId, Dictionary<string, object?> metadata);
    public abstract Task<Result<Message, ConversationMessageError>> EditMessage(string conversationId, long messageId, Dictionary<string, object?> metadata, Pid appAuthTarget);

    /// <summary>Notes that the player has read everything up to a message.</summary>
    public abstract Task<Result<ConversationReadError>> MarkRead(string conversationId, long messageId, FilterAttribute filterAttributes);
    public abstract Task<Result<ConversationReadError>> MarkRead(string conversationId, long messageId, FilterAttribute filterAttributes, Pid appAuthTarget);

    public abstract Task<Result<Message, ConversationMessageError>> ReportMessage(ReportMessageParameters parameters);

    public abstract Task<Result<Dictionary<string, SubscribedConversation>, SubscribedConversationsError>> GetSubscribedConversations(
        GetSubscribedConversationsParameters parameters);

    public abstract Task<Result<EditConversationData, ConversationReadError>> EditMeta(EditMetaParameters parameters);

    public abstract Task<Result<InviteData, InviteError>> Invite(string? conversationId, IEnumerable<Pid> pids);
    public abstract Task<Result<InviteData, InviteError>> Invite(string? conversationId, IEnumerable<Pid> pids, Pid appAuthTarget);

    public abstract Task<Result<CancelInviteData, CancelInviteError>> CancelInvite(string? conversationId, IEnumerable<Pid> pids);
    public abstract Task<Result<CancelInviteData, CancelInviteError>> CancelInvite(string? conversationId, IEnumerable<Pid> pids, Pid appAuthTarget);

    public abstract Task<Result<RespondToInviteError>> AcceptInvite(string? conversationId);
    public abstract Task<Result<RespondToInviteError>> AcceptInvite(string? conversationId, Pid appAuthTarget);

    public abstract Task<Result<RespondToInviteError>> DeclineInvite(string? conversationId);
    public abstract Task<Result<RespondToInviteError>> DeclineInvite(string? conversationId, Pid appAuthTarget);

    public abstract Task<Result<IEnumerable<IncomingInvitation>, PendingInvitesError>> GetIncomingPendingInvites();
    public abstract Task<Result<IEnumerable<IncomingInvitation>, PendingInvitesError>> GetIncomingPendingInvites(Pid appAuthTarget);

    public abstract Task<Result<IEnumerable<OutgoingInvitation>, PendingInvitesError>> GetOutgoingPendingInvites();
    public abstract Task<Result<IEnumerable<OutgoingInvitation>, PendingInvitesError>> GetOutgoingPendingInvites(Pid appAuthTarget);

    public abstract Task<Result<ReadOnlyCollection<Pid>, ConversationReadError>> GetIgnoredUsers();
    public abstract Task<Result<ReadOnlyCollection<Pid>, ConversationReadError>> GetIgnoredUsers(Pid appAuthTarget);

    /// <summary>The codes of the languages into which messages can be translated.</summary>
    public abstract Task<Result<IEnumerable<string>, SupportedLanguagesError>> GetSupportedLanguages();
    public abstract Task<Result<IEnumerable<string>, SupportedLanguagesError>> GetSupportedLanguages(Pid appAuthTarget);

    public abstract Task<Result<string?, UserLanguageError>> GetUserLanguage();
    public abstract Task<Result<string?, UserLanguageError>> GetUserLanguage(Pid appAuthTarget);

    public abstract Task<Result<string?, UserLanguageError>> SetUserLanguage(string? language);
    public abstract Task<Result<string?, UserLanguageError>> SetUserLanguage(string? language, Pid appAuthTarget);

    /// <summary>Says whether messages are to be translated for the player.</summary>
    public abstract Task<Result<bool, TranslationStatusError>> SetUserTranslationStatus(bool realtime);
    public abstract Task<Result<bool, TranslationStatusError>> SetUserTranslationStatus(bool realtime, Pid appAuthTarget);

    public abstract Task<Result<bool, TranslationStatusError>> GetUserTranslationStatus();
    public abstract Task<Result<bool, TranslationStatusError>> GetUserTranslationStatus(Pid appAuthTarget);
}
