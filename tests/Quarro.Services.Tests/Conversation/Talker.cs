using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Conversation;
using Quarro.Qdk.Services.Parley;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Conversation;

/// <summary>A player who talks with others, and notes what is told of them.</summary>
sealed class Talker : IDisposable
{
    readonly Install install;
    readonly ParleyClient line;
    readonly ParleyConversationNotifier news;

    public Talker(Install install, BackendServer server, ThreadDispatcherBase dispatcher)
    {
        this.install = install;
        var settings = new ParleySettings.Builder { Host = server.Channel.Address.ToString(), Port = server.Channel.Port }.Build()!;
        line = new(ParleyPackage.CreateParleyTransport(dispatcher, settings), dispatcher, settings);
        news = new(line);
        Service = new ConversationService(install.Client);

        news.ChatMessageReceived += (_, e) => Hear("message", e.Message.Pid, e.Message.MessageId, e.Message.Text);
        news.MessageEdited += (_, e) => Hear("edited message", e.Message.Pid, e.Message.MessageId, e.Message.Meta?["mood"]);
        news.MessageDeleted += (_, e) => Hear("deleted message", e.Message.Pid, e.Message.MessageId);
        news.ConversationEdited += (_, e) => Hear("edited", e.Editor, e.Meta?["topic"]);
        news.InvitationReceived += (_, e) => Hear("invited", e.Invitation.Sender);
        news.InvitationCancelled += (_, e) => Hear("uninvited", e.Invitation.Sender);
        news.InvitationAccepted += (_, e) => Hear("accepted", e.Invitation.Receiver);
        news.InvitationDeclined += (_, e) => Hear("declined", e.Invitation.Receiver);
        news.PlayersKicked += (_, e) => Hear("kicked", e.KickedPlayers.Single());
        news.CurrentPlayerKicked += (_, e) => Hear("kicked out", e.KickedPlayers.Count());
        news.PlayerSubscribed += (_, e) => Hear("came", e.Pid);
        news.PlayerUnsubscribed += (_, e) => Hear("went", e.Pid);
        news.ConversationCreated += (_, e) => Hear("created", e.Pid);
        news.ConversationDeleted += (_, e) => Hear("deleted", e.Pid);
        news.ConversationLiked += (_, e) => Hear("liked", e.Pid);
        news.ConversationUnliked += (_, e) => Hear("unliked", e.Pid);
        news.UsersBlocked += (_, e) => Hear("blocked", e.Pid);
        news.UsersUnblocked += (_, e) => Hear("unblocked", e.Pid);

        var session = install.Client.Session!;
        line.EstablishSession(session.Token!, session.Snid, "7");
    }

    public ConversationServiceBase Service { get; }
    public Pid Id => install.Flow.Account!.GameAccount!.PlayerId;
    public bool IsConnected => line.IsAuthenticated();
    public Queue<string> Heard { get; } = [];

    public void Dispose()
    {
        news.Dispose();
        line.Dispose();
    }

    void Hear(params ReadOnlySpan<object?> what) => Heard.Enqueue(string.Join(' ', what.ToArray()));
}
