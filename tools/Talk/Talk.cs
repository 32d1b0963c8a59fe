/*
 * Signs in one player at a back end, then runs typed commands as conversation calls while events
 * from the real-time channel are printed as they arrive. The top-level code first checks the
 * arguments, then sets up the engine, the kit and the conversation package, and registers the
 * event handlers before signing in. Chat then runs as a task that reads and executes commands,
 * while the loop at the end steps the scene until that task is over. The commands share
 * conversationId, which only SetConversation changes after its declaration.
 */
#:project ../../src/Quarro.SocialEngine/Quarro.SocialEngine.csproj

// A command-line chat that shows the real-time channel at work. Start a back end, and then this program several times, with the two addresses
// that the back end prints:
//   dotnet run --project src/Tallowmere.Backend -- FOLDER
//   dotnet run tools/Talk/Talk.cs -- http://127.0.0.1:5000/key-.../ 127.0.0.1:5001
// Each program signs in as a new player, whose login is lost when it ends. "help" lists the commands.

using System.Diagnostics;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Conversation;
using Quarro.Qdk.Services.Parley;
using Quarro.SocialEngine.Core;
using Vessel;

if (args is not [var services, var channel] || !Uri.TryCreate(services, UriKind.Absolute, out var address) || !Uri.TryCreate("tcp://" + channel, UriKind.Absolute, out var channelAddress))
{
    Console.Error.WriteLine("usage: Talk ADDRESS-OF-THE-BACK-END HOST:PORT-OF-ITS-CHANNEL");
    return 1;
}

