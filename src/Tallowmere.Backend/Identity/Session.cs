using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Identity;

/// <summary>Who sends a request, by the token in its header.</summary>
sealed record Session(string Print, long Player, long App, long Expires)
{
    const string Scheme = "token ";

    /// <summary>Remembered after their end for this long: an expired token is told from an unknown one.</summary>
    const int KeptSeconds = 30 * 24 * 60 * 60;

    public static Session Of(Call call)
    {
        var header = call.Header("Authorization") ?? "";
        if (!header.StartsWith(Scheme, StringComparison.Ordinal))
            throw new Refusal(401, "vesk.auth.Missing", "This needs a signed-in player.");

        return Of(call.Data, header[Scheme.Length..], call.Now);
    }

    /// <summary>The session of a token, which has to be good now.</summary>
    public static Session Of(Transaction data, string token, long now)
    {
        var print = Secrets.Print(token);
        var session = data.First(
            $"SELECT player, app, expires FROM tokens JOIN players ON players.id = player WHERE print = {print}",
            row => new Session(print, row.GetInt64(0), row.GetInt64(1), row.GetInt64(2)));

        return session switch
        {
            null => throw new Refusal(403, "vesk.auth.NetworkTokenInvalid", "The token is unknown."),
            _ when session.Expires <= now => throw new Refusal(403, "vesk.auth.Expired", "The token has expired."),
            _ => session,
        };
    }

    /// <summary>The session behind a request for an app, which has to be the player's.</summary>
    public static Session In(Call call)
    {
        var session = Of(call);
        return session.App == call.App ? session : throw NotYours;
    }

    /// <summary>The player in the path, who has to be the sender.</summary>
    public static long Own(Call call)
    {
        In(call).Require(call.Player);
        return call.Player;
    }

    /// <summary>Gives a player a token. Only its print is kept.</summary>
    public static string Begin(Call call, long player, long expires)
    {
        var token = Secrets.NewToken();
        call.Data.Run($"DELETE FROM tokens WHERE expires < {call.Now - KeptSeconds}");
        call.Data.Run($"INSERT INTO tokens(print, player, expires) VALUES ({Secrets.Print(token)}, {player}, {expires})");
        return token;
    }

    /// <summary>The print of the token that a request brings: in its header, or in its body to be renewed.</summary>
    public static string PrintIn(Call call) =>
        Secrets.Print(call.Header("Authorization") is { } header && header.StartsWith(Scheme, StringComparison.Ordinal) ? header[Scheme.Length..] : call.Json.Text("token") ?? "");

    /// <summary>Refuses the session what belongs to another player.</summary>
    public void Require(long player)
    {
        if (player != Player)
            throw NotYours;
    }

    /// <summary>Lets this token look at another player's save, so that a person with two can choose between them.</summary>
    public void LetRead(Call call, long player) =>
        call.Data.Run($"INSERT OR IGNORE INTO readers(token, player) VALUES ({Print}, {player})");

    /// <summary>Refuses the session the save of a player that it may not even look at.</summary>
    public void RequireReading(Call call, long player)
    {
        if (player != Player && call.Data.Number($"SELECT 1 FROM readers WHERE token = {Print} AND player = {player}") == null)
            throw NotYours;
    }

    static Refusal NotYours => new(403, "vesk.auth.NotPermitted", "This belongs to another player.");
}
