/*
 * Checks both directions of the conversation service without needing a second player. For
 * requests, a recorder stands between the service and its client, and tables pair each call with
 * the exact text it should send, first with a signed-in player and then with the application's
 * authority. For answers, the real client receives planned replies full of malformed entries, and
 * the tests check which entries survive parsing.
 */
using Quarro.Core.JsonUtil;
using Quarro.Core.Net;
using Quarro.Core.Tests;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Conversation;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;
using Range = Quarro.Qdk.Services.Conversation.Range;

namespace Quarro.Services.Tests.Conversation;

/// <summary>Tests of the requests that the conversation service sends, and of how it reads answers, including malformed ones.</summary>
public sealed class ConversationServiceTests : SignInTest
{
    /// <summary>
    /// Their ids appear in the expected requests as the strings "5" and "6".
    /// </summary>
    static readonly Pid ann = new(5), bea = new(6);

    /// <summary>
    /// An empty expected request means that the call is refused without sending, for example for
    /// null parameters, an empty list of users to hide, a report without categories or naming a
    /// player while one is signed in. The rows also fix the defaults and omissions: a time to live
    /// of 2592000 seconds is 30 days, a permission of 0 is left out, an end of long.MaxValue
    /// disappears from a range, and combined flags become a list. A null message text is omitted,
    /// but an empty one is sent.
    /// </summary>
    static readonly (Func<ConversationServiceBase, Task> Call, string Request)[] asPlayer =
    [
        (static s => s.Create(new CreateParameters.Builder { ConversationId = "", TimeToLive = TimeSpan.FromSeconds(1.5), Permissions = new() { [ann] = 0 } }.Build()),
            """create {"accessType":"public","ttl":1.5}"""),
        (static s => s.Create(new CreateParameters.Builder
            {
                ConversationId = "c", MetaData = new() { ["a"] = null }, AccessType = AccessType.Moderated, Subscribers = [ann], Audience = Audience.OneToOne,
                Permissions = new() { [ann] = 0, [bea] = Permission.Write | Permission.Read },
            }.Build()),
            """create {"id":"c","meta":{"a":null},"accessType":"moderated","ttl":2592000,"audience":"1:1","subscribers":["5"],"permissions":{"6":{"read":true,"write":true}}}"""),
        (static s => s.Get(new GetParameters.Builder("c") { FilterPids = [ann] }.Build()), """get {"ids":"c","filters":{"qids":["5"]}}"""),
        (static s => s.Get(["c", "d"], FilterAttribute.BlockedUsers | FilterAttribute.Meta, [], new Range(10, long.MaxValue, 5)),
            """get {"ids":["c","d"],"filters":{"range":{"begin":10,"limit":5},"attrs":["blockedUsers","meta"]}}"""),
        (static s => s.Join(new JoinParameters.Builder("c") { JoinAttributes = JoinFilterAttribute.Unread, FilterRange = new(0), RetentionPolicy = "short" }.Build()),
            """join {"id":"c","accessType":"public","ttl":2592000,"filters":{"attrs":["unread"],"range":{}},"retentionPolicy":"short"}"""),
        (static s => s.EditMeta(new EditMetaParameters.Builder("c").Build()), """editConversationMeta {"id":"c","meta":null}"""),
        (static s => s.GetSubscribedConversations(new GetSubscribedConversationsParameters.Builder { PageNumber = 2 }.Build()),
            """getSubscribedConversations {"filters":{"pageNumber":2,"pageSize":10,"size":50}}"""),
        (static s => s.RemoveUsers("", [ann]), """removePlayers {"id":"","qids":["5"]}"""),
        (static s => s.ReportUsers(new ReportUsersParameters.Builder("") { OffensivePids = [ann], Reason = "" }.Build()), """reportUsers {"id":"","offensiveQIDs":["5"]}"""),
        (static s => s.GetIgnoredUsers(), """acknowledgeUsers {"offensiveQIDs":"0"}"""),
        (static s => s.Message(new MessageParameters.Builder("c", null, "zh-cht").Build()), """message {"filters":{"attrs":["messages"]},"id":"c","profanityFilterLocales":"zh"}"""),
        (static s => s.Message(new MessageParameters.Builder("c", "", "ZH-CHT") { IgnorePermissionChecks = true }.Build()),
            """message {"filters":{"attrs":["messages"]},"id":"c","text":"","ignorePermissionChecks":true}"""),
        (static s => s.ReportMessage(new ReportMessageParameters.Builder("c", 4) { CategoryCodes = ReportCategoryCode.Nudity | ReportCategoryCode.Threatening }.Build()),
            """reportMessage {"id":"c","messageID":4,"categoryCodes":[1,4]}"""),
        (static s => s.MarkRead("c", 4, 0), """markRead {"filters":{"attrs":[]},"id":"c","messageID":4}"""),
        (static s => s.Invite(null, []), """invite {"id":null,"qids":[]}"""),
        (static s => s.GetIncomingPendingInvites(), "getIncomingPendingInvites {}"),
        (static s => s.SetUserTranslationStatus(false), """setUserTranslationStatus {"translationEnabled":false}"""),

        (static s => s.Create(null!), ""),
        (static s => s.Subscribe(null!), ""),
        (static s => s.HideUsers("c", []), ""),
        (static s => s.HideUsers("c", [ann], bea), ""),
        (static s => s.EditMessage("c", 0, []), ""),
        (static s => s.RemoveMessage("c", 4, ann), ""),
        (static s => s.ReportMessage(new ReportMessageParameters.Builder("c", 4).Build()), ""),
        (static s => s.Invite("c", null!), ""),
    ];

