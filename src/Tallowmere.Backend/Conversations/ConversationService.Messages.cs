using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Conversations;

// Messages: written, changed, removed, reported and read. An answer holds the one message that it is about.
sealed partial class ConversationService
{
    static Answer Write(Call call)
    {
        var sender = Sender.Of(call);
        var json = Short(call);
        var room = Room.Need(call, sender);
        if (!call.IsFromApp || json.Flag("ignorePermissionChecks") != true)   // a player's word is not enough for that
            room.RequireWriting();

        call.Data.Run($"UPDATE conversations SET last_message = last_message + 1, modified = {call.Now} WHERE key = {room.Key}");
        var id = call.Data.Number($"SELECT last_message FROM conversations WHERE key = {room.Key}")!.Value;
        call.Data.Run($"""
            INSERT INTO messages(conversation, id, player, time, text, language, meta)
            VALUES ({room.Key}, {id}, {sender.Player}, {call.Now}, {json.Text("text")}, {LanguageOf(call, sender.Player)}, {Meta(json)})
            """);
        room.Tell(room.Subscribers.Where(player => !IsUnheardBy(call, room, player, sender.Player)), "message", News(room, id));
        return Alone(room, id);
    }

    static Answer EditMessage(Call call)
    {
        var sender = Sender.Of(call);
        var room = Room.Need(call, sender).RequireWriting();
        var id = MessageIn(room, call, out var author);
        if (author != sender.Player)
            throw Refusals.Denied("write");

        call.Data.Run($"UPDATE messages SET meta = {Meta(Short(call))} WHERE conversation = {room.Key} AND id = {id}");
        room.Tell(room.Subscribers, "editMessage", News(room, id));
        return Alone(room, id);
    }

    static Answer RemoveMessage(Call call)
    {
        Sender.RequireApp(call);
        var room = Room.Need(call, Sender.Of(call));
        var id = MessageIn(room, call, out _);
        var removed = Alone(room, id);
        room.Tell(room.Subscribers, "deleteMessage", News(room, id));
        call.Data.Run($"DELETE FROM messages WHERE conversation = {room.Key} AND id = {id}");
        return removed;
    }

    static Answer ReportMessage(Call call)
    {
        var sender = Sender.Of(call);
        var room = Room.Need(call, sender).RequireReading();
        var id = MessageIn(room, call, out var author);
        Report(call, sender, room, $"Player {author} wrote: {room.Message(id)!.Text("text")}");
        return Alone(room, id);
    }

    static Answer MarkRead(Call call)
    {
        var sender = Sender.Of(call);
        var room = Room.Need(call, sender).RequireReading();
        call.Data.Run($"""
            UPDATE conversation_players SET read = max(read, {call.Json.Number("messageID") ?? 0})
            WHERE conversation = {room.Key} AND player = {sender.Player}
            """);
        return Answer.Json(room.Describe());
    }

    /// <summary>The message that a request names, and who wrote it.</summary>
    static long MessageIn(Room room, Call call, out long author)
    {
        var id = call.Json.Number("messageID") ?? 0;
        author = room.Message(id)?.Number("qid") ?? throw Refusals.NoMessage;
        return id;
    }

    static Answer Alone(Room room, long id) => Answer.Json(new JsonObject { ["messages"] = new JsonObject { [id.ToString(CultureInfo.InvariantCulture)] = room.Message(id) } });

    /// <summary>A message as news. Who hears it knows the author as the one who acts.</summary>
    static JsonObject News(Room room, long id)
    {
        var message = room.Message(id)!;
        var news = new JsonObject { ["messageID"] = id };
        foreach (var name in (string[])["text", "meta", "language"])
        {
            if (message[name] is { } value)
                news[name] = value.DeepClone();
        }

        return news;
    }

    /// <summary>Whether a player wants to hear nothing of another, here or anywhere.</summary>
    static bool IsUnheardBy(Call call, Room room, long player, long other) =>
        Ignores(call, player, other)
        || call.Data.Number($"SELECT 1 FROM hidden_players WHERE conversation = {room.Key} AND player = {player} AND other = {other}") != null;

    /// <summary>Leaves a complaint in the outbox, for the people who would look into it.</summary>
    static void Report(Call call, Sender sender, Room room, string text) => call.Outbox.Put(
        "moderators", $"Report by player {sender.Player}",
        $"Conversation: {room.Id}\nCategories: {call.Json["categoryCodes"]?.ToJsonString()}\nReason: {call.Json.Text("reason")}\n{text}");
}
