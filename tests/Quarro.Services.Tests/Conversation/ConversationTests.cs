/*
 * Drives the conversation service from end to end, with several signed-in players and sometimes
 * the application itself talking to one back end. Enter signs a player in and waits for the
 * connection, StartForTheApp returns a service with the application's authority, and Good and
 * Error wait for a call and unwrap its outcome. Events for a player collect in a queue, from which
 * Receives takes them in order. An event that a test has not consumed therefore turns up in the
 * next check for that player, so the order of the calls matters.
 */
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Conversation;
using Quarro.Qdk.Services.Parley;
using Quarro.Services.Tests.Authentication;

namespace Quarro.Services.Tests.Conversation;

/// <summary>Tests of conversations over a real back end. The actions of one player raise events for the others.</summary>
public sealed class ConversationTests : SignInTest
{
    const string id = "candles";

    /// <summary>
    /// Enter adds the players and Dispose releases them.
    /// </summary>
    readonly List<Talker> players = [];
    /// <summary>
    /// Set by StartForTheApp, which has to run before a test publishes messages with this client.
    /// </summary>
    ServiceClientBase? appClient;

    public override void Dispose()
    {
        // The players were built on the server and dispatcher of the base class, so they are
        // released before it.
        foreach (var player in players) player.Dispose();
        base.Dispose();
    }

    [Fact]
    public void Two_players_exchange_messages_and_receive_events_about_each_other()
    {
        var (ann, bea) = (Enter(), Enter());
        var created = Good(ann.Service.Create(new CreateParameters.Builder
        {
            ConversationId = id, AccessType = AccessType.Private, MetaData = new() { ["topic"] = "wax" }, Audience = Audience.OneToMany,
        }.Build()));
        Assert.Equal((id, "7", ann.Id, "wax"), (created.ConversationId, created.AppId, created.Creator, created.Meta!["topic"]));
        // The creator is a subscriber from the start and needs no invitation.
        Assert.Equal([ann.Id], created.Subscribers.Keys);

        // The conversation is private, so Bea can enter it only after being invited.
        Assert.Equal([bea.Id], Good(ann.Service.Invite(id, [bea.Id])).InviteSentPids);
        Receives(bea, $"invited {ann.Id}");
        Assert.Equal(ann.Id, Good(bea.Service.GetIncomingPendingInvites()).Single().Sender);
        Assert.Equal(bea.Id, Good(ann.Service.GetOutgoingPendingInvites()).Single().Receiver);
        Good(bea.Service.AcceptInvite(id));
        // Accepting raises two events for Ann, first the answer to her invitation and then the
        // arrival of a subscriber.
        Receives(ann, $"accepted {bea.Id}", $"came {bea.Id}");

        // The line break, the quotation marks and the accented letter check that a text survives
        // both the request and the event unchanged.
        var first = Good(ann.Service.Message(new MessageParameters.Builder(id, "Hello!\nDo you \"hear\" me? é", "en").Build()));
        Assert.Equal((1, ann.Id), (first.MessageId, first.Pid));
        Receives(bea, $"message {ann.Id} 1 Hello!\nDo you \"hear\" me? é");
        Assert.Equal(2, Good(bea.Service.Message(new MessageParameters.Builder(id, "Yes", null).Build())).MessageId);
        Receives(ann, $"message {bea.Id} 2 Yes");
        // Editing changes the metadata of the message, not its text, which is still "Yes" when the
        // messages are read below.
        Good(bea.Service.EditMessage(id, 2, new() { ["mood"] = "glad" }));
        Receives(ann, $"edited message {bea.Id} 2 glad");

        Good(ann.Service.Message(new MessageParameters.Builder(id, "Good", null).Build()));
        // Bea's mark covers message 1 only, so message 3 stays unread for the counts below.
        Good(bea.Service.MarkRead(id, 1, FilterAttribute.Unread));
        Receives(bea, $"message {ann.Id} 3 Good");
        var seen = Good(bea.Service.Get(new GetParameters.Builder(id).Build()));
        // Bea has read message 1 and wrote message 2 herself, which leaves message 3. Ann has
        // marked nothing as read, but only message 2 is not her own.
        Assert.Equal((1, 1), (seen.UnreadMessages, seen.MaxUnreadMessagesOtherSubscribers));
        Assert.Equal(["Hello!\nDo you \"hear\" me? é", "Yes", "Good"], seen.Messages.Select(static message => message.Text));
        // An unknown id in a list is left out of the answer instead of failing the whole call.
        Assert.Equal(seen, Good(bea.Service.Get([id, "another"], 0, null, null)).Single().Value);
        // Of the three messages, the range leaves 2 and 3, still with the older one first.
        var newest = Good(bea.Service.Get(new GetParameters.Builder(id) { FilterRange = new(2), FilterAttributes = FilterAttribute.Messages }.Build()));
        Assert.Equal((2, 2, 3), (newest.Messages.Count, newest.Messages[0].MessageId, newest.Messages[1].MessageId));

        var listed = Good(bea.Service.GetSubscribedConversations(new GetSubscribedConversationsParameters.Builder().Build()))[id];
        Assert.Equal((1, "Good", 3, "wax"), (listed.UnreadMessageCount, listed.LastMessage.Text, listed.LastMessage.MessageId, listed.Meta!["topic"]));
        Assert.Equal(new HashSet<Pid> { ann.Id, bea.Id }, listed.Subscribers.ToHashSet());

        Assert.Equal(Audience.OneToMany, Good(ann.Service.EditMeta(new EditMetaParameters.Builder(id) { MetaData = new() { ["topic"] = "wicks" } }.Build())).Audience);
        Receives(bea, $"edited {ann.Id} wicks");
        Good(bea.Service.Unsubscribe(id));
        Receives(ann, $"went {bea.Id}");
        // Having left a private conversation, Bea cannot simply subscribe again; her accepted
        // invitation no longer counts.
        Assert.Equal(ConversationReadError.ReadAccessDenied, Await(bea.Service.Subscribe(id)).ErrorValue);
    }

