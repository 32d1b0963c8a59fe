using System.Net;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Compliance;

/// <summary>Serves the privacy page and the terms of use. The PIN has no effect here, because the pages are the same for everyone.</summary>
sealed class ComplianceService : Service
{
    public const string PortalPath = "portal/";

    public override Route[] Routes =>
    [
        new("POST", "compliance/v1/apps/{app}/players/{player}/pin", CreatePin),
        new("GET", PortalPath, ShowPortal) { IsPublic = true },
        new("GET", "terms/", static _ => Page("Terms", """
            <p>You play with services that run on this computer. They cost nothing, they promise nothing, and nobody else can see what you do.</p>
            <p>Play as much as you like, and blow out the candle before you go to sleep.</p>
            """)) { IsPublic = true },
    ];

    static Answer CreatePin(Call call)
    {
        var player = Session.Own(call);
        return Answer.Data(new JsonObject { ["app_id"] = call.App, ["player_id"] = player, ["pin"] = Secrets.NewCode() });
    }

    static Answer ShowPortal(Call call) => Page("Your data", $"""
        <p>You play with services that run on this computer, and what they keep stays here: accounts with the mail addresses given
        for them, saved games, scores, the mails that a real service would send, and the newest reports of what the game did.</p>
        <p>All of it, and what the game itself remembers, is in the folder
        <code>{WebUtility.HtmlEncode(Path.GetFullPath(call.Options.PlayerFolder ?? call.Options.Folder))}</code>.
        To delete it, close the game and delete that folder.</p>
        """);

    static Answer Page(string title, string text) => new(
        200,
        $$"""
        <!doctype html>
        <html lang="en">
        <meta charset="utf-8">
        <meta name="viewport" content="width=device-width">
        <title>Tallowmere: {{title}}</title>
        <style>
            body { max-width: 34em; margin: 4em auto; padding: 0 1em; font: 1.1em/1.6 Nunito, sans-serif; color: #f3e6c8; background: #221a38 }
            h1 { font-family: Fraunces, serif; color: #ffc766 }
            code { color: #ffc766; overflow-wrap: anywhere }
        </style>
        <h1>{{title}}</h1>
        {{text}}
        </html>
        """,
        ("Content-Type", "text/html; charset=utf-8"));
}
