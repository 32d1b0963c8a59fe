/*
 * Connects a Parley client to the conversation events. The constructor registers a handler under
 * the service name, the handler parses each JSON text, and the inherited
 * ProcessConversationCommand takes it from there. Disposing removes the handler.
 */
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Parley;

namespace Quarro.Qdk.Services.Conversation;

/// <summary>Receives conversation messages from the real-time channel and raises their events.</summary>
public sealed class ParleyConversationNotifier : ConversationNotifierCommon
{
    public const string ConversationParleyServiceName = "conversation";

    readonly ParleyClientBase parleyClient;

    public ParleyConversationNotifier(ParleyClientBase parleyClient)
    {
        this.parleyClient = parleyClient;
        parleyClient.SetHandler(ConversationParleyServiceName, OnMessageReceived);
    }

    /// <summary>
    /// Removal goes by name, so it has to use the same constant as the registration.
    /// </summary>
    protected override void Dispose(bool disposing) => parleyClient.RemoveHandler(ConversationParleyServiceName);

    void OnMessageReceived(string msg)
    {
        Log<ParleyConversationNotifier>.Trace("Received Conversation command from Parley: {0}", msg);
        // A null parse result is logged and the message dropped, so later messages are still
        // handled.
        if (Json.DeserializeObject(msg, out _) is { } command) ProcessConversationCommand(command, null);
        else
            Log<ParleyConversationNotifier>.Error(
                "Ignoring conversation message received that could not be parsed. The JSON could be malformed. Found JSON: {0}", msg);
    }
}
