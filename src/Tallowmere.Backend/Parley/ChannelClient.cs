using System.Globalization;
using System.Text.Json.Nodes;
using System.Threading.Channels;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Parley;

/// <summary>A client on the real-time channel. Its commands are answered, and it receives the texts that are pushed to its player.</summary>
/// <param name="sessionBegun">Called when the client begins a session.</param>
sealed class ChannelClient(Wire wire, BackendOptions options, DataFile data, FaultInjector faults, Action sessionBegun)
{
    const int Malformed = 400;
    const int Inactive = 401;
    const int Failed = 500;
    const int TokenMissing = 1001;
    const int ClientMissing = 1002;
    const int TokenInvalid = 1100;
    const int ClientInvalid = 1103;
    const int AlreadyOpen = 1202;

    /// <summary>The greatest length of a command's name. Errors repeat the name.</summary>
    const int LongestName = 100;

    /// <summary>The greatest number of texts in the queue. A client that does not receive them is disconnected.</summary>
    const int MostWaiting = 1000;

    /// <summary>
    /// The greatest number of answers in the queue of a client without a session. Any user of this computer can open many connections, and longer queues
    /// would fill the memory.
    /// </summary>
    const int MostWaitingBeforeSession = 20;

    readonly Channel<(string Text, bool Whole)> outgoing = Channel.CreateBounded<(string, bool)>(MostWaiting);
    volatile Session? session;
    volatile bool mute;

    /// <summary>The client's session; null until it has sent a valid token.</summary>
    public Session? Session => session;

    /// <summary>Serves the client until one side closes the connection.</summary>
    public async Task Serve(CancellationToken gone, CancellationToken stopping)
    {
        using var ending = CancellationTokenSource.CreateLinkedTokenSource(gone, stopping);
        Task[] both = [ReadCommands(ending.Token), SendQueue(ending.Token)];
        await Task.WhenAny(both);
        if (!mute)
            await wire.Close().ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);   // before reading is cancelled, because that would abort the connection

        await ending.CancelAsync();
        await Task.WhenAll(both).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
    }

    public void Send(string text)
    {
        if (!outgoing.Writer.TryWrite((text, true)))
            End();
    }

    /// <summary>Refuses a command, and asks the client to disconnect if <paramref name="close"/> is set.</summary>
    public void Refuse(string command, int code, string message, bool close = false)
    {
        if (code == Inactive)
            session = null;

        var error = new JsonObject { ["cmd"] = command, ["errorCode"] = code, ["errorMessage"] = message };
        Send($"isys close:{(close ? 1 : 0)} error:{error.ToJsonString()}");
    }

    public void EndSession() => Refuse("session", Inactive, "The session has ended.");

    /// <summary>Closes the connection when the queue is sent.</summary>
    public void End() => outgoing.Writer.TryComplete();

    /// <summary>Sends an incomplete text, and then closes the connection.</summary>
    public void SendIncomplete(string words) => outgoing.Writer.TryWrite((words, false));

    /// <summary>Stops reading and sending, but keeps the connection open.</summary>
    public void Hang() => mute = true;

    async Task ReadCommands(CancellationToken ending)
    {
        ApplyFault("connect");
        while (!mute && await wire.Read(ending) is { } line)
        {
            if (session == null && outgoing.Reader.Count >= MostWaitingBeforeSession)
                return;

            var command = line.Split(' ') is ["5", { Length: <= LongestName } name, ..] ? name : "";
            if (!ApplyFault(command))
                Answer(command, line);
        }

        if (mute)
            await Task.Delay(Timeout.Infinite, ending);
    }

    async Task SendQueue(CancellationToken ending)
    {
        await foreach (var (text, whole) in outgoing.Reader.ReadAllAsync(ending))
        {
            if (!mute)
                await wire.Write(text, whole, ending);

            if (!whole)
                return;
        }
    }

    /// <summary>Applies a planned fault. Returns whether it replaces the normal answer.</summary>
    bool ApplyFault(string moment) => faults.TakeFromChannel(moment) is { } fault && !fault.Play(this, moment);

    void Answer(string command, string line)
    {
        switch (command)
        {
            case "ping":
                Send("pong");
                break;
            case "session":
                Begin(Field(line, " access_token:"), Field(line, " cid:"));
                break;
            default:
                Refuse(command, Malformed, "There is no such command.");
                break;
        }
    }

    void Begin(string? token, string? client)
    {
        const string Command = "session";
        if (string.IsNullOrEmpty(token))
            Refuse(Command, TokenMissing, "A session needs a token.");
        else if (string.IsNullOrEmpty(client))
            Refuse(Command, ClientMissing, "A session needs the number of the client's platform.");
        else if (!int.TryParse(client, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out _))
            Refuse(Command, ClientInvalid, "The client's platform is a whole number.");
        else if (session != null)
            Refuse(Command, AlreadyOpen, "There is a session already.");
        else
            Begin(token);
    }

    /// <summary>Begins a session. A token for the channel consists of its kind, the player's network, the app, and the token that requests use.</summary>
    void Begin(string token)
    {
        try
        {
            using var transaction = data.Begin();
            var parts = token.Split('|', 4);
            var found = Session.Of(transaction, parts[^1], options.Clock.GetUtcNow().ToUnixTimeSeconds());
            if (parts is not ["nat", _, var app, _] || app != found.App.ToString(CultureInfo.InvariantCulture))
                throw Refusal.Malformed("The token is for another app.");

            session = found;
            sessionBegun();
            Send(FormattableString.Invariant($"session gid:{found.App} uid:{found.Player}"));
        }
        catch (Refusal refusal)
        {
            Refuse("session", TokenInvalid, refusal.Message);
        }
        catch (Exception e)
        {
            options.OnError?.Invoke(e);
            Refuse("session", Failed, "The back end cannot answer now.");
        }
    }

    /// <summary>Returns the word after a key; null if the key is missing.</summary>
    static string? Field(string line, string key) => line.Split(key, 2) is [_, var rest] ? rest.Split(' ')[0] : null;
}
