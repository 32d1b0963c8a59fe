/*
 * Runs conversations between the players of an app: it defines the tables, maps the routes to
 * handlers, and creates, joins, lists, edits and deletes conversations. A typical handler finds
 * the Sender and then the Conversation, checks what the caller may do with a Require method,
 * changes rows through call.Data, informs players with Notify and answers in JSON. Create and Join
 * share Begin, which also clears expired conversations. The helpers at the end limit the length of
 * requests, reduce ids to known players and tell who ignores whom; the handlers for messages,
 * invitations and players depend on them too.
 */
using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Conversations;

/// <summary>
/// Conversations between players. Every change is pushed to the other participants over the real-time channel. Messages are neither translated
/// nor censored.
/// </summary>
sealed partial class ConversationService : Service
{
    /// <summary>
    /// The lifetime of a conversation whose request has no readable "ttl": 30 days, or 2,592,000
    /// seconds.
    /// </summary>
    const int DefaultSeconds = 30 * 24 * 60 * 60;

    /// <summary>
    /// The greatest length of a request, in characters. Its texts are pushed to other players, whose clients disconnect when a line is too long.
    /// </summary>
    const int LongestRequest = 100_000;

    /// <summary>
    /// Both the upper limit of "pageSize" and its default.
    /// </summary>
    const int LargestPage = 50;

    /// <summary>
    /// Rows that belong to a conversation are deleted with it through ON DELETE CASCADE, so Remove
    /// and Begin delete only the conversation itself; SQLite does this only while foreign keys are
    /// enabled on the connection. A row in conversation_players does not mean membership: it may
    /// exist only for a block or for permissions, and "subscribed" is NULL for players who are not
    /// subscribed. "expires" is REAL because a lifetime may have a fraction. An existing table is
    /// left as it is, so a column added here does not reach it.
    /// </summary>
    public override string Tables => """
        CREATE TABLE IF NOT EXISTS conversations(
            key INTEGER PRIMARY KEY,
            app INTEGER NOT NULL,
            id TEXT NOT NULL,
            creator INTEGER NOT NULL REFERENCES players,
            access TEXT NOT NULL,
            audience TEXT,
            meta TEXT,
            created INTEGER NOT NULL,
            modified INTEGER NOT NULL,
            expires REAL NOT NULL,
            last_message INTEGER NOT NULL DEFAULT 0,
            UNIQUE(app, id));
        CREATE TABLE IF NOT EXISTS conversation_players(
            conversation INTEGER NOT NULL REFERENCES conversations ON DELETE CASCADE,
            player INTEGER NOT NULL REFERENCES players,
            subscribed INTEGER,
            read INTEGER NOT NULL DEFAULT 0,
            permissions TEXT,
            blocked INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY(conversation, player)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS messages(
            conversation INTEGER NOT NULL REFERENCES conversations ON DELETE CASCADE,
            id INTEGER NOT NULL,
            player INTEGER NOT NULL REFERENCES players,
            time INTEGER NOT NULL,
            text TEXT,
            language TEXT,
            meta TEXT,
            PRIMARY KEY(conversation, id)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS invitations(
            conversation INTEGER NOT NULL REFERENCES conversations ON DELETE CASCADE,
            receiver INTEGER NOT NULL REFERENCES players,
            sender INTEGER NOT NULL REFERENCES players,
            time INTEGER NOT NULL,
            PRIMARY KEY(conversation, receiver)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS hidden_players(
            conversation INTEGER NOT NULL REFERENCES conversations ON DELETE CASCADE,
            player INTEGER NOT NULL REFERENCES players,
            other INTEGER NOT NULL REFERENCES players,
            PRIMARY KEY(conversation, player, other)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS ignored_players(
            player INTEGER NOT NULL REFERENCES players,
            other INTEGER NOT NULL REFERENCES players,
            time INTEGER NOT NULL,
            PRIMARY KEY(player, other)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS player_languages(
            player INTEGER PRIMARY KEY REFERENCES players,
            language TEXT,
            translated INTEGER NOT NULL DEFAULT 0);
        """;

