using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Identity;

/// <summary>An installed copy of the game, with its player and the kind of its last login.</summary>
sealed record Install(long Id, long Player, string? Login)
{
    /// <summary>Returns the install whose id and secret are in a request.</summary>
    public static Install Read(Call call)
    {
        var credentials = call.Json.Object("install_credentials") ?? throw Refusal.Malformed("\"install_credentials\" is missing.");
        var id = credentials.Number("id");
        var (install, hash) = call.Data.First(
            $"""
            SELECT player, login, secret FROM installs
            WHERE id = {id} AND player IN (SELECT id FROM players WHERE app = {call.App})
            """,
            row => Tuple.Create(new Install(id!.Value, row.GetInt64(0), row[1] as string), row.GetString(2)))
            ?? throw Missing(call, id);

        return Proves(call, hash) ? install : throw Refusals.SecretWrong;
    }

    /// <summary>
    /// Returns the error for an install that was not found. This error makes the game delete its account, so the database is checked for damage
    /// first.
    /// </summary>
    static Exception Missing(Call call, long? id)
    {
        if (call.Data.First($"PRAGMA quick_check(1)", row => row.GetString(0)) != "ok")
            return new IOException("The data is damaged.");

        return call.Data.First($"SELECT secret FROM ended_installs WHERE id = {id}", row => row.GetString(0)) is { } hash && Proves(call, hash)
            ? Refusals.LoginEnded
            : Refusals.AccountNotFound;
    }

    static bool Proves(Call call, string hash) => Secrets.HashToken(call.Json.Object("install_credentials")?.Text("secret") ?? "") == hash;

    /// <summary>Like <see cref="Read"/>, but the request also has to come from the install's player.</summary>
    public static Install ReadSignedIn(Call call)
    {
        var session = Session.Of(call);
        var install = Read(call);
        session.Require(install.Player);
        return install;
    }
}