    [Fact]
    public void Invitations_can_be_declined_and_cancelled()
    {
        var (ann, bea, cia) = (Enter(), Enter(), Enter());
        // Joining a conversation that does not exist creates it, which is why Cia, named as a
        // subscriber, is told that it was created.
        Good(ann.Service.Join(new JoinParameters.Builder(id) { Subscribers = [cia.Id] }.Build()));
        Receives(cia, $"created {ann.Id}");
        Good(bea.Service.IgnoreUsers([cia.Id]));
        // While Bea ignores Cia, an invitation from Cia is reported as blocked, though the call
        // itself succeeds.
        Assert.Equal([bea.Id], Good(cia.Service.Invite(id, [bea.Id])).InviteBlockedPids);
        Assert.Equal([cia.Id], Good(bea.Service.GetIgnoredUsers()));
        // Acknowledging players takes them off the list of ignored ones, so Cia's next invitation
        // is no longer blocked.
        Good(bea.Service.AcknowledgeUsers([cia.Id]));
        Assert.Empty(Good(bea.Service.GetIgnoredUsers()));

        Good(ann.Service.Invite(id, [bea.Id]));
        Receives(bea, $"invited {ann.Id}");
        // One call can have a different outcome for each player: Bea already holds Ann's
        // invitation, Ann is a subscriber, and no player 12 has entered.
        var again = Good(cia.Service.Invite(id, [bea.Id, ann.Id, new(12)]));
        Assert.Equal([bea.Id], again.AlreadyInvitedPids);
        Assert.Equal([ann.Id], again.AlreadySubscribedPids);
        Assert.Equal([new(12)], again.InviteFailedPids);
        Good(bea.Service.DeclineInvite(id));
        Receives(ann, $"declined {bea.Id}");

        Good(ann.Service.Invite(id, [bea.Id]));
        Receives(bea, $"invited {ann.Id}");
        // The open invitation is Ann's, so Cia cannot withdraw it. The next line shows that her
        // attempt left it in place.
        Assert.Equal([bea.Id], Good(cia.Service.CancelInvite(id, [bea.Id])).InviteUnavailablePids);
        Assert.Equal([bea.Id], Good(ann.Service.CancelInvite(id, [bea.Id])).CancelledInvitePids);
        Receives(bea, $"uninvited {ann.Id}");
        Assert.Equal(RespondToInviteError.NoInvite, Await(bea.Service.AcceptInvite(id)).ErrorValue);
    }

