/*
 * Converts the loosely typed dictionaries of service replies into conversations, messages,
 * invitations and simple values. The larger readers are built from small ones: a conversation
 * reads its messages through DictToMessages, which calls JsonToMessage for each entry, and the
 * helpers at the end turn single fields into players and times. Readers that depend on who is
 * signed in, such as those for unread counts and languages, use the session of serviceClient and
 * so cannot be static.
 */
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

// Reads the responses of the service. Missing values get a default, and invalid entries are skipped.
public sealed partial class ConversationService
{
    Conversation CreateConversationFromJson(Dictionary<string, object?> dict)
    {
        if (!Preconditions.NotNull(dict, "dict")) return null!;

        var messages = DictToMessages(CollectionsUtil.GetDictionaryOrDefault(dict, "messages"))!;
        // The messages must be read first, because the id of the last one is the fallback for the
        // other players' count. Last means last in the order of the reply's dictionary, as nothing
        // is sorted here. Without messages the fallback is 0.
        var (own, others) = CountUnread(CollectionsUtil.GetDictionaryOrDefault(dict, "unread"), messages.Count > 0 ? messages[^1].MessageId : 0);
        var subscribers = new Dictionary<Pid, DateTime>();
        // TryAdd keeps the first time if two keys give the same player, where Add would throw.
        CollectionsUtil.SafeForEach<double>(CollectionsUtil.GetDictionaryOrDefault(dict, "subscribers"),
            (player, time) => subscribers.TryAdd(new(player), TimeUtil.TimestampToDateTime(time)));
        return new(
            CollectionsUtil.GetString(dict, "conversationID", null), (Snid)CollectionsUtil.GetInt(dict, "snid", 0), CollectionsUtil.GetString(dict, "gameID", null),
            subscribers, PlayerOf(dict, "creator"), TimeOf(dict, "creationTime", 0), messages, TimeOf(dict, "modifiedTime", 0),
            own, others, CollectionsUtil.GetDictionaryOrDefault(dict, "meta"));
    }

    /// <summary>Returns how many messages the signed-in player has not read, and the highest such number among the other players.</summary>
    /// <param name="unread">The numbers of unread messages, by player id.</param>
    /// <param name="lastMessageId">The result for the other players if none of their numbers is known.</param>
    (long Own, long Others) CountUnread(Dictionary<string, object?> unread, long lastMessageId)
    {
        var ownId = serviceClient.Session?.PlayerId.ToString();   // null if the application itself is signed in
        // The -1 marks that no other player's number has been seen yet, which keeps a real 0
        // distinct from no data.
        long own = 0, others = -1;
        foreach (var (player, value) in unread)
        {
            // Going through invariant text accepts a number whatever type it was parsed as. Null
            // and text that is not a whole number, such as "2.5", are skipped.
            if (value is null || !long.TryParse(StringUtil.ToStringInvariant(value), NumberStyles.Integer, CultureInfo.InvariantCulture, out var count)) continue;
            if (player == ownId) own = count;
            else others = Math.Max(others, count);
        }
        // With player 7 signed in and counts of 2 for player 7, 5 for player 8 and 3 for player 9,
        // the result is (2, 5). With only player 7's count and a last message id of 40, it is (2,
        // 40). Without a session all players count as others and the own number stays 0.
        return (own, others >= 0 ? others : lastMessageId);
    }

    Dictionary<string, Conversation?> CreateConversationsFromJson(Dictionary<string, object?> json) =>
        CollectionsUtil.MapValues(json, value => value is Dictionary<string, object?> conversation ? CreateConversationFromJson(conversation) : null);

    /// <summary>
    /// Takes the first readable message of the reply, or null if there is none.
    /// </summary>
    static Message? CreateMessageFromJson(Dictionary<string, object?> json) => DictToMessages(CollectionsUtil.GetDictionaryOrDefault(json, "messages"))!.FirstOrDefault();

    static List<Message>? DictToMessages(Dictionary<string, object?>? dict)
    {
        if (dict is null) return null;

        var messages = new List<Message>(dict.Count);
        foreach (var (key, value) in dict)
        {
            // The message id is the dictionary key, not a field of the message. A key that is not
            // a whole number is logged and skipped, while a value that is not an object is skipped
            // without a log entry.
            if (!long.TryParse(key, NumberStyles.Integer, CultureInfo.InvariantCulture, out var id))
                Log<ConversationService>.Warn("Message ID could not be parsed in dictionary key.  Skipping message.  Value: {0}", key);
            else if (value is Dictionary<string, object?> message) messages.Add(JsonToMessage(id, message, 0));
        }
        return messages;
    }

    /// <summary>
    /// The default creation time is a raw timestamp and applies only when the message has none of
    /// its own.
    /// </summary>
    static Message JsonToMessage(long messageId, Dictionary<string, object?> json, double creationTimeDefault) => new(
        messageId, PlayerOf(json, "qid"), TimeOf(json, "creationTime", creationTimeDefault), CollectionsUtil.GetString(json, "text", null),
        CollectionsUtil.GetDictionaryOrDefault(json, "meta"), VisibilityOf(CollectionsUtil.GetString(json, "visibility", null)),
        CollectionsUtil.GetString(json, "language", null), TranslationsOf(json));

    static MessageVisibility? VisibilityOf(string? text)
    {
        if (text is null) return null;
        // Unknown or empty text throws and ends as null, so one odd value does not lose the whole
        // message. Enum.Parse also accepts numeric text, even for a number without a named member.
        try { return Enum.Parse<MessageVisibility>(text, ignoreCase: true); }
        catch (Exception e)
        {
            Log<ConversationService>.Warn(e, "Exception when trying to parse message visibility.  Value: {0}.  Will proceed assuming it's not set.", text);
            return null;
        }
    }