    /// <summary>
    /// With the application's authority a call must name the player it acts for, who is sent as
    /// "qid". That is why GetUserLanguage succeeds with a player and is refused without one.
    /// </summary>
    static readonly (Func<ConversationServiceBase, Task> Call, string Request)[] asApplication =
    [
        (static s => s.BlockUsers("c", [ann], bea), """blockUsers {"id":"c","offensiveQIDs":["5"],"qid":"6"}"""),
        (static s => s.RemoveMessage("c", 4, ann), """removeMessage {"id":"c","messageID":4,"qid":"5"}"""),
        (static s => s.Get(new GetParameters.Builder("c") { FilterPids = [ann], AppAuthTarget = bea }.Build()), """get {"ids":"c","qid":"6","filters":{"qids":["5"]}}"""),
        (static s => s.GetUserLanguage(ann), """getUserLanguage {"qid":"5"}"""),
        (static s => s.GetUserLanguage(), ""),
    ];

    [Fact]
    public void Requests_contain_only_the_parameters_that_were_set()
    {
        var client = StartAsNewPlayer().Client;
        var recorder = new Recorder(client);
        var service = new ConversationService(recorder);
        Check(asPlayer);
        // This switches the client that the recorder wraps, so the player's cases have to run
        // before it.
        client.SetInternalAuth();
        Check(asApplication);

        void Check((Func<ConversationServiceBase, Task> Call, string Request)[] cases)
        {
            foreach (var (call, request) in cases)
            {
                // Clearing the last request makes a refused call leave an empty text instead of
                // the request of the case before.
                recorder.Sent = "";
                // The task is not awaited, because a call that was sent never completes here.
                var answer = call(service);
                Assert.Equal(request, recorder.Sent);
                // The result types differ from call to call, hence dynamic. Reading Result cannot
                // hang on the recorder, because the line above has already shown that nothing was
                // sent.
                if (request == "") Assert.Equal("PreconditionFailure", ((dynamic)answer).Result.ErrorValue.ToString());
            }
        }
    }