    [Fact]
    public void Players_who_are_added_to_a_conversation_receive_an_event()
    {
        var (ann, bea, cia) = (Enter(), Enter(), Enter());
        Good(ann.Service.Create(new CreateParameters.Builder { ConversationId = id }.Build()));
        Good(bea.Service.Join(new JoinParameters.Builder(id) { Subscribers = [cia.Id] }.Build()));
        // Bea's join raises an event for her own arrival and one for each subscriber she brings
        // along.
        Receives(ann, $"came {bea.Id}", $"came {cia.Id}");
        // Cia does hear of her own arrival, because it was Bea who added her.
        Receives(cia, $"came {cia.Id}");
        Good(ann.Service.Message(new MessageParameters.Builder(id, "Welcome", null).Build()));
        Receives(bea, $"message {ann.Id} 1 Welcome");   // and no events about her own actions
    }

    [Fact]
    public void Blocking_a_player_cancels_their_invitation()
    {
        var (ann, bea, app) = (Enter(), Enter(), StartForTheApp());
        Good(ann.Service.Create(new CreateParameters.Builder { ConversationId = id, AccessType = AccessType.Private }.Build()));
        Good(ann.Service.Invite(id, [bea.Id]));
        // The last argument names the player for whom the application acts, here the creator of
        // the conversation.
        Good(app.BlockUsers(id, [bea.Id], ann.Id));
        Assert.Equal(RespondToInviteError.NoInvite, Await(bea.Service.AcceptInvite(id)).ErrorValue);
        Good(app.UnblockUsers(id, [bea.Id], ann.Id));
        // Lifting the block does not restore the old invitation: a new one is sent, where a
        // surviving one would have been reported as already invited.
        Assert.Equal([bea.Id], Good(ann.Service.Invite(id, [bea.Id])).InviteSentPids);
    }

    [Fact]
    public void The_application_can_moderate_conversations()
    {
        var (ann, bea, app) = (Enter(), Enter(), StartForTheApp());
        Good(ann.Service.Create(new CreateParameters.Builder { ConversationId = id, Subscribers = [bea.Id] }.Build()));
        Receives(bea, $"created {ann.Id}");
        Good(bea.Service.Message(new MessageParameters.Builder(id, "Bad wick!", null).Build()));
        Receives(ann, $"message {bea.Id} 1 Bad wick!");
        Assert.Equal(1, Good(ann.Service.ReportMessage(new ReportMessageParameters.Builder(id, 1) { CategoryCodes = ReportCategoryCode.Spam, Reason = "rude" }.Build())).MessageId);
        // A report leaves exactly one file in the server's outbox. The flag Spam appears there as
        // category 5.
        Assert.Contains("Categories: [5]\nReason: rude\nPlayer " + bea.Id, File.ReadAllText(Directory.GetFiles(Server.Outbox).Single()));

        Assert.Equal("Bad wick!", Good(app.RemoveMessage(id, 1, ann.Id)).Text);
        // The application removed the message in Ann's name, so Bea sees Ann as the one who did
        // it.
        Receives(bea, $"deleted message {ann.Id} 1");
        Good(app.BlockUsers(id, [bea.Id], ann.Id));
        Receives(bea, $"blocked {ann.Id}");
        // Blocking takes away read access, and that is the error which sending a message then
        // returns.
        Assert.Equal(ConversationMessageError.ReadAccessDenied, Await(bea.Service.Message(new MessageParameters.Builder(id, "Why?", null).Build())).ErrorValue);
        Good(app.UnblockUsers(id, [bea.Id], ann.Id));
        Receives(bea, $"unblocked {ann.Id}");

        var publisher = new ParleyService(appClient!);
        // These two events are published directly through Parley, under the service name of the
        // notifier, which has to turn each type into an event of its own.
        foreach (var type in new[] { "like", "unlike" })
        {
            var message = $$"""{"type": "{{type}}", "conversationID": "{{id}}", "actor": "{{bea.Id}}"}""";
            Good(publisher.PublishToPlayerIds([ann.Id], ParleyConversationNotifier.ConversationParleyServiceName, message));
        }
        Receives(ann, $"liked {bea.Id}", $"unliked {bea.Id}");

        Assert.Equal([bea.Id], Good(ann.Service.RemoveUsers(id, [bea.Id])).RemovedPids);
        Receives(bea, "kicked out 0");
        // Removal is not a block. The conversation has the default public access, so Bea may come
        // back at once.
        Good(bea.Service.Subscribe(id));
        Receives(ann, $"came {bea.Id}");
        Good(app.RemoveConversation(id, ann.Id));
        Receives(bea, $"deleted {ann.Id}");

        // Answers to the application contain the number of unread messages, although no player is signed in.
        Assert.Equal(0, Good(app.Create(new CreateParameters.Builder { AppAuthTarget = ann.Id, Subscribers = [bea.Id] }.Build())).MaxUnreadMessagesOtherSubscribers);
    }