// Each run has its own folder, so several chats on one computer do not share data.
var folder = Directory.CreateTempSubdirectory("talk");
Device.DataPath = folder.FullName;
try
{
    // The using declarations in this block are disposed in reverse order when it ends, before the
    // finally block deletes the folder.
    using var scene = new Scene();
    Config.Current = new([new(true, LogLevel.Error, "Quarro.Qdk.*", ["console"], null, safeMode: true)]);
    VesselCore.Start();

    using var kit = new SocialEngine(new SocialEngineSettings.Builder("1000000", "1")
    {
        CommonSettings = new CommonSettings.Builder
        {
            ConsoleLoggingMatchPattern = null,
            OverridePreferences = new InMemoryPreferences(),
            ServicesSettings = new ServicesSettings.Builder { QuarroServiceUrl = address.ToString() }.Build(),
        }.Build(),
        ParleySettings = new ParleySettings.Builder { Host = channelAddress.Host, Port = channelAddress.Port, WebSocketUri = new UriBuilder(channelAddress) { Scheme = Uri.UriSchemeWss }.Uri }.Build(),
    }.Build());
    var parley = kit.Parley!.Client;
    using var conversation = new ConversationPackage(kit.ServicesCommon, new ParleyConversationNotifier(parley));
    var talk = conversation.Service!;

    // ---- Messages from the real-time channel ----

    var isConnected = false;
    parley.SessionEstablished += (_, e) =>
    {
        isConnected = true;
        Print($"(connected as player {e.PlayerId})");
    };
    // Only SessionEstablished sets isConnected; here it can only be cleared. The message must come
    // before the clearing, and appears once per lost session, however many other states follow
    // until the next one.
    parley.StateChanged += (_, e) =>
    {
        if (isConnected && e.State is not State.Connected) Print("(disconnected; connecting again …)");
        isConnected &= e.State is State.Connected;
    };
    var notifier = conversation.Notifier!;
    notifier.ChatMessageReceived += (_, e) => Print($"{e.ConversationId}: {e.Message.Pid} says: {e.Message.Text}");
    notifier.MessageEdited += (_, e) => Print($"{e.ConversationId}: {e.Message.Pid} changed message {e.Message.MessageId}");
    notifier.MessageDeleted += (_, e) => Print($"{e.ConversationId}: {e.Message.Pid} removed message {e.Message.MessageId}");
    notifier.ConversationEdited += (_, e) => Print($"{e.ConversationId}: {e.Editor} changed the conversation");
    notifier.InvitationReceived += (_, e) => Print($"{e.Invitation.ConversationId}: {e.Invitation.Sender} invites you");
    notifier.InvitationCancelled += (_, e) => Print($"{e.Invitation.ConversationId}: {e.Invitation.Sender} cancelled the invitation");
    notifier.InvitationAccepted += (_, e) => Print($"{e.Invitation.ConversationId}: {e.Invitation.Receiver} accepted the invitation");
    notifier.InvitationDeclined += (_, e) => Print($"{e.Invitation.ConversationId}: {e.Invitation.Receiver} declined the invitation");
    notifier.PlayersKicked += (_, e) => Print($"{e.ConversationId}: removed: {string.Join(", ", e.KickedPlayers)}");
    notifier.CurrentPlayerKicked += (_, e) => Print($"{e.ConversationId}: you were removed");
    notifier.PlayerSubscribed += (_, e) => Print($"{e.ConversationId}: {e.Pid} joined");
    notifier.PlayerUnsubscribed += (_, e) => Print($"{e.ConversationId}: {e.Pid} left");
    notifier.ConversationCreated += (_, e) => Print($"{e.ConversationId}: {e.Pid} started a conversation with you");
    notifier.ConversationDeleted += (_, e) => Print($"{e.ConversationId}: the conversation was deleted");
    notifier.ConversationLiked += (_, e) => Print($"{e.ConversationId}: {e.Pid} likes the conversation");
    notifier.ConversationUnliked += (_, e) => Print($"{e.ConversationId}: {e.Pid} no longer likes the conversation");
    notifier.UsersBlocked += (_, e) => Print($"{e.ConversationId}: {e.Pid} blocked somebody");
    notifier.UsersUnblocked += (_, e) => Print($"{e.ConversationId}: {e.Pid} unblocked somebody");

    // ---- Commands ----

    var conversationId = "";   // the id of the conversation that the player has joined; empty if none
    // The key is the first word of a command, and Run receives the rest of the line. The spaces in
    // the help texts align the descriptions: verb, space and padded argument take 15 characters in
    // each.
    var commands = new Dictionary<string, (string Help, Func<string, Task<Result>> Run)>
    {
        ["create"] = ("NAME    starts a conversation", async name => SetConversation(name, await talk.Create(new CreateParameters.Builder { ConversationId = name, AccessType = AccessType.Private }.Build()))),
        ["invite"] = ("PLAYER  invites the player with this number", async player => await Invite(new(player))),
        ["accept"] = ("NAME    accepts an invitation", async name => SetConversation(name, await talk.AcceptInvite(name))),
        ["say"] = ("TEXT       sends a message to the conversation", async text => await talk.Message(new MessageParameters.Builder(conversationId, text, null).Build())),
        ["leave"] = ("         leaves the conversation", async _ => SetConversation("", await talk.Unsubscribe(conversationId))),
    };

    async Task<Result> Invite(Pid player)
    {
        var result = await talk.Invite(conversationId, [player]);
        // A successful call does not prove that the invitation was sent, so the player must also
        // be in the list of sent ones.
        return result.IsSuccessful && !result.SuccessValue.InviteSentPids.Contains(player) ? Result.Error(null, "This player cannot be invited, or was invited already.") : result;
    }

    // Changes the conversation only on success and hands the result on, so that RunCommand can
    // report it.
    Result SetConversation(string name, Result result)
    {
        if (result.IsSuccessful) conversationId = name;
        return result;
    }

    async Task RunCommand(string command)
    {
        // Splits at the first space only: "say hello all" gives "say" and "hello all", and "leave"
        // gives an empty rest. An empty line and "help" are not in the dictionary, so both print
        // the list.
        var (verb, rest) = command.Trim().Split(' ', 2) is [var first, var second] ? (first, second.Trim()) : (command.Trim(), "");
        if (!commands.TryGetValue(verb, out var found))
        {
            foreach (var (name, (help, _)) in commands) Print($"{name} {help}");
            return;
        }
        var result = await found.Run(rest);
        Print(result.IsSuccessful ? "ok" : $"Failed: {result.ErrorInfo.Message}");
    }

    // Reads the console on a pool thread, because ReadLine blocks. It returns null at the end of
    // the input, which ends the chat and with it the frame loop.
    async Task Chat()
    {
        var login = await kit.Authentication!.Flow.Login(true);
        if (!login.IsSuccessful)
        {
            Print($"Signing in failed: {login.ErrorInfo.Message}");
            return;
        }
        Print($"You are player {login.SuccessValue.GameAccount!.PlayerId}.");
        await parley.WaitForSessionEstablished()!;   // the kit connects to the channel after signing in
        while (await Task.Run(Console.ReadLine) is { } command) await RunCommand(command);
    }

    // ---- Frame loop, without a window ----

    var chat = Chat();
    for (var last = Stopwatch.GetTimestamp(); !chat.IsCompleted;)
    {
        Thread.Sleep(10);
        var now = Stopwatch.GetTimestamp();
        // Passes the time that really went by, since Sleep may take longer than 10 ms. The time
        // spent in Step itself counts towards the next frame, because last becomes now and not a
        // new timestamp.
        scene.Step(Stopwatch.GetElapsedTime(last, now));
        last = now;
    }
    // The task is already complete here; awaiting it rethrows an exception that ended the chat,
    // which would otherwise go unnoticed.
    await chat;
    return 0;
}
finally { folder.Delete(recursive: true); }

static void Print(string text) => Console.WriteLine(text);