    [Fact]
    public void Malformed_entries_of_an_answer_are_skipped()
    {
        using var log = new CapturedLog();
        var install = StartAsNewPlayer();
        var service = new ConversationService(install.Client);
        // The reply mixes good entries with null values, wrong types, keys that are not numbers
        // and two spellings of the same player id, "5" and "05".
        Server.Faults.Plan(Fault.Reply(200, $$"""
            {"conversationID": "c", "subscribers": {"5": 60, "05": 61, "6": null, "x": "y"}, "meta": [],
             "unread": {"{{PlayerOf(install)}}": 3, "5": "7", "6": 5, "8": null, "9": 9.5},
             "messages": {"x": {}, "11": "text", "12": {"qid": 5, "text": "a", "visibility": "userhidden", "translations": {"de": "b", "fr": null} }, "13": {"visibility": "odd"} } }
            """), "conversation");
        var read = Await(service.Get(new GetParameters.Builder("c").Build())).Value();
        // Only player 5 remains, with the value of the first spelling: 60 seconds after the epoch,
        // not 61.
        Assert.Equal((ann, DateTime.UnixEpoch.AddMinutes(1)), (read.Subscribers.Single().Key, read.Subscribers.Single().Value));
        // The player's own entry gives 3. Among the others, "7" is accepted although it is a
        // string and beats 5, while null and 9.5 are skipped; counting 9.5 would have changed the
        // maximum.
        Assert.Equal((3, 7), (read.UnreadMessages, read.MaxUnreadMessagesOtherSubscribers));
        // Message "x" has no numeric id and "11" is not an object, so both are dropped.
        Assert.Equal([12L, 13], read.Messages.Select(static message => message.MessageId));
        Assert.Equal((ann, "a", MessageVisibility.UserHidden, "b"), (read.Messages[0].Pid, read.Messages[0].Text, read.Messages[0].Visibility, read.Messages[0].Translations!.Single().Value));
        // An unknown visibility such as "odd" is read as null and does not cost the message.
        Assert.Null(read.Messages[1].Visibility);
        Assert.Contains("Message ID could not be parsed in dictionary key.  Skipping message.  Value: x", log.Messages);

        // Of the four entries only the last is an object with a conversation id. It has no unread
        // count and no last message, which yield -1 and 0, and its modified time of 60 seconds
        // serves as the creation time of the last message.
        Server.Faults.Plan(Fault.Reply(200, """{"info": [null, 4, {}, {"convId": "c", "modifiedTime": 60}]}"""), "conversation");
        var listed = Await(service.GetSubscribedConversations(new GetSubscribedConversationsParameters.Builder().Build())).Value().Single().Value;
        Assert.Equal((-1, 0, DateTime.UnixEpoch.AddMinutes(1)), (listed.UnreadMessageCount, listed.LastMessage.MessageId, listed.LastMessage.CreationTime));

        // The null time for player 6 and the number in place of the invitations of "d" are
        // skipped, which leaves one invitation, to player 5.
        Server.Faults.Plan(Fault.Reply(200, """{"pendingInvites": {"c": {"5": 60, "6": null}, "d": 4} }"""), "conversation");
        Assert.Equal(ann, Await(service.GetOutgoingPendingInvites()).Value().Single().Receiver);
    }

    /// <summary>Records requests and never answers them.</summary>
    sealed class Recorder(ServiceClientBase client) : ServiceClientDecorator(client, null)
    {
        /// <summary>
        /// Holds the last request as the method name, a space and the serialized parameters.
        /// </summary>
        public string Sent { get; set; } = "";

        public override Task<ServiceClientResult<Dictionary<string, object?>>> RequestJson(
            string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServicesSettings? overrideSettings)
        {
            // The common prefix is cut off, so "/conversation/get" is recorded as "get".
            Sent = $"{uri["/conversation/".Length..]} {Json.Serialize(requestParams)}";
            // A task that never completes keeps the service from going on to parse an answer, so
            // the requests can be checked without inventing replies.
            return new TaskCompletionSource<ServiceClientResult<Dictionary<string, object?>>>().Task;
        }
    }
}