    /// <summary>Returns the translations of a message by language code, or null if there are none.</summary>
    internal static Dictionary<string, string>? TranslationsOf(Dictionary<string, object?> message)
    {
        var found = CollectionsUtil.GetDictionaryOrDefault(message, "translations");
        if (found.Count == 0) return null;

        // If all the texts are null, the result is an empty dictionary, because null is returned
        // only when there are no entries at all.
        var translations = new Dictionary<string, string>();
        foreach (var (language, text) in found)
        {
            if (text is null) Log<ConversationService>.Info("The translation value for language {0} is null. Ignoring.", language);
            else translations[language] = StringUtil.ToStringInvariant(text);
        }
        return translations;
    }

    static SubscribedConversation CreateSubscribedConversationFromJson(Dictionary<string, object?> elem)
    {
        var lastMessage = CollectionsUtil.GetDictionaryOrDefault(elem, "lastMessage");
        // An unread count of -1 means that the reply had none. A message object is created even
        // without a lastMessage entry, then with id 0. If the message has no creation time, the
        // conversation's modification time takes its place.
        return new(
            CollectionsUtil.GetString(elem, "convId", null), TimeOf(elem, "creationTime", 0), TimeOf(elem, "modifiedTime", 0), CollectionsUtil.GetInt(elem, "unreadMsgCount", -1),
            JsonToMessage(CollectionsUtil.GetLong(lastMessage, "messageID", 0), lastMessage, CollectionsUtil.GetDouble(elem, "modifiedTime", 0)),
            PlayersOf(elem, "subscribers"), CollectionsUtil.GetDictionary(elem, "meta", null));
    }

    static List<IncomingInvitation> CreateIncomingInvitationsFromJson(Dictionary<string, object?> dict) =>
        InvitationsOf(dict, static (conversation, player, time) => new IncomingInvitation(conversation, player, time));

    static List<OutgoingInvitation> CreateOutgoingInvitationsFromJson(Dictionary<string, object?> dict) =>
        InvitationsOf(dict, static (conversation, player, time) => new OutgoingInvitation(conversation, player, time));

    /// <summary>
    /// The reply nests player ids and times under each conversation id. One conversation with two
    /// players therefore gives two invitations, and the create function decides whether they are
    /// incoming or outgoing.
    /// </summary>
    static List<T> InvitationsOf<T>(Dictionary<string, object?> dict, Func<string, Pid, DateTime, T> create)
    {
        var invitations = new List<T>();
        CollectionsUtil.SafeForEach<Dictionary<string, object?>>(CollectionsUtil.GetDictionaryOrDefault(dict, "pendingInvites"), (conversation, players) =>
            CollectionsUtil.SafeForEach<double>(players, (player, time) => invitations.Add(create(conversation, new(player), TimeUtil.TimestampToDateTime(time)))));
        return invitations;
    }

    /// <summary>
    /// The set removes players listed more than once, which PlayersOf keeps.
    /// </summary>
    static HashSet<Pid> GetPidSet(Dictionary<string, object?> json, string key) => [.. PlayersOf(json, key)];

    static ConversationRemoveUsersData ConversationRemoveUsersDataFromJson(Dictionary<string, object?> dict) =>
        new(CollectionsUtil.GetString(dict, "conversationID", null), PlayersOf(dict, "removedQIDs"));

    static IEnumerable<string> GetSupportedLanguagesFromJson(Dictionary<string, object?> dict) => dict.Keys.ToHashSet();

    /// <summary>
    /// With player 7 signed in, the language is read from the entry with key "7", and without a
    /// session from the first entry. An empty reply or a missing entry gives null.
    /// </summary>
    string? GetUserLanguageFromJson(Dictionary<string, object?> dict) => CollectionsUtil.GetString(OwnEntry(dict), "language", null);

    bool GetTranslationStatusFromJson(Dictionary<string, object?> dict) => CollectionsUtil.GetBool(OwnEntry(dict), "translationEnabled", false);

    /// <summary>Returns the entry of the signed-in player or, if only the application is signed in, the first entry.</summary>
    Dictionary<string, object?> OwnEntry(Dictionary<string, object?> dict) =>
        (serviceClient.Session?.PlayerId.ToString() ?? dict.Keys.FirstOrDefault()) is { } key ? CollectionsUtil.GetDictionaryOrDefault(dict, key) : [];

    // ---- Values ----

    static Pid PlayerOf(Dictionary<string, object?> json, string key) => CollectionsUtil.GetString(json, key, null) is { Length: > 0 } id ? new(id) : default;

    /// <summary>
    /// OfType drops null elements. Ids may arrive as numbers or text, and the invariant conversion
    /// gives both the same form, so 123 and "123" yield the same player id.
    /// </summary>
    static List<Pid> PlayersOf(Dictionary<string, object?> json, string key) =>
        [.. CollectionsUtil.GetListOrDefault<object?>(json, key).OfType<object>().Select(static id => new Pid(StringUtil.ToStringInvariant(id)))];

    static DateTime TimeOf(Dictionary<string, object?> json, string key, double defaultValue) => TimeUtil.TimestampToDateTime(CollectionsUtil.GetDouble(json, key, defaultValue));

    /// <summary>
    /// The current time is passed as a raw timestamp so that it takes the same conversion as a time
    /// from the reply.
    /// </summary>
    internal static DateTime TimeOrNow(Dictionary<string, object?> json, string key) => TimeOf(json, key, TimeUtil.CurrentTimestampDouble());
}
