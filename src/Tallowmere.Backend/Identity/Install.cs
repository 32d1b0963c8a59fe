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
            ?? throw Missing(call);

        return Secrets.Print(credentials.Text("secret") ?? "") == print ? install : throw Refusals.SecretWrong;
    }

    /// <summary>An install forgets its account on this word, so only data that is whole may give it.</summary>
    static Exception Missing(Call call) =>
        call.Data.First($"PRAGMA quick_check(1)", row => row.GetString(0)) == "ok"
            ? Refusals.AccountNotFound
            : new IOException("The data is damaged.");

    /// <summary>The same, when the request also has to come from the player who is signed in.</summary>
    public static Install ReadSignedIn(Call call)
    {
        var session = Session.Of(call);
        var install = Read(call);
        session.Require(install.Player);
        return install;
    }
}