    /// <summary>
    /// A handler can be reached only through its entry here. Where two routes share a handler, a
    /// lambda fixes the argument that tells them apart.
    /// </summary>
    public override Route[] Routes =>
    [
        new("POST", "conversation/create", Create),
        new("POST", "conversation/get", Get),
        new("POST", "conversation/join", Join),
        new("POST", "conversation/subscribe", Subscribe),
        new("POST", "conversation/unsubscribe", Unsubscribe),
        new("POST", "conversation/remove", Remove),
        new("POST", "conversation/editConversationMeta", EditMeta),
        new("POST", "conversation/getSubscribedConversations", List),
        new("POST", "conversation/message", Write),
        new("POST", "conversation/removeMessage", RemoveMessage),
        new("POST", "conversation/editMessage", EditMessage),
        new("POST", "conversation/reportMessage", ReportMessage),
        new("POST", "conversation/markRead", MarkRead),
        new("POST", "conversation/hideUsers", HideUsers),
        new("POST", "conversation/showUsers", ShowUsers),
        new("POST", "conversation/blockUsers", call => Block(call, blocked: true)),
        new("POST", "conversation/unblockUsers", call => Block(call, blocked: false)),
        new("POST", "conversation/removePlayers", RemovePlayers),
        new("POST", "conversation/reportUsers", ReportUsers),
        new("POST", "conversation/ignoreUsers", IgnoreUsers),
        new("POST", "conversation/acknowledgeUsers", AcknowledgeUsers),
        new("POST", "conversation/invite", Invite),
        new("POST", "conversation/cancelInvite", CancelInvite),
        new("POST", "conversation/accept", Accept),
        new("POST", "conversation/decline", Decline),
        new("POST", "conversation/getIncomingPendingInvites", call => PendingInvites(call, incoming: true)),
        new("POST", "conversation/getOutgoingPendingInvites", call => PendingInvites(call, incoming: false)),
        new("POST", "conversation/listSupportedLanguages", Languages),
        new("POST", "conversation/getUserLanguage", Language),
        new("POST", "conversation/setUserLanguage", SetLanguage),
        new("POST", "conversation/getUserTranslationStatus", Translation),
        new("POST", "conversation/setUserTranslationStatus", SetTranslation),
    ];

    static Answer Create(Call call)
    {
        var sender = Sender.Of(call);
        // A missing or empty id is replaced by a new token; the caller learns it from the answer.
        var id = call.Json.Text("id") is { Length: > 0 } wanted ? wanted : Secrets.NewToken();
        if (Conversation.Find(call, sender, id) != null)
            throw Refusals.Exists;

        var conversation = Begin(call, sender, id);
        // The keys of "permissions" are player ids. Without that object, the loop does not run.
        foreach (var (player, permissions) in call.Json.Object("permissions") ?? [])
        {
            // Known serves as a test here: for one id it returns that player or nothing, so the
            // body runs at most once, and ids from another app are skipped.
            foreach (var known in Known(call, sender, [JsonValue.Create(player)]))
            {
                // Only the names of the permissions are kept, separated by spaces; their values
                // are not looked at. For example, {"7": {"a": 1, "b": 0}} stores "a b" for player
                // 7. A value that is not an object stores an empty text, not NULL.
                var given = string.Join(' ', (permissions as JsonObject ?? []).Select(permission => permission.Key));
                // Begin has already added rows for the sender and the subscribers, so a conflict
                // is normal. Only the permissions are then replaced, and the subscription stays.
                call.Data.Run($"""
                    INSERT INTO conversation_players(conversation, player, permissions) VALUES ({conversation.Key}, {known}, {given})
                    ON CONFLICT(conversation, player) DO UPDATE SET permissions = excluded.permissions
                    """);
            }
        }

        return Answer.Json(conversation.Describe());
    }

