using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;
using Tallowmere.Backend.Parley;

namespace Tallowmere.Backend.Conversations;

/// <summary>One conversation, as the player finds it for whom a request acts.</summary>
sealed class Room
{
    /// <summary>The type under which clients expect the news of all conversations.</summary>
    const string PushedType = "conversation";

    readonly Call call;
    readonly long app;
    readonly long me;
    readonly string access;

    Room(Call call, Sender sender, string id, long key, long creator, string access) =>
        (this.call, app, me, Id, Key, Creator, this.access) = (call, sender.App, sender.Player, id, key, creator, access);

    public string Id { get; }

    /// <summary>The number by which the tables know it.</summary>
    public long Key { get; }

    public long Creator { get; }

    /// <summary>The conversation that a request names.</summary>
    public static Room Need(Call call, Sender sender) => Find(call, sender, call.Json.Text("id")) ?? throw Refusals.NoConversation;

    public static Room? Find(Call call, Sender sender, string? id) => call.Data.First(
        $"SELECT key, creator, access FROM conversations WHERE app = {sender.App} AND id = {id} AND expires > {call.Now}",
        row => new Room(call, sender, id!, row.GetInt64(0), row.GetInt64(1), row.GetString(2)));

    // ---- Who is there ----

    public List<long> Subscribers => [.. Readers.Select(reader => reader.Player)];

    public bool IsSubscribed(long player) =>
        call.Data.Number($"SELECT subscribed FROM conversation_players WHERE conversation = {Key} AND player = {player}") != null;

    public bool IsBlocked(long player) =>
        call.Data.Number($"SELECT 1 FROM conversation_players WHERE conversation = {Key} AND player = {player} AND blocked = 1") != null;

    /// <summary>Who has invited a player, or nobody.</summary>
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

    /// <summary>Subscribes those who are not there yet, and tells all who came: also those whom somebody else has brought in.</summary>
    public void LetIn(IEnumerable<long> players)
    {
        foreach (var player in players.Where(player => !IsSubscribed(player) && !IsBlocked(player)))
        {
            Tell([.. Subscribers, player], "joinConversation", actor: player);
            Subscribe(player);
        }
    }

    public void Unsubscribe(long player) =>
        call.Data.Run($"UPDATE conversation_players SET subscribed = NULL WHERE conversation = {Key} AND player = {player}");

    // ---- Who may do what ----

    /// <summary>A private conversation is open to subscribers and to those who are invited, any other to all who are not blocked.</summary>
    public bool IsOpen => !IsBlocked(me) && (access != "private" || IsSubscribed(me) || InviterOf(me) != null);

    public Room RequireReading() => IsOpen ? this : throw Refusals.Denied("read");

    /// <summary>Who may write was said when the conversation began. Where nothing was said, all may.</summary>
    public Room RequireWriting() => RequireReading().Require("write", otherwise: me == Creator || !HasPermissions);

    /// <summary>Whoever began the conversation may remove others, and whoever was given that permission.</summary>
    public Room RequireRevoking() => RequireReading().Require("revoke", otherwise: me == Creator);

    /// <summary>Only those who are there bring others in.</summary>
    public Room RequireSubscription() => RequireReading().IsSubscribed(me) ? this : throw Refusals.Denied("grant");

    bool HasPermissions => call.Data.Number($"SELECT 1 FROM conversation_players WHERE conversation = {Key} AND permissions IS NOT NULL") != null;

    /// <param name="permission">What is needed.</param>
    /// <param name="otherwise">Whether a player has it of whom nothing was said.</param>
    Room Require(string permission, bool otherwise)
    {
        var given = call.Data.First(
            $"SELECT permissions FROM conversation_players WHERE conversation = {Key} AND player = {me} AND permissions IS NOT NULL",
            row => row.GetString(0));
        return given?.Split(' ').Contains(permission) ?? otherwise ? this : throw Refusals.Denied(permission);
    }

    // ---- What others are told ----

