using System.Globalization;
using System.Text.Json.Nodes;
using System.Threading.Channels;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Parley;

/// <summary>A client on the real-time channel: has its commands answered, and hears what is pushed to its player.</summary>
sealed class Caller(Wire wire, BackendOptions options, DataFile data, FaultSwitch faults)
{
    const int Malformed = 400;
    const int Inactive = 401;
    const int Failed = 500;
    const int TokenMissing = 1001;
    const int ClientMissing = 1002;
    const int TokenInvalid = 1100;
    const int ClientInvalid = 1103;
    const int AlreadyOpen = 1202;

    /// <summary>Who lets so many texts wait does not listen any more.</summary>
    const int MostWaiting = 1000;

    readonly Channel<(string Text, bool Whole)> outgoing = Channel.CreateBounded<(string, bool)>(MostWaiting);
    volatile Session? session;
    volatile bool mute;

    /// <summary>Nothing until the client has shown whose it is.</summary>
    public Session? Session => session;

    /// <summary>Stays with the client until one side ends the connection.</summary>
    public async Task Serve(CancellationToken gone, CancellationToken stopping)
    {
        using var ending = CancellationTokenSource.CreateLinkedTokenSource(gone, stopping);
        Task[] both = [Listen(ending.Token), Speak(ending.Token)];
        await Task.WhenAny(both);
        if (!mute)
            await wire.Close().ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);   // while reading goes on: to break that off is to hang up

        await ending.CancelAsync();
        await Task.WhenAll(both).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
    }

    public void Say(string text)
    {
        if (!outgoing.Writer.TryWrite((text, true)))
            End();
    }

    /// <summary>Says no to a command, and asks the client to leave if <paramref name="close"/> is set.</summary>
    public void Refuse(string command, int code, string message, bool close = false)
    {
        if (code == Inactive)
            session = null;

        var error = new JsonObject { ["cmd"] = command, ["errorCode"] = code, ["errorMessage"] = message };
        Say($"isys close:{(close ? 1 : 0)} error:{error.ToJsonString()}");
    }

    public void EndSession() => Refuse("session", Inactive, "The session has ended.");

    /// <summary>Ends the connection when all has been said.</summary>
    public void End() => outgoing.Writer.TryComplete();

    /// <summary>Ends the connection after these words, which are not the end of a text.</summary>
    public void BreakOff(string words) => outgoing.Writer.TryWrite((words, false));

    /// <summary>Neither hears nor says anything any more, without leaving.</summary>
    public void Hang() => mute = true;

    async Task Listen(CancellationToken ending)
    {
        Strikes("connect");
        while (!mute && await wire.Read(ending) is { } line)
        {
            var command = line.Split(' ') is ["5", var name, ..] ? name : "";
            if (!Strikes(command))
                Answer(command, line);
        }

        if (mute)
            await Task.Delay(Timeout.Infinite, ending);
    }

    async Task Speak(CancellationToken ending)
    {
        await foreach (var (text, whole) in outgoing.Reader.ReadAllAsync(ending))
        {
            if (!mute)
                await wire.Write(text, whole, ending);

            if (!whole)
                return;
        }
    }

    /// <summary>Whether a planned fault takes the place of what would happen now.</summary>
    bool Strikes(string moment) => faults.TakeFromChannel(moment) is { } fault && !fault.Play(this, moment);

    void Answer(string command, string line)
    {
        switch (command)
        {
            case "ping":
                Say("pong");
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

    /// <summary>A token of the channel tells its kind, the network of the player, the app, and then the token that goes with requests.</summary>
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
            Say(FormattableString.Invariant($"session gid:{found.App} uid:{found.Player}"));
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

    /// <summary>The word behind a key.</summary>
    static string? Field(string line, string key) => line.Split(key, 2) is [_, var rest] ? rest.Split(' ')[0] : null;
}