    /// <summary>Creates a conversation, and subscribes the player and the players whom the request names.</summary>
    static Conversation Begin(Call call, Sender sender, string id)
    {
        // The length is checked before anything is written, so a refused request leaves no
        // conversation behind.
        var json = ContentOf(call);
        // Parsed independently of the server's culture, so "90.5" is ninety and a half seconds
        // everywhere. A text that cannot be parsed gives the default and not an error.
        var seconds = double.TryParse(json.Text("ttl"), CultureInfo.InvariantCulture, out var given) ? given : DefaultSeconds;
        // TryParse accepts the text "NaN", from which no time of expiry can be calculated.
        if (double.IsNaN(seconds))
            throw Refusals.BadInput("\"ttl\" is not a number.");

        // This must come before the INSERT: an expired conversation with the same app and id would
        // still violate the UNIQUE constraint. Queries such as those in List and PendingInvites do
        // not delete expired rows but filter them out.
        call.Data.Run($"DELETE FROM conversations WHERE expires <= {call.Now}");
        call.Data.Run($"""
            INSERT INTO conversations(app, id, creator, access, audience, meta, created, modified, expires)
            VALUES ({sender.App}, {id}, {sender.Player}, {json.Text("accessType") ?? "public"}, {json.Text("audience")}, {Meta(json)},
                {call.Now}, {call.Now}, {call.Now + seconds})
            """);
        // With a "ttl" of zero or less, the conversation has already expired and is not found: at
        // time 1000, a "ttl" of -5 gives 995.
        var conversation = Conversation.Find(call, sender, id) ?? throw Refusals.BadInput("The conversation would expire at once.");
        // The sender is subscribed along with the others, but only the others are told of the new
        // conversation. Named has already left out players who ignore the sender.
        var others = Named(call, sender, "subscribers");
        foreach (var player in others.Prepend(sender.Player))
            conversation.Subscribe(player);

        conversation.Notify(others, "create");
        return conversation;
    }

    /// <summary>Returns one conversation, or several by their ids. Of several, those that the player cannot read are left out.</summary>
    static Answer Get(Call call)
    {
        var sender = Sender.Of(call);
        // The form of "ids" decides the form of the answer. A single id returns the description
        // itself, or a refusal if the conversation is missing or may not be read; an array returns
        // an object with the descriptions by id.
        if (call.Json["ids"] is not JsonArray ids)
            return Answer.Json((Conversation.Find(call, sender, call.Json.Text("ids")) ?? throw Refusals.NoConversation).RequireReading().Describe());

        // Repeated ids are removed first because each may occur only once as a key of the answer.
        // OfType drops the conversations that were not found.
        var conversations = ids.Select(id => id.Text()).Distinct().Select(id => Conversation.Find(call, sender, id)).OfType<Conversation>().Where(conversation => conversation.IsOpen);
        return Answer.Json(new JsonObject(conversations.Select(conversation => KeyValuePair.Create(conversation.Id, (JsonNode?)conversation.Describe()))));
    }

    /// <summary>Subscribes to a conversation, which is created if it does not exist.</summary>
    static Answer Join(Call call)
    {
        var sender = Sender.Of(call);
        var id = call.Json.RequireText("id");
        // A new conversation needs none of the checks below, since the caller becomes its creator
        // and Begin subscribes them.
        if (Conversation.Find(call, sender, id) is not { } conversation)
            return Answer.Json(Begin(call, sender, id).Describe());

        // The creator's list decides here: whoever the creator ignores cannot join, even if they
        // may read the conversation.
        if (Ignores(call, conversation.Creator, sender.Player))
            throw Refusals.Ignored;

        // RequireReading comes first in the chain, so nobody is subscribed if the caller may not
        // read. The caller can bring others along, except those who ignore them.
        conversation.RequireReading().SubscribeNew([sender.Player, .. Named(call, sender, "subscribers")]);
        return Answer.Json(conversation.Describe());
    }

    static Answer Subscribe(Call call)
    {
        var sender = Sender.Of(call);
        var conversation = Conversation.RequireExisting(call, sender).RequireReading();
        conversation.SubscribeNew([sender.Player]);
        return Answer.Json(conversation.Describe());
    }

    static Answer Unsubscribe(Call call)
    {
        var sender = Sender.Of(call);
        var conversation = Conversation.RequireExisting(call, sender).RequireReading();
        // Leaving a conversation without being subscribed is no error: nothing is sent, and the
        // answer is the same description.
        if (conversation.IsSubscribed(sender.Player))
        {
            // Sent before the player is unsubscribed, so that they are still among the subscribers
            // and receive it as well.
            conversation.Notify(conversation.Subscribers, "leaveConversation");
            conversation.Unsubscribe(sender.Player);
        }

        return Answer.Json(conversation.Describe());
    }

