using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Messaging;

/// <summary>Stores how players can be reached, and whether they agree to it. Messages are written to the outbox.</summary>
sealed class MessagingService : Service
{
    /// <summary>Seconds after which a player who has postponed the question about news may be asked again.</summary>
    const int BackoffSeconds = 30 * 24 * 60 * 60;

    public override string Tables => """
        CREATE TABLE IF NOT EXISTS email_contacts(
            player INTEGER PRIMARY KEY REFERENCES players,
            email TEXT COLLATE NOCASE,
            locale TEXT,
            opt_out INTEGER);
        CREATE TABLE IF NOT EXISTS push_contacts(
            player INTEGER NOT NULL REFERENCES players,
            device TEXT NOT NULL,
            platform TEXT NOT NULL,
            token TEXT NOT NULL,
            locale TEXT,
            PRIMARY KEY(player, device)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS consent_backoffs(
            email TEXT PRIMARY KEY COLLATE NOCASE,
            expires INTEGER NOT NULL) WITHOUT ROWID;
        """;

    public override Route[] Routes =>
    [
        new("PUT", "messaging/v1/app/{app}/channel/pn/id/{player}", SavePushContact),
        new("PUT", "messaging/v1/app/{app}/channel/email/id/{player}", SaveEmailContact),
        new("POST", "messaging/v1/app/{app}/channel/email/consent", ShouldAsk),
        new("POST", "messaging/v1/app/{app}/channel/email/address/{address}/backoff", PostponeConsent),
        new("GET", "messaging/v1/app/{app}/channel/email/id/{player}/optouts", OptOuts),
        new("POST", "messaging/v1/app/{app}/channel/email/id/{player}/optouts", SetOptOuts),
        new("POST", "messaging/v1/app/{app}/channel/{channel}/id/{player}/send", Send),
        new("POST", "messaging/v1/app/{app}/channel/{channel}/batchsend", SendBatch),
    ];

    static Answer SavePushContact(Call call)
    {
        // A push token is an address, not a secret. It is stored as it is, because a hash could not be used to send messages.
        var json = call.Json;
        call.Data.Run($"""
            INSERT OR REPLACE INTO push_contacts(player, device, platform, token, locale)
            VALUES ({Session.Own(call)}, {json.Text("device_id") ?? ""}, {json.RequireText("platform")}, {json.RequireText("token")}, {json.Text("locale")})
            """);
        return Answer.Data(null);
    }

    static Answer SaveEmailContact(Call call)
    {
        Contacts.Save(call, Session.Own(call), call.Json.RequireText("email"), call.Json.Text("locale"), call.Json.Flag("opt_out"));
        return Answer.Data(null);
    }

    static Answer ShouldAsk(Call call)
    {
        Session.In(call);
        var email = call.Json.RequireText("email");
        var putOff = call.Data.Number($"SELECT 1 FROM consent_backoffs WHERE email = {email} AND expires > {call.Now}") != null;
        return Answer.Data(new JsonObject { ["ask_consent"] = !putOff && !Contacts.HasAnswered(call, email) });
    }

    static Answer PostponeConsent(Call call)
    {
        Session.In(call);
        call.Data.Run($"""
            INSERT OR REPLACE INTO consent_backoffs(email, expires) VALUES ({call["address"]}, {call.Now + BackoffSeconds})
            """);
        return Answer.Data(null);
    }

    static Answer OptOuts(Call call)
    {
        var player = Session.Own(call);
        var optOut = call.Data.Number($"SELECT opt_out FROM email_contacts WHERE player = {player}") ?? 1;   // without an answer, players have not agreed
        return Answer.Data(new JsonObject
        {
            ["global"] = new JsonObject { ["opt_out"] = 0 },
            ["apps"] = new JsonArray(new JsonObject { ["app_id"] = call["app"], ["opt_out"] = optOut }),
        });
    }

    static Answer SetOptOuts(Call call)
    {
        var player = Session.Own(call);
        foreach (var app in call.Json.List("apps").OfType<JsonObject>().Where(app => app.Text("app_id") == call["app"]))
        {
            call.Data.Run($"""
                INSERT INTO email_contacts(player, opt_out) VALUES ({player}, {app.Flag("opt_out")})
                ON CONFLICT(player) DO UPDATE SET opt_out = excluded.opt_out
                """);
        }

        return Answer.Data(null);
    }

    static Answer Send(Call call)
    {
        Session.In(call);
        Put(call, call["player"], call.Json);
        return Answer.Data(null);
    }

    static Answer SendBatch(Call call)
    {
        Session.In(call);
        var messages = call.Body as JsonArray ?? throw Refusal.Malformed("The body is not a list.");
        foreach (var message in messages)
        {
            var json = message as JsonObject ?? throw Refusal.Malformed("A message is not an object.");
            Put(call, json.RequireText("qid"), json);
        }

        return Answer.Data(new JsonArray([.. messages.Select(_ => new JsonObject { ["status_code"] = 0 })]));
    }

    /// <summary>Writes a message to the outbox. It contains only the number of its template, because the maker has the texts.</summary>
    static void Put(Call call, string player, JsonObject message) =>
        call.Outbox.Put($"player {player} by {call["channel"]}", $"Template {message.Text("template_id")}", message["params"]?.ToJsonString() ?? "");
}
