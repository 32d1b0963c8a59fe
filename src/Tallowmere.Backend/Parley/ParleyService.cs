/*
 * Pushes a text to the live sessions of listed players, or of the sender's whole app, after
 * checking that an application sends it.
 */
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Parley;

/// <summary>Publishes texts on the real-time channel. Only the application may do this, because players could forge notifications.</summary>
sealed class ParleyService : Service
{
    public override Route[] Routes =>
    [
        new("POST", "parley/sendCorvidMessage", Send),
        new("POST", "parley/publish-to-app", SendToApp),
    ];

    static Answer Send(Call call)
    {
        Sender.RequireApp(call);
        // An entry that yields null matches no session.
        var players = call.Json.List("toQids").Select(player => player.Number()).ToHashSet();
        call.Push(session => players.Contains(session.Player), new PushedText(call.Json.RequireText("serviceName"), call.Json.RequireText("msg")));
        return Answer.Data(true);
    }

    static Answer SendToApp(Call call)
    {
        var app = Sender.RequireApp(call);
        // The app comes from RequireApp and not from the body, so a sender reaches only sessions
        // of that app.
        call.Push(session => session.App == app, new PushedText(call.Json.RequireText("type"), call.Json.RequireText("msg")));
        return Answer.Data(true);
    }
}
