/*
 * Turns calls about whole conversations into service requests and their replies into conversation
 * objects. A method first rejects a null parameter object, then gathers its checks, builds a body
 * whose optional fields pass through IfSet or IfNotEmpty, and hands both to Request, or to Execute
 * when no data is read back. Create, join, subscribe and unsubscribe share one reader for the
 * reply, and so does getting a single conversation. Each error table translates service codes into
 * the error enum of its operation.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

// Creates, reads, joins, leaves, changes and removes conversations.
public sealed partial class ConversationService
{
    /// <summary>The value of the filter "size", which is always sent in addition to the caller's page size.</summary>
    const int GET_SUBSCRIBER_MAX_COUNT = 50;

    static readonly Dictionary<string, CreateConversationError> createConversationErrors = new()
    {
        ["conversation.error.objectExists"] = CreateConversationError.ConversationAlreadyExists,
    };

    /// <summary>
    /// The keys are the shared code constants, so the same service code can become a different enum
    /// value in each operation's table. For instance, accessDenied is AccessDenied here but
    /// ReadAccessDenied when joining.
    /// </summary>
    static readonly Dictionary<string, ConversationRemoveError> conversationRemoveErrors = new()
    {
        [objectDoesNotExist] = ConversationRemoveError.ConversationDoesNotExist,
        [accessDenied] = ConversationRemoveError.AccessDenied,
    };

    static readonly Dictionary<string, JoinConversationError> joinConversationErrors = new()
    {
        [accessDenied] = JoinConversationError.ReadAccessDenied,
        ["conversation.error.userIgnored"] = JoinConversationError.UserIgnored,
    };

    static readonly Dictionary<string, SubscribedConversationsError> subscribedConversationsErrors = [];

    public override Task<Result<Conversation, CreateConversationError>> Create(CreateParameters parameters)
    {
        // This must come first, because both the checks and the body below read members of
        // parameters.
        if (!Preconditions.NotNull(parameters, "parameters")) return Refused<Conversation, CreateConversationError>();

        // Access type and time to live are passed on without a wrapper, the latter in seconds, so
        // two minutes goes out as 120. The audience is left as absent unless it is one of the two
        // known kinds.
        return Request(AuthChecks(parameters.AppAuthTarget), "/conversation/create", Body(
            ("id", IfNotEmpty(parameters.ConversationId)),
            ("meta", IfSet(parameters.MetaData)),
            ("accessType", parameters.AccessType.StringValue()),
            ("ttl", parameters.TimeToLive.TotalSeconds),
            ("audience", parameters.Audience switch { Audience.OneToOne => "1:1", Audience.OneToMany => "1:Many", _ => absent }),
            ("subscribers", IfNotEmpty(Ids(parameters.Subscribers))),
            ("permissions", IfNotEmpty(PermissionsByPlayer(parameters.Permissions))),
            ("qid", Target(parameters.AppAuthTarget))), createConversationErrors, CreateConversationFromJson);
    }

    /// <summary>
    /// Builds a nested dictionary of player id, permission name and true, so a player 7 with
    /// permissions a and b becomes 7: {a: true, b: true}. Players whose permission value yields no
    /// names are dropped, and null input gives null. The names of one player must be distinct,
    /// since ToDictionary throws on a repeated key.
    /// </summary>
    static Dictionary<string, object?>? PermissionsByPlayer(Dictionary<Pid, Permission>? permissions) => permissions?
        .Select(static entry => (Player: entry.Key.ToString(), Names: entry.Value.ListValue()))
        .Where(static entry => entry.Names.Count > 0)
        .ToDictionary(static entry => entry.Player, static entry => (object?)entry.Names.ToDictionary(static name => name, static _ => (object?)true));

    /// <summary>
    /// The reader passed along decides the result type of GetCommon. This overload passes a single
    /// id, so it uses the reader for one conversation. The conditional keeps a null parameters from
    /// being dereferenced.
    /// </summary>
    public override Task<Result<Conversation, ConversationReadError>> Get(GetParameters parameters) => Preconditions.NotNull(parameters, "parameters")
        ? GetCommon(parameters.ConversationId, parameters.FilterAttributes, parameters.FilterPids, parameters.FilterRange, CreateConversationFromJson, parameters.AppAuthTarget)
        : Refused<Conversation, ConversationReadError>();

    /// <summary>
    /// The reply is a dictionary by conversation id. An entry that is not a JSON object keeps its
    /// key and gets a null value, so callers must test the values.
    /// </summary>
    public override Task<Result<Dictionary<string, Conversation?>, ConversationReadError>> Get(
        IEnumerable<string> conversationIds, FilterAttribute filterAttributes, List<Pid>? filterPids, Range? filterRange) =>
        GetCommon(conversationIds, filterAttributes, filterPids, filterRange, CreateConversationsFromJson, null);

    public override Task<Result<Dictionary<string, Conversation?>, ConversationReadError>> Get(
        IEnumerable<string> conversationIds, FilterAttribute filterAttributes, List<Pid>? filterPids, Range? filterRange, Pid appAuthTarget) =>
        GetCommon(conversationIds, filterAttributes, filterPids, filterRange, CreateConversationsFromJson, appAuthTarget);

    /// <param name="conversationIds">One id or several. For one, the service returns a conversation, for several a dictionary of them.</param>
    Task<Result<T, ConversationReadError>> GetCommon<T>(
        object? conversationIds, FilterAttribute filterAttributes, List<Pid>? filterPids, Range? filterRange, Func<Dictionary<string, object?>, T> successResult, Pid? appAuthTarget) =>
        Request(AuthChecks(appAuthTarget), "/conversation/get", Body(
            ("ids", conversationIds),
            ("qid", Target(appAuthTarget)),
            ("filters", IfNotEmpty(Body(
                ("qids", IfNotEmpty(Ids(filterPids))),
                ("range", IfSet(filterRange?.ToDictionary())),
                ("attrs", IfNotEmpty(filterAttributes.ListValue())))))), conversationReadErrors, successResult);

    public override Task<Result<Conversation, JoinConversationError>> Join(JoinParameters parameters)
    {
        if (!Preconditions.NotNull(parameters, "parameters")) return Refused<Conversation, JoinConversationError>();

        // Gathers the id check and the auth check in one object, which Request receives together
        // with the body. AuthChecks alone would not cover the conversation id.
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(parameters.ConversationId, "parameters.conversationId");
        checks.HasUserOrInternalAuth(serviceClient, parameters.AppAuthTarget);
        // The inner filters go through IfNotEmpty one by one and then as a group, so a join
        // without filters does not carry an empty filters entry. They use the same keys as the
        // filters in GetCommon: attrs, qids and range.
        return Request(checks, "/conversation/join", Body(
            ("id", parameters.ConversationId),
            ("meta", IfSet(parameters.MetaData)),
            ("accessType", parameters.AccessType.StringValue()),
            ("ttl", parameters.TimeToLive.TotalSeconds),
            ("subscribers", IfNotEmpty(Ids(parameters.Subscribers))),
            ("filters", IfNotEmpty(Body(
                ("attrs", IfNotEmpty(parameters.JoinAttributes.ListValue())),
                ("qids", IfNotEmpty(Ids(parameters.FilterPids))),
                ("range", IfSet(parameters.FilterRange?.ToDictionary()))))),
            ("qid", Target(parameters.AppAuthTarget)),
            ("retentionPolicy", IfNotEmpty(parameters.RetentionPolicy))), joinConversationErrors, CreateConversationFromJson);
    }

    public override Task<Result<Conversation, ConversationReadError>> Subscribe(string conversationId) =>
        SubscribeAction("/conversation/subscribe", conversationId, null);

    public override Task<Result<Conversation, ConversationReadError>> Subscribe(string conversationId, Pid appAuthTarget) =>
        SubscribeAction("/conversation/subscribe", conversationId, appAuthTarget);

    public override Task<Result<Conversation, ConversationReadError>> Unsubscribe(string conversationId) =>
        SubscribeAction("/conversation/unsubscribe", conversationId, null);

    public override Task<Result<Conversation, ConversationReadError>> Unsubscribe(string conversationId, Pid appAuthTarget) =>
        SubscribeAction("/conversation/unsubscribe", conversationId, appAuthTarget);

    /// <summary>
    /// Subscribing and unsubscribing differ only in the url. Checks, body, error table and reader
    /// are the same, so a change here affects both.
    /// </summary>
    Task<Result<Conversation, ConversationReadError>> SubscribeAction(string url, string conversationId, Pid? appAuthTarget)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(conversationId, "conversationId");
        checks.HasUserOrInternalAuth(serviceClient, appAuthTarget);
        return Request(checks, url, Body(("id", conversationId), ("qid", Target(appAuthTarget))), conversationReadErrors, CreateConversationFromJson);
    }

    /// <summary>
    /// Requires internal auth, where most other calls here also accept a user's, and therefore has
    /// no overload without a target player. Execute is used because the result carries only success
    /// or an error.
    /// </summary>
    public override Task<Result<ConversationRemoveError>> RemoveConversation(string conversationId, Pid appAuthTarget)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(conversationId, "conversationId");
        checks.HasInternalAuth(serviceClient);
        return Execute(checks, "/conversation/remove", Body(("id", conversationId), ("qid", Target(appAuthTarget))), conversationRemoveErrors);
    }

    public override Task<Result<EditConversationData, ConversationReadError>> EditMeta(EditMetaParameters parameters)
    {
        if (!Preconditions.NotNull(parameters, "parameters")) return Refused<EditConversationData, ConversationReadError>();

        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(parameters.ConversationId, "parameters.ConversationId");
        checks.HasUserOrInternalAuth(serviceClient, parameters.AppAuthTarget);
        // The metadata is passed as it is, without IfSet, so null reaches the body too. The reply
        // is read into its own small data type instead of a full conversation, and a missing
        // creation or modification time becomes the current time.
        return Request(checks, "/conversation/editConversationMeta", Body(
            ("id", parameters.ConversationId),
            ("meta", parameters.MetaData),
            ("qid", Target(parameters.AppAuthTarget))), conversationReadErrors, static reply => new EditConversationData(
                CollectionsUtil.GetString(reply, "conversationID", null), AudienceOf(CollectionsUtil.GetString(reply, "audience", null)),
                TimeOrNow(reply, "creationTime"), TimeOrNow(reply, "modifiedTime")));
    }

    /// <summary>
    /// Accepts "1:1" exactly, and "1:N" or "1:Many" in any casing. The upper-casing is why the
    /// pattern says "1:MANY": the "1:Many" that Create sends matches it. Null and unknown text give
    /// Unspecified rather than an error.
    /// </summary>
    static Audience AudienceOf(string? text) =>
        text == "1:1" ? Audience.OneToOne
        : text?.ToUpperInvariant() is "1:N" or "1:MANY" ? Audience.OneToMany
        : Audience.Unspecified;

    public override Task<Result<Dictionary<string, SubscribedConversation>, SubscribedConversationsError>> GetSubscribedConversations(
        GetSubscribedConversationsParameters parameters)
    {
        // The order matters: if parameters is null, the || stops before AppAuthTarget is read. As
        // auth is settled here, Request below gets an empty set of checks.
        if (!Preconditions.NotNull(parameters, "parameters") || !AuthChecks(parameters.AppAuthTarget).IsSuccessful)
            return Refused<Dictionary<string, SubscribedConversation>, SubscribedConversationsError>();

        // The filters are not wrapped in IfNotEmpty as a group, because page number, page size and
        // size are filled in on each call.
        return Request(new(), "/conversation/getSubscribedConversations", Body(
            ("filters", Body(
                ("attrs", IfNotEmpty(parameters.FilterAttributes.ListValue())),
                ("pageNumber", parameters.PageNumber),
                ("pageSize", parameters.PageSize),
                ("size", GET_SUBSCRIBER_MAX_COUNT))),
            ("qid", Target(parameters.AppAuthTarget))), subscribedConversationsErrors, static reply =>
        {
            var conversations = new Dictionary<string, SubscribedConversation>();
            // The pattern skips elements without a conversation id, which could not serve as a
            // key. If an id occurs twice, the later element replaces the earlier one.
            foreach (var element in CollectionsUtil.GetListOrDefault<Dictionary<string, object?>>(reply, "info"))
                if (CreateSubscribedConversationFromJson(element) is { ConversationId: { } id } conversation) conversations[id] = conversation;
            return conversations;
        });
    }
}