    [Fact]
    public void Each_refused_request_returns_its_own_error()
    {
        var (ann, bea) = (Enter(), Enter());
        Good(ann.Service.Create(new CreateParameters.Builder { ConversationId = "closed", AccessType = AccessType.Private }.Build()));
        // Bea may read this conversation but not write to it, which separates the two kinds of
        // refusal below.
        Good(ann.Service.Create(new CreateParameters.Builder { ConversationId = "quiet", Permissions = new() { [bea.Id] = Permission.Read } }.Build()));
        Good(ann.Service.Create(new CreateParameters.Builder { ConversationId = "short", TimeToLive = TimeSpan.FromMinutes(1) }.Build()));
        Good(ann.Service.Message(new MessageParameters.Builder("quiet", "Hush", null).Build()));
        // Reading succeeds before the clock moves, so the later error must come from the expiry.
        Good(ann.Service.Get(new GetParameters.Builder("short").Build()));
        // The clock moves by exactly the time to live, and at that moment the conversation already
        // counts as gone.
        Folder.Clock.Now += TimeSpan.FromMinutes(1);

        // Bea makes every refused request but one: Ann sends the text of 100000 characters, since
        // she may write to "closed" and only the length can stand in the way. Asking to ignore
        // permission checks does not help Bea in "quiet".
        var service = bea.Service;
        (Enum Expected, Enum Error)[] refusals =
        [
            (CreateConversationError.ConversationAlreadyExists, Error(service.Create(new CreateParameters.Builder { ConversationId = "closed" }.Build()))),
            (ConversationReadError.ConversationDoesNotExist, Error(service.Get(new GetParameters.Builder("short").Build()))),
            (ConversationReadError.ReadAccessDenied, Error(service.Get(new GetParameters.Builder("closed").Build()))),
            (ConversationReadError.ReadAccessDenied, Error(service.RemoveUsers("quiet", [ann.Id]))),
            (JoinConversationError.ReadAccessDenied, Error(service.Join(new JoinParameters.Builder("closed").Build()))),
            (ConversationMessageError.ConversationDoesNotExist, Error(service.Message(new MessageParameters.Builder("short", "?", null).Build()))),
            (ConversationMessageError.ReadAccessDenied, Error(service.Message(new MessageParameters.Builder("closed", "?", null).Build()))),
            (ConversationMessageError.WriteAccessDenied, Error(service.Message(new MessageParameters.Builder("quiet", "?", null) { IgnorePermissionChecks = true }.Build()))),
            (ConversationMessageError.Unknown, Error(ann.Service.Message(new MessageParameters.Builder("closed", new string('a', 100_000), null).Build()))),
            (ConversationMessageError.MessageDoesNotExist, Error(service.ReportMessage(new ReportMessageParameters.Builder("quiet", 2) { CategoryCodes = ReportCategoryCode.Other }.Build()))),
            (InviteError.InviteAccessDenied, Error(service.Invite("quiet", [ann.Id]))),
            (InviteError.ConversationDoesNotExist, Error(service.Invite("short", [ann.Id]))),
            (CancelInviteError.Unknown, Error(service.CancelInvite("short", [ann.Id]))),
            (RespondToInviteError.NoInvite, Error(service.DeclineInvite("quiet"))),
            (UserLanguageError.BadInput, Error(service.SetUserLanguage("wax"))),
            (ConversationReadError.PreconditionFailure, Error(service.BlockUsers("quiet", [ann.Id], bea.Id))),
        ];
        // Boxed enum values are equal only if their types match too, so ReadAccessDenied of a read
        // is not taken for ReadAccessDenied of a join.
        Assert.All(refusals, static refusal => Assert.Equal(refusal.Expected, refusal.Error));
        // Neither Bea's refused message nor Ann's overlong one was stored.
        Assert.Empty(Good(ann.Service.Get(new GetParameters.Builder("closed").Build())).Messages);

        // The conversation created next is public, so it is Bea's ignoring of Ann that keeps Ann
        // out.
        Good(service.IgnoreUsers([ann.Id]));
        Good(service.Create(new CreateParameters.Builder { ConversationId = id }.Build()));
        Assert.Equal(JoinConversationError.UserIgnored, Error(ann.Service.Join(new JoinParameters.Builder(id).Build())));
    }

