/*
 * Handles the messages of a conversation: writing, editing, removing and reporting them, and
 * recording how far a player has read. Each operation finds the conversation and checks what the
 * caller may do, then reads or changes the tables, and notifies the subscribers if a message was
 * written, edited or removed. Message ids are counted separately for each conversation in
 * conversations.last_message. Operations on an existing message go through MessageIn, which
 * refuses unknown ids, so that AnswerWith and NotificationOf can rely on finding the message.
 */
using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Conversations;

// Writes, changes, removes and reports messages, and marks them as read.
sealed partial class ConversationService
{
    static Answer Write(Call call)
    {
        var sender = Sender.Of(call);
        var json = ContentOf(call);
        var conversation = Conversation.RequireExisting(call, sender);
        // The flag counts only in a request from the application, and only if it is true; if it is
        // missing, the application is checked as well.
        if (!call.IsFromApp || json.Flag("ignorePermissionChecks") != true)   // players cannot skip the check themselves
            conversation.RequireWriting();

        // The counter is raised first and then read back as the new id, so the first message gets
        // 1. Nothing here lowers it, so the id of a removed message is not used again. No other
        // write to this conversation may come between the two statements, or both would read the
        // same id. The new time also moves the conversation to the front of List.
        call.Data.Run($"UPDATE conversations SET last_message = last_message + 1, modified = {call.Now} WHERE key = {conversation.Key}");
        var id = call.Data.Number($"SELECT last_message FROM conversations WHERE key = {conversation.Key}")!.Value;
        call.Data.Run($"""
            INSERT INTO messages(conversation, id, player, time, text, language, meta)
            VALUES ({conversation.Key}, {id}, {sender.Player}, {call.Now}, {json.Text("text")}, {LanguageOf(call, sender.Player)}, {Meta(json)})
            """);
        // Players who hide or ignore the author get no push, though the message is stored all the
        // same. This must follow the INSERT, because NotificationOf looks the message up by its
        // id.
        conversation.Notify(conversation.Subscribers.Where(player => !Hides(call, conversation, player, sender.Player)), "message", NotificationOf(conversation, id));
        return AnswerWith(conversation, id);
    }

    static Answer EditMessage(Call call)
    {
        var sender = Sender.Of(call);
        var conversation = Conversation.RequireExisting(call, sender).RequireWriting();
        var id = MessageIn(conversation, call, out var author);
        // The right to write is not enough to edit: the message must be the sender's own.
        if (author != sender.Player)
            throw Refusals.Denied("write");

        // Only the meta data changes, never the text. A request without "meta" clears it.
        call.Data.Run($"UPDATE messages SET meta = {Meta(ContentOf(call))} WHERE conversation = {conversation.Key} AND id = {id}");
        conversation.Notify(conversation.Subscribers, "editMessage", NotificationOf(conversation, id));
        return AnswerWith(conversation, id);
    }

    static Answer RemoveMessage(Call call)
    {
        Sender.RequireApp(call);
        var conversation = Conversation.RequireExisting(call, Sender.Of(call));
        var id = MessageIn(conversation, call, out _);
        // The answer and the notification both need the message, so they are made before it is
        // deleted; afterwards there would be nothing to look up.
        var removed = AnswerWith(conversation, id);
        conversation.Notify(conversation.Subscribers, "deleteMessage", NotificationOf(conversation, id));
        call.Data.Run($"DELETE FROM messages WHERE conversation = {conversation.Key} AND id = {id}");
        return removed;
    }

    static Answer ReportMessage(Call call)
    {
        var sender = Sender.Of(call);
        var conversation = Conversation.RequireExisting(call, sender).RequireReading();
        var id = MessageIn(conversation, call, out var author);
        Report(call, sender, conversation, $"Player {author} wrote: {conversation.Message(id)!.Text("text")}");
        return AnswerWith(conversation, id);
    }

    static Answer MarkRead(Call call)
    {
        var sender = Sender.Of(call);
        var conversation = Conversation.RequireExisting(call, sender).RequireReading();
        // The mark never moves back: if 7 is stored, a request with 5 leaves 7, and one without an
        // id counts as 0 and changes nothing. Only an existing row is updated, so nothing is
        // stored for a player who has none in this conversation.
        call.Data.Run($"""
            UPDATE conversation_players SET read = max(read, {call.Json.Number("messageID") ?? 0})
            WHERE conversation = {conversation.Key} AND player = {sender.Player}
            """);
        return Answer.Json(conversation.Describe());
    }

    /// <summary>Returns the id of the message that a request names, and its author.</summary>
    static long MessageIn(Conversation conversation, Call call, out long author)
    {
        // A missing id becomes 0, which no message has because the counter starts with 1, so the
        // next line refuses it.
        var id = call.Json.Number("messageID") ?? 0;
        author = conversation.Message(id)?.Number("qid") ?? throw Refusals.NoMessage;
        return id;
    }

    /// <summary>An answer that contains only one message.</summary>
    static Answer AnswerWith(Conversation conversation, long id) => Answer.Json(new JsonObject { ["messages"] = new JsonObject { [id.ToString(CultureInfo.InvariantCulture)] = conversation.Message(id) } });

    /// <summary>The data of a message for a notification, which already names the author as the actor.</summary>
    static JsonObject NotificationOf(Conversation conversation, long id)
    {
        // The message must exist: callers pass an id that was just written or that MessageIn has
        // found.
        var message = conversation.Message(id)!;
        var news = new JsonObject { ["messageID"] = id };
        foreach (var name in (string[])["text", "meta", "language"])
        {
            // A JSON node can have only one parent, so the value is cloned before it goes into
            // another object. Values that the message lacks are left out.
            if (message[name] is { } value)
                news[name] = value.DeepClone();
        }

        return news;
    }

    /// <summary>Whether a player has hidden another one in this conversation, or ignores them everywhere.</summary>
    static bool Hides(Call call, Conversation conversation, long player, long other) =>
        Ignores(call, player, other)
        || call.Data.Number($"SELECT 1 FROM hidden_players WHERE conversation = {conversation.Key} AND player = {player} AND other = {other}") != null;

    /// <summary>Writes a complaint to the outbox, where a real service would inform its moderators.</summary>
    static void Report(Call call, Sender sender, Conversation conversation, string text) => call.Outbox.Put(
        "moderators", $"Report by player {sender.Player}",
        $"Conversation: {conversation.Id}\nCategories: {call.Json["categoryCodes"]?.ToJsonString()}\nReason: {call.Json.Text("reason")}\n{text}");
}
