using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;
using Tallowmere.Backend.Parley;

namespace Tallowmere.Backend.Conversations;

/// <summary>A conversation, as seen by the player for whom a request acts.</summary>
sealed class Conversation
{
    /// <summary>The message type under which clients expect the notifications of all conversations.</summary>
    const string PushedType = "conversation";

    readonly Call call;
    readonly long app;
    readonly long me;
    readonly string access;

    Conversation(Call call, Sender sender, string id, long key, long creator, string access)
    {
        this.call = call;
        app = sender.App;
        me = sender.Player;
        Id = id;
        Key = key;
        Creator = creator;
        this.access = access;
    }

    public string Id { get; }

    /// <summary>The conversation's primary key in the database.</summary>
    public long Key { get; }

    public long Creator { get; }

    /// <summary>Returns the conversation that a request names, or refuses the request if it does not exist.</summary>
    public static Conversation RequireExisting(Call call, Sender sender) => Find(call, sender, call.Json.Text("id")) ?? throw Refusals.NoConversation;

    /// <summary>Returns a conversation that has not expired; null if there is none.</summary>
    public static Conversation? Find(Call call, Sender sender, string? id) => call.Data.First(
        $"SELECT key, creator, access FROM conversations WHERE app = {sender.App} AND id = {id} AND expires > {call.Now}",
        row => new Conversation(call, sender, id!, row.GetInt64(0), row.GetInt64(1), row.GetString(2)));

    // ---- Participants ----

    public List<long> Subscribers => [.. Readers.Select(reader => reader.Player)];

    public bool IsSubscribed(long player) =>
        call.Data.Number($"SELECT subscribed FROM conversation_players WHERE conversation = {Key} AND player = {player}") != null;

    public bool IsBlocked(long player) =>
        call.Data.Number($"SELECT 1 FROM conversation_players WHERE conversation = {Key} AND player = {player} AND blocked = 1") != null;

    /// <summary>The player who has invited another one; null without an invitation.</summary>
    public long? InviterOf(long player) =>
        call.Data.Number($"SELECT sender FROM invitations WHERE conversation = {Key} AND receiver = {player}");

    public void Subscribe(long player)
    {
        call.Data.Run($"DELETE FROM invitations WHERE conversation = {Key} AND receiver = {player}");
        call.Data.Run($"""
            INSERT INTO conversation_players(conversation, player, subscribed) VALUES ({Key}, {player}, {call.Now})
            ON CONFLICT(conversation, player) DO UPDATE SET subscribed = excluded.subscribed
            """);
    }

    /// <summary>Subscribes players who are neither subscribed nor blocked. Notifies all subscribers, and players who were added by somebody else.</summary>
    public void SubscribeNew(IEnumerable<long> players)
    {
        foreach (var player in players.Where(player => !IsSubscribed(player) && !IsBlocked(player)))
        {
            Notify([.. Subscribers, player], "joinConversation", actor: player);
            Subscribe(player);
        }
    }

    public void Unsubscribe(long player) =>
        call.Data.Run($"UPDATE conversation_players SET subscribed = NULL WHERE conversation = {Key} AND player = {player}");

    // ---- Permissions ----

    /// <summary>
    /// Whether the player can read the conversation. A private one is open to subscribers and invited players, any other to all who are not
    /// blocked.
    /// </summary>
    public bool IsOpen => !IsBlocked(me) && (access != "private" || IsSubscribed(me) || InviterOf(me) != null);

    public Conversation RequireReading() => IsOpen ? this : throw Refusals.Denied("read");

    /// <summary>
    /// Refuses the request if the player may not write. Permissions are set when the conversation is created; without any, all players may
    /// write.
    /// </summary>
    public Conversation RequireWriting() => RequireReading().Require("write", otherwise: me == Creator || !HasPermissions);

    /// <summary>Refuses the request if the player may not remove others. The creator may, and players with that permission.</summary>
    public Conversation RequireRevoking() => RequireReading().Require("revoke", otherwise: me == Creator);

    /// <summary>Refuses the request if the player is not subscribed, because only subscribers can invite others.</summary>
    public Conversation RequireSubscription() => RequireReading().IsSubscribed(me) ? this : throw Refusals.Denied("grant");

    bool HasPermissions => call.Data.Number($"SELECT 1 FROM conversation_players WHERE conversation = {Key} AND permissions IS NOT NULL") != null;

    /// <param name="permission">The required permission.</param>
    /// <param name="otherwise">Whether players without permissions of their own may do it.</param>
    Conversation Require(string permission, bool otherwise)
    {
        var given = call.Data.First(
            $"SELECT permissions FROM conversation_players WHERE conversation = {Key} AND player = {me} AND permissions IS NOT NULL",
            row => row.GetString(0));
        return given?.Split(' ').Contains(permission) ?? otherwise ? this : throw Refusals.Denied(permission);
    }

    // ---- Notifications ----

    /// <summary>Pushes a notification to players, except for the one who has caused it.</summary>
    /// <param name="actor">The player whom the notification concerns; null for the one who has caused it.</param>
    public void Notify(IEnumerable<long> players, string type, JsonObject? more = null, long? actor = null)
    {
        var news = new JsonObject { ["type"] = type, ["conversationID"] = Id, ["actor"] = (actor ?? me).ToString(CultureInfo.InvariantCulture), ["timestamp"] = call.Now };
        foreach (var (name, value) in more ?? [])
            news[name] = value?.DeepClone();

        var meant = players.Where(player => player != me).ToHashSet();
        call.Push(session => meant.Contains(session.Player), new PushedText(PushedType, news.ToJsonString()));
    }