    [Fact]
    public void The_service_stores_the_language_settings_of_a_player()
    {
        var service = Enter().Service;
        Assert.Contains("en", Good(service.GetSupportedLanguages()));
        // A player has no language until one is set, and translation starts switched off.
        Assert.Null(Good(service.GetUserLanguage()));
        Assert.Equal("de", Good(service.SetUserLanguage("de")));
        Assert.Equal("de", Good(service.GetUserLanguage()));
        Assert.False(Good(service.GetUserTranslationStatus()));
        Assert.True(Good(service.SetUserTranslationStatus(true)));
        Assert.True(Good(service.GetUserTranslationStatus()));
    }

    Talker Enter()
    {
        var player = new Talker(StartAsNewPlayer(), Server, Dispatcher);
        // The player is registered before the wait, so that it is released even if the connection
        // never comes about.
        players.Add(player);
        // Events raised by the next calls can reach the player only once the connection stands.
        Until(() => player.IsConnected);
        return player;
    }

    /// <summary>
    /// Starts an install without signing a player in and gives its client the application's
    /// authority. Calls through the returned service therefore name the player they act for.
    /// </summary>
    ConversationService StartForTheApp()
    {
        appClient = Start().Client;
        appClient.SetInternalAuth();
        return new(appClient);
    }

    /// <summary>Waits for a call, which must succeed, and returns its value.</summary>
    TValue Good<TValue, TError>(Task<Result<TValue, TError>> task) => Await(task).Value();

    /// <summary>
    /// The same for calls whose result carries no value.
    /// </summary>
    void Good<TError>(Task<Result<TError>> task) => Await(task).AssertSuccess();

    /// <summary>
    /// Returns the error as a plain Enum, so that errors of different types fit into one table.
    /// </summary>
    Enum Error<TValue, TError>(Task<Result<TValue, TError>> task) where TError : Enum => Await(task).ErrorValue;

    Enum Error<TError>(Task<Result<TError>> task) where TError : Enum => Await(task).ErrorValue;

    /// <summary>Waits for the next events of a player, and checks them.</summary>
    void Receives(Talker player, params ReadOnlySpan<string> events)
    {
        foreach (var next in events)
        {
            // Events arrive some time after the call that raised them, so each one is awaited
            // before it is taken from the queue. Events beyond the expected ones stay there.
            Until(() => player.Events.Count > 0);
            Assert.Equal(next, player.Events.Dequeue());
        }
    }
}
