/*
 * Connects one signed-in player to the real-time channel and turns the notifications into short
 * texts that a test can take from a queue. The constructor builds the channel, a notifier on top
 * of it and a service for requests, subscribes the handlers and then establishes the session with
 * the install's token. Requests leave through the service and the install's client, while their
 * effects come back through the channel and end in the queue.
 */
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Conversation;
using Quarro.Qdk.Services.Parley;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Conversation;

/// <summary>A player in conversations, who records the events that arrive through the real-time channel.</summary>
sealed class Talker : IDisposable
{
    readonly Install install;
    readonly ParleyClient channel;
    readonly ParleyConversationNotifier notifier;

    public Talker(Install install, BackendServer server, ThreadDispatcherBase dispatcher)
    {
        this.install = install;
        var settings = new ParleySettings.Builder { Host = server.Channel.Address.ToString(), Port = server.Channel.Port }.Build()!;
        channel = new(ParleyPackage.CreateParleyTransport(dispatcher, settings), dispatcher, settings);
        notifier = new(channel);
        Service = new ConversationService(install.Client);

        notifier.ChatMessageReceived += (_, e) => Record("message", e.Message.Pid, e.Message.MessageId, e.Message.Text);
        notifier.MessageEdited += (_, e) => Record("edited message", e.Message.Pid, e.Message.MessageId, e.Message.Meta?["mood"]);
        notifier.MessageDeleted += (_, e) => Record("deleted message", e.Message.Pid, e.Message.MessageId);
        notifier.ConversationEdited += (_, e) => Record("edited", e.Editor, e.Meta?["topic"]);
        notifier.InvitationReceived += (_, e) => Record("invited", e.Invitation.Sender);
        notifier.InvitationCancelled += (_, e) => Record("uninvited", e.Invitation.Sender);
        notifier.InvitationAccepted += (_, e) => Record("accepted", e.Invitation.Receiver);
        notifier.InvitationDeclined += (_, e) => Record("declined", e.Invitation.Receiver);
        // Single throws unless exactly one player was kicked, so this handler does not suit a test
        // that kicks several at once.
        notifier.PlayersKicked += (_, e) => Record("kicked", e.KickedPlayers.Single());
        notifier.CurrentPlayerKicked += (_, e) => Record("kicked out", e.KickedPlayers.Count());
        notifier.PlayerSubscribed += (_, e) => Record("came", e.Pid);
        notifier.PlayerUnsubscribed += (_, e) => Record("went", e.Pid);
        notifier.ConversationCreated += (_, e) => Record("created", e.Pid);
        notifier.ConversationDeleted += (_, e) => Record("deleted", e.Pid);
        notifier.ConversationLiked += (_, e) => Record("liked", e.Pid);
        notifier.ConversationUnliked += (_, e) => Record("unliked", e.Pid);
        notifier.UsersBlocked += (_, e) => Record("blocked", e.Pid);
        notifier.UsersUnblocked += (_, e) => Record("unblocked", e.Pid);

        var session = install.Client.Session!;
        // Comes after the subscriptions, so that no event of the new session arrives before its
        // handler is there. The install must already be signed in, because its session is read
        // without a null check.
        channel.EstablishSession(session.Token!, session.Snid, "7");
    }

    public ConversationServiceBase Service { get; }
    public Pid Id => install.Flow.Account!.GameAccount!.PlayerId;
    public bool IsConnected => channel.IsAuthenticated();
    /// <summary>The received events that the test has not checked yet, for example "invited 5".</summary>
    public Queue<string> Events { get; } = [];

    public void Dispose()
    {
        // The notifier goes first because it was built on the channel. The install belongs to the
        // caller and stays open.
        notifier.Dispose();
        channel.Dispose();
    }

    /// <summary>
    /// A null part becomes an empty text but keeps its space: an edit by player 5 without a topic
    /// is recorded as "edited 5 ".
    /// </summary>
    void Record(params ReadOnlySpan<object?> what) => Events.Enqueue(string.Join(' ', what.ToArray()));
}
