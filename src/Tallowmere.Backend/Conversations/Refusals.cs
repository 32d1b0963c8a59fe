/*
 * Builds the errors that Room throws when a conversation cannot be found or its player lacks a
 * permission; each access creates a new one, and nothing happens until the caller throws it.
 */
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Conversations;

/// <summary>The errors of the conversation service. Clients evaluate the category and the beginning of the text.</summary>
static class Refusals
{
    /// <summary>
    /// Room.Need also throws this for a conversation that has expired or belongs to another app.
    /// NoMessage has the same status and category, so only the text tells them apart.
    /// </summary>
    public static Refusal NoConversation => new(404, "conversation.error.objectDoesNotExist", "The Conversation does not exist.");
    public static Refusal NoMessage => new(404, "conversation.error.objectDoesNotExist", "The Message does not exist.");
    public static Refusal Exists => new(409, "conversation.error.objectExists", "There is such a conversation already.");
    public static Refusal Ignored => new(403, "conversation.error.userIgnored", "The one who began the conversation ignores this player.");
    public static Refusal NotInvited => BadInput("no pending invite available");

    /// <param name="permission">The missing permission.</param>
    public static Refusal Denied(string permission) =>
        new(403, "conversation.error.accessDenied", $"Access Denied. The actor qid does not have the '{permission}' permission.");

    public static Refusal BadInput(string message) => new(400, "conversation.error.badInput", message);
}
