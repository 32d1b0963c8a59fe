using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Identity;

/// <summary>One copy of the game, the player it plays as, and the kind of login that brought it there.</summary>
sealed record Install(long Id, long Player, string? Login)
{
    /// <summary>The install whose id and secret a request brings.</summary>
    public static Install Read(Call call)
    {
        var credentials = call.Json.Object("install_credentials") ?? throw Refusal.Malformed("\"install_credentials\" is missing.");
        var id = credentials.Number("id");
        var (install, print) = call.Data.First(
            $"""
            SELECT player, login, secret FROM installs
            WHERE id = {id} AND player IN (SELECT id FROM players WHERE app = {call.App})
            """,
            row => Tuple.Create(new Install(id!.Value, row.GetInt64(0), row[1] as string), row.GetString(2)))
            ?? throw Missing(call, id);

        return Proves(call, print) ? install : throw Refusals.SecretWrong;
    }

    /// <summary>Why there is no such install. The game then forgets its account, so the answer is only given from intact data.</summary>
    static Exception Missing(Call call, long? id)
    {
        if (call.Data.First($"PRAGMA quick_check(1)", row => row.GetString(0)) != "ok")
            return new IOException("The data is damaged.");

        return call.Data.First($"SELECT secret FROM ended_installs WHERE id = {id}", row => row.GetString(0)) is { } print && Proves(call, print)
            ? Refusals.LoginEnded
            : Refusals.AccountNotFound;
    }

    static bool Proves(Call call, string print) => Secrets.Print(call.Json.Object("install_credentials")?.Text("secret") ?? "") == print;

    /// <summary>The same, when the request also has to come from the player who is signed in.</summary>
    public static Install ReadSignedIn(Call call)
    {
        var session = Session.Of(call);
        var install = Read(call);
        session.Require(install.Player);
        return install;
    }
}
