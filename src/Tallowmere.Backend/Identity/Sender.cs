using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Identity;

/// <summary>The player for whom a request acts: the one who is signed in, or one whom the application names.</summary>
sealed record Sender(long Player, long App)
{
    public static Sender Of(Call call)
    {
        if (!call.IsFromApp)
        {
            var session = Session.Of(call);
            return new Sender(session.Player, session.App);
        }

        var player = call.Json.Number("qid") ?? throw Refusal.Malformed("The application has to name a player.");
        var app = RequireApp(call);
        return call.Data.Number($"SELECT 1 FROM players WHERE id = {player} AND app = {app}") != null
            ? new Sender(player, app)
            : throw Refusals.AccountNotFound;
    }

    /// <summary>Returns the id of the app that sends the request. Refuses requests of players.</summary>
    public static long RequireApp(Call call) => call.IsFromApp
        ? JsonValue.Create(call.Header("app-id"))?.Number() ?? throw Refusal.Malformed("The application has to name itself.")
        : throw Refusals.Denied;
}