    // ---- Content ----

    /// <summary>The conversation as JSON, with the parts that the request asks for.</summary>
    public JsonObject Describe()
    {
        var filters = new Filters(call.Json.Object("filters"));
        var readers = Readers.FindAll(reader => filters.IncludesPlayer(reader.Player));
        var json = Times("conversationID");
        json["snid"] = JsonValue.Create(call.Header("network-id")).Number() ?? 0;
        json["gameID"] = app.ToString(CultureInfo.InvariantCulture);
        if (filters.Includes("creator"))
            json["creator"] = Creator.ToString(CultureInfo.InvariantCulture);

        if (filters.Includes("meta"))
            json["meta"] = Meta;

        if (filters.Includes("subscribers"))
            json["subscribers"] = new JsonObject(readers.Select(reader => KeyValuePair.Create(reader.Player.ToString(CultureInfo.InvariantCulture), (JsonNode?)reader.Subscribed)));

        if (filters.Includes("unread"))
            json["unread"] = new JsonObject(readers.Select(reader => KeyValuePair.Create(reader.Player.ToString(CultureInfo.InvariantCulture), (JsonNode?)reader.Unread)));

        if (filters.Includes("messages"))
        {
            var (begin, end, limit) = filters.Range;
            var newest = call.Data.All(
                $"SELECT id, player FROM messages WHERE conversation = {Key} AND id BETWEEN {begin} AND {end} ORDER BY id DESC LIMIT {limit}",
                row => (Id: row.GetInt64(0), Author: row.GetInt64(1)));
            json["messages"] = new JsonObject(newest.Where(message => filters.IncludesPlayer(message.Author)).Reverse()
                .Select(message => KeyValuePair.Create(message.Id.ToString(CultureInfo.InvariantCulture), (JsonNode?)Message(message.Id))));
        }

        return json;
    }

    /// <summary>The conversation as an entry in a list.</summary>
    public JsonObject Summarize(Filters filters)
    {
        var readers = Readers;
        var json = Times("convId");
        if (filters.Includes("unread"))
            json["unreadMsgCount"] = readers.Find(reader => reader.Player == me)?.Unread;

        if (filters.Includes("subscribers"))
            json["subscribers"] = new JsonArray([.. readers.Select(reader => JsonValue.Create(reader.Player.ToString(CultureInfo.InvariantCulture)))]);

        if (filters.Includes("meta"))
            json["meta"] = Meta;

        if (filters.Includes("lastMessage") && call.Data.Number($"SELECT max(id) FROM messages WHERE conversation = {Key}") is { } last)
        {
            json["lastMessage"] = Message(last);
            json["lastMessage"]!["messageID"] = last;
        }

        return json;
    }

    /// <summary>Returns a message, with the reason if it should be hidden from the player; null if it does not exist.</summary>
    public JsonObject? Message(long id) => call.Data.First(
        $"""
        SELECT player, time, text, meta, language, CASE
            WHEN EXISTS (SELECT 1 FROM conversation_players AS author WHERE conversation = {Key} AND author.player = messages.player AND blocked = 1) THEN 'userBlocked'
            WHEN EXISTS (SELECT 1 FROM hidden_players WHERE conversation = {Key} AND hidden_players.player = {me} AND other = messages.player) THEN 'userHidden'
            WHEN EXISTS (SELECT 1 FROM ignored_players WHERE ignored_players.player = {me} AND other = messages.player) THEN 'userIgnored'
            END
        FROM messages WHERE conversation = {Key} AND id = {id}
        """,
        row =>
        {
            var message = new JsonObject { ["qid"] = row.GetInt64(0).ToString(CultureInfo.InvariantCulture), ["creationTime"] = row.GetInt64(1), ["text"] = row[2] as string };
            if (row[3] is string meta)
                message["meta"] = JsonNode.Parse(meta);

            if (row[4] is string language)
                message["language"] = language;

            if (row[5] is string visibility)
                message["visibility"] = visibility;

            return message;
        });

    JsonObject Times(string nameOfId) => call.Data.First($"SELECT audience, created, modified FROM conversations WHERE key = {Key}", row => new JsonObject
    {
        [nameOfId] = Id,
        ["audience"] = row[0] as string,
        ["creationTime"] = row.GetInt64(1),
        ["modifiedTime"] = row.GetInt64(2),
    })!;

    JsonNode? Meta => call.Data.First($"SELECT meta FROM conversations WHERE key = {Key} AND meta IS NOT NULL", row => JsonNode.Parse(row.GetString(0))!);

    /// <summary>The subscribers who are not blocked, when they subscribed, and how many messages of others they have not read.</summary>
    List<Reader> Readers => call.Data.All(
        $"""
        SELECT player, subscribed, (SELECT count(*) FROM messages WHERE conversation = {Key} AND id > reader.read AND player <> reader.player)
        FROM conversation_players AS reader WHERE conversation = {Key} AND subscribed IS NOT NULL AND blocked = 0 ORDER BY subscribed, player
        """,
        row => new Reader(row.GetInt64(0), row.GetInt64(1), row.GetInt64(2)));

    sealed record Reader(long Player, long Subscribed, long Unread);
}
