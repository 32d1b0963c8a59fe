using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Identity;

/// <summary>The session of a signed-in player, which is found by the hash of its token.</summary>
sealed record Session(string TokenHash, long Player, long App, long Expires)
{
    const string Scheme = "token ";

    /// <summary>Seconds for which expired tokens are kept, so that they can be distinguished from unknown ones.</summary>
    const int KeptSeconds = 30 * 24 * 60 * 60;

    /// <summary>Returns the session of a request, by the token in its header.</summary>
    public static Session Of(Call call)
    {
        var header = call.Header("Authorization") ?? "";
        if (!header.StartsWith(Scheme, StringComparison.Ordinal))
            throw new Refusal(401, "vesk.auth.Missing", "This needs a signed-in player.");

        return Of(call.Data, header[Scheme.Length..], call.Now);
    }

    /// <summary>Returns the session of a token. Refuses an unknown or expired one.</summary>
    public static Session Of(Transaction data, string token, long now)
    {
        var hash = Secrets.HashToken(token);
        var session = data.First(
            $"SELECT player, app, expires FROM tokens JOIN players ON players.id = player WHERE print = {hash}",
            row => new Session(hash, row.GetInt64(0), row.GetInt64(1), row.GetInt64(2)));

        return session switch
        {
            null => throw new Refusal(403, "vesk.auth.NetworkTokenInvalid", "The token is unknown."),
            _ when session.Expires <= now => throw new Refusal(403, "vesk.auth.Expired", "The token has expired."),
            _ => session,
        };
    }

    /// <summary>Returns the session of a request to an app. Refuses players of other apps.</summary>
    public static Session In(Call call)
    {
        var session = Of(call);
        return session.App == call.App ? session : throw NotYours;
    }

    /// <summary>Returns the player in the path. Refuses requests of other players.</summary>
    public static long Own(Call call)
    {
        In(call).Require(call.Player);
        return call.Player;
    }

    /// <summary>Creates a token for a player. Only its hash is stored.</summary>
    public static string Begin(Call call, long player, long expires)
    {
        var token = Secrets.NewToken();
        call.Data.Run($"DELETE FROM tokens WHERE expires < {call.Now - KeptSeconds}");
        call.Data.Run($"INSERT INTO tokens(print, player, expires) VALUES ({Secrets.HashToken(token)}, {player}, {expires})");
        return token;
    }

    /// <summary>The hash of the token in a request, which is in the header or, if it is to be renewed, in the body.</summary>
    public static string TokenHashIn(Call call) =>
        Secrets.HashToken(call.Header("Authorization") is { } header && header.StartsWith(Scheme, StringComparison.Ordinal) ? header[Scheme.Length..] : call.Json.Text("token") ?? "");

    /// <summary>Refuses the request if it concerns another player's data.</summary>
    public void Require(long player)
    {
        if (player != Player)
            throw NotYours;
    }

    /// <summary>Allows this token to read another player's saved game, so that a person who has two can compare them and choose one.</summary>
    public void GrantReading(Call call, long player) =>
        call.Data.Run($"INSERT OR IGNORE INTO readers(token, player) VALUES ({TokenHash}, {player})");

    /// <summary>Refuses the request if the session may not read the player's saved game.</summary>
    public void RequireReading(Call call, long player)
    {
        if (player != Player && call.Data.Number($"SELECT 1 FROM readers WHERE token = {TokenHash} AND player = {player}") == null)
            throw NotYours;
    }

    static Refusal NotYours => new(403, "vesk.auth.NotPermitted", "This belongs to another player.");
}
