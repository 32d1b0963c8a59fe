#:project ../../src/Quarro.SocialEngine/Quarro.SocialEngine.csproj

// Lets players talk from the command line, to see the real-time channel at work. Start a back end, and then as many of these as you like, with the
// two addresses that it prints:
//   dotnet run --project src/Tallowmere.Backend -- FOLDER
//   dotnet run tools/Talk/Talk.cs -- http://127.0.0.1:5000/key-.../ 127.0.0.1:5001
// Each is a new player, who is forgotten when it ends. "help" lists the commands.

using System.Diagnostics;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Conversation;
using Quarro.Qdk.Services.Parley;
using Quarro.SocialEngine.Core;
using Vessel;

if (args is not [var services, var channel] || !Uri.TryCreate(services, UriKind.Absolute, out var address) || !Uri.TryCreate("tcp://" + channel, UriKind.Absolute, out var line))
{
    Console.Error.WriteLine("usage: Talk ADDRESS-OF-THE-BACK-END HOST:PORT-OF-ITS-CHANNEL");
    return 1;
}

var folder = Directory.CreateTempSubdirectory("talk");
Device.DataPath = folder.FullName;
try
{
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
        ParleySettings = new ParleySettings.Builder { Host = line.Host, Port = line.Port, WebSocketUri = new UriBuilder(line) { Scheme = Uri.UriSchemeWss }.Uri }.Build(),
    }.Build());
    var parley = kit.Parley!.Client;
    using var conversation = new ConversationPackage(kit.ServicesCommon, new ParleyConversationNotifier(parley));
    var talk = conversation.Service!;

    // ---- What is heard ----

    var isOnLine = false;
    parley.SessionEstablished += (_, e) =>
    {
        isOnLine = true;
        Say($"(on the line as player {e.PlayerId})");
    };
    parley.StateChanged += (_, e) =>
    {
        if (isOnLine && e.State is not State.Connected) Say("(the line is dead, and will come back by itself)");
        isOnLine &= e.State is State.Connected;
    };
    var news = conversation.Notifier!;
    news.ChatMessageReceived += (_, e) => Say($"{e.ConversationId}: {e.Message.Pid} says: {e.Message.Text}");
    news.MessageEdited += (_, e) => Say($"{e.ConversationId}: {e.Message.Pid} changed message {e.Message.MessageId}");
    news.MessageDeleted += (_, e) => Say($"{e.ConversationId}: {e.Message.Pid} removed message {e.Message.MessageId}");
    news.ConversationEdited += (_, e) => Say($"{e.ConversationId}: {e.Editor} changed the conversation");
    news.InvitationReceived += (_, e) => Say($"{e.Invitation.ConversationId}: {e.Invitation.Sender} invites you");
    news.InvitationCancelled += (_, e) => Say($"{e.Invitation.ConversationId}: {e.Invitation.Sender} takes the invitation back");
    news.InvitationAccepted += (_, e) => Say($"{e.Invitation.ConversationId}: {e.Invitation.Receiver} accepts");
    news.InvitationDeclined += (_, e) => Say($"{e.Invitation.ConversationId}: {e.Invitation.Receiver} declines");
    news.PlayersKicked += (_, e) => Say($"{e.ConversationId}: {string.Join(", ", e.KickedPlayers)} removed");
    news.CurrentPlayerKicked += (_, e) => Say($"{e.ConversationId}: you were removed");
    news.PlayerSubscribed += (_, e) => Say($"{e.ConversationId}: {e.Pid} comes");
    news.PlayerUnsubscribed += (_, e) => Say($"{e.ConversationId}: {e.Pid} leaves");
    news.ConversationCreated += (_, e) => Say($"{e.ConversationId}: {e.Pid} begins a conversation with you");
    news.ConversationDeleted += (_, e) => Say($"{e.ConversationId}: the conversation is over");
    news.ConversationLiked += (_, e) => Say($"{e.ConversationId}: {e.Pid} likes it");
    news.ConversationUnliked += (_, e) => Say($"{e.ConversationId}: {e.Pid} does not like it any more");
    news.UsersBlocked += (_, e) => Say($"{e.ConversationId}: {e.Pid} blocked somebody");
    news.UsersUnblocked += (_, e) => Say($"{e.ConversationId}: {e.Pid} let somebody in again");

    // ---- What can be said ----

    var here = "";   // the conversation that the player is in
    var commands = new Dictionary<string, (string Help, Func<string, Task<Result>> Run)>
    {
        ["create"] = ("NAME    begins a conversation", async name => Enter(name, await talk.Create(new CreateParameters.Builder { ConversationId = name, AccessType = AccessType.Private }.Build()))),
        ["invite"] = ("PLAYER  invites somebody by their number", async player => await Invite(new(player))),
        ["accept"] = ("NAME    accepts an invitation", async name => Enter(name, await talk.AcceptInvite(name))),
        ["say"] = ("TEXT       writes to all who are there", async text => await talk.Message(new MessageParameters.Builder(here, text, null).Build())),
        ["leave"] = ("         leaves the conversation", async _ => Enter("", await talk.Unsubscribe(here))),
    };

    async Task<Result> Invite(Pid player)
    {
        var result = await talk.Invite(here, [player]);
        return result.IsSuccessful && !result.SuccessValue.InviteSentPids.Contains(player) ? Result.Error(null, "They cannot be invited, or are already.") : result;
    }

    Result Enter(string name, Result result)
    {
        if (result.IsSuccessful) here = name;
        return result;
    }

    async Task Obey(string command)
    {
        var (verb, rest) = command.Trim().Split(' ', 2) is [var first, var second] ? (first, second.Trim()) : (command.Trim(), "");
        if (!commands.TryGetValue(verb, out var found))
        {
            foreach (var (name, (help, _)) in commands) Say($"{name} {help}");
            return;
        }
        var result = await found.Run(rest);
        Say(result.IsSuccessful ? "ok" : $"That did not work: {result.ErrorInfo.Message}");
    }

    async Task Play()
    {
        var login = await kit.Authentication!.Flow.Login(true);
        if (!login.IsSuccessful)
        {
            Say($"Nobody could sign in: {login.ErrorInfo.Message}");
            return;
        }
        Say($"You are player {login.SuccessValue.GameAccount!.PlayerId}.");
        await parley.WaitForSessionEstablished()!;   // the kit opens the line for whoever signs in
        while (await Task.Run(Console.ReadLine) is { } command) await Obey(command);
    }

    // ---- Frames, without a window ----

    var playing = Play();
    for (var last = Stopwatch.GetTimestamp(); !playing.IsCompleted;)
    {
        Thread.Sleep(10);
        var now = Stopwatch.GetTimestamp();
        scene.Step(Stopwatch.GetElapsedTime(last, now));
        last = now;
    }
    await playing;
    return 0;
}
finally { folder.Delete(recursive: true); }

static void Say(string text) => Console.WriteLine(text);