    /// <summary>Pushes a piece of news to players, but not to the one who caused it.</summary>
    /// <param name="actor">The player whom the news are about, where that is another.</param>
    public void Tell(IEnumerable<long> players, string type, JsonObject? more = null, long? actor = null)
    {
        var news = new JsonObject { ["type"] = type, ["conversationID"] = Id, ["actor"] = (actor ?? me).ToString(CultureInfo.InvariantCulture), ["timestamp"] = call.Now };
        foreach (var (name, value) in more ?? [])
            news[name] = value?.DeepClone();

        var meant = players.Where(player => player != me).ToHashSet();
        call.Push(session => meant.Contains(session.Player), new PushedText(PushedType, news.ToJsonString()));
    }

    // ---- What the player sees ----

    /// <summary>The conversation as far as the request wants to know it.</summary>
    public JsonObject Describe()
    {
        var filters = new Filters(call.Json.Object("filters"));
        var readers = Readers.FindAll(reader => filters.Mean(reader.Player));
        var json = Times("conversationID");
        json["snid"] = JsonValue.Create(call.Header("network-id")).Number() ?? 0;
        json["gameID"] = app.ToString(CultureInfo.InvariantCulture);
        if (filters.Want("creator"))
            json["creator"] = Creator.ToString(CultureInfo.InvariantCulture);

        if (filters.Want("meta"))
            json["meta"] = Meta;

        if (filters.Want("subscribers"))
            json["subscribers"] = new JsonObject(readers.Select(reader => KeyValuePair.Create(reader.Player.ToString(CultureInfo.InvariantCulture), (JsonNode?)reader.Subscribed)));

        if (filters.Want("unread"))
            json["unread"] = new JsonObject(readers.Select(reader => KeyValuePair.Create(reader.Player.ToString(CultureInfo.InvariantCulture), (JsonNode?)reader.Unread)));

        if (filters.Want("messages"))
        {
            var (begin, end, limit) = filters.Range;
            var newest = call.Data.All(
                $"SELECT id, player FROM messages WHERE conversation = {Key} AND id BETWEEN {begin} AND {end} ORDER BY id DESC LIMIT {limit}",
                row => (Id: row.GetInt64(0), Author: row.GetInt64(1)));
            json["messages"] = new JsonObject(newest.Where(message => filters.Mean(message.Author)).Reverse()
                .Select(message => KeyValuePair.Create(message.Id.ToString(CultureInfo.InvariantCulture), (JsonNode?)Message(message.Id))));
        }

        return json;
    }

    /// <summary>The conversation as an entry of a list.</summary>
    public JsonObject Summarize(Filters filters)
    {
        var readers = Readers;
        var json = Times("convId");
        if (filters.Want("unread"))
            json["unreadMsgCount"] = readers.Find(reader => reader.Player == me)?.Unread;

        if (filters.Want("subscribers"))
            json["subscribers"] = new JsonArray([.. readers.Select(reader => JsonValue.Create(reader.Player.ToString(CultureInfo.InvariantCulture)))]);

        if (filters.Want("meta"))
            json["meta"] = Meta;

        if (filters.Want("lastMessage") && call.Data.Number($"SELECT max(id) FROM messages WHERE conversation = {Key}") is { } last)
        {
            json["lastMessage"] = Message(last);
            json["lastMessage"]!["messageID"] = last;
        }

        return json;
    }

    /// <summary>A message, with the reason why the player may not want to see it; or nothing.</summary>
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

    /// <summary>Who is subscribed and not blocked, since when, and how many messages of others they have yet to read.</summary>
    List<Reader> Readers => call.Data.All(
        $"""
        SELECT player, subscribed, (SELECT count(*) FROM messages WHERE conversation = {Key} AND id > reader.read AND player <> reader.player)
        FROM conversation_players AS reader WHERE conversation = {Key} AND subscribed IS NOT NULL AND blocked = 0 ORDER BY subscribed, player
        """,
        row => new Reader(row.GetInt64(0), row.GetInt64(1), row.GetInt64(2)));

    sealed record Reader(long Player, long Subscribed, long Unread);
}