    static Answer Remove(Call call)
    {
        Sender.RequireApp(call);
        var conversation = Conversation.RequireExisting(call, Sender.Of(call));
        // The subscriptions are deleted along with the conversation, so the subscribers must be
        // notified first.
        conversation.Notify(conversation.Subscribers, "delete");
        call.Data.Run($"DELETE FROM conversations WHERE key = {conversation.Key}");
        return Done;
    }

    static Answer EditMeta(Call call)
    {
        var conversation = Conversation.RequireExisting(call, Sender.Of(call)).RequireWriting();
        // The meta data is replaced as a whole, not merged; a request without "meta" clears it.
        // The new time moves the conversation to the front of List.
        call.Data.Run($"UPDATE conversations SET meta = {Meta(ContentOf(call))}, modified = {call.Now} WHERE key = {conversation.Key}");
        // The node still belongs to the request, and a JSON node can have only one parent, so a
        // clone is sent.
        conversation.Notify(conversation.Subscribers, "editConversation", new JsonObject { ["meta"] = call.Json["meta"]?.DeepClone() });
        return Answer.Json(conversation.Describe());
    }

    /// <summary>Returns the player's conversations page by page, beginning with the last changed one.</summary>
    static Answer List(Call call)
    {
        var sender = Sender.Of(call);
        var json = call.Json.Object("filters") ?? [];
        // A missing size gives 50, and others are brought into the range from 1 to 50: 0 becomes
        // 1, and 200 becomes 50.
        var size = Math.Clamp(json.Number("pageSize") ?? LargestPage, 1, LargestPage);
        // Pages count from 0, and a negative number counts as 0: page 2 with a size of 20 skips 40
        // rows. Sorting by key as well gives conversations changed at the same time a fixed order,
        // so that a page does not repeat or miss any of them.
        var ids = call.Data.All($"""
            SELECT id FROM conversations JOIN conversation_players ON conversation = key
            WHERE app = {sender.App} AND player = {sender.Player} AND subscribed IS NOT NULL AND blocked = 0 AND expires > {call.Now}
            ORDER BY modified DESC, key DESC LIMIT {size} OFFSET {Math.Max(0, json.Number("pageNumber") ?? 0) * size}
            """, row => row.GetString(0));
        // The same filters apply to each summary on the page. The query has already selected by
        // app and expiry, so Find is expected to return every id, and the array keeps the order of
        // the query.
        var filters = new Filters(json);
        return Answer.Json(new JsonObject { ["info"] = new JsonArray([.. ids.Select(id => Conversation.Find(call, sender, id)!.Summarize(filters))]) });
    }

    // ---- Requests ----

    static Answer Done => Answer.Json(new JsonObject());

    /// <summary>Returns the content of a request, or refuses it if it is too long.</summary>
    static JsonObject ContentOf(Call call) => call.Json.ToJsonString().Length <= LongestRequest ? call.Json : throw Refusals.BadInput("That is too long.");

    /// <summary>
    /// Meta data is stored as JSON text. Null, for a request without it, becomes NULL in the table.
    /// </summary>
    static string? Meta(JsonObject json) => json.Object("meta")?.ToJsonString();

    /// <summary>The players whom a request names under a key, without those who ignore the requesting player.</summary>
    static List<long> Named(Call call, Sender sender, string key) =>
        Known(call, sender, call.Json[key] as JsonArray ?? []).FindAll(player => !Ignores(call, player, sender.Player));

    /// <summary>Selects the ids that belong to players of the same app.</summary>
    static List<long> Known(Call call, Sender sender, IEnumerable<JsonNode?> ids) =>
    [
        .. ids.Select(id => id.Number()).OfType<long>().Distinct()
            .Where(player => call.Data.Number($"SELECT 1 FROM players WHERE id = {player} AND app = {sender.App}") != null),
    ];

    /// <summary>
    /// The order of the arguments matters, because ignoring goes one way: with 5 and 7, this asks
    /// whether 5 ignores 7, not the reverse.
    /// </summary>
    static bool Ignores(Call call, long player, long other) =>
        call.Data.Number($"SELECT 1 FROM ignored_players WHERE player = {player} AND other = {other}") != null;
}
