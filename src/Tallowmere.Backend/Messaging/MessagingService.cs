using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Messaging;

/// <summary>How players can be reached, and whether they want to be. Messages end in the outbox.</summary>
sealed class MessagingService : Service
{
    /// <summary>Who put the question about news off is left alone for this long.</summary>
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
        new("POST", "messaging/v1/app/{app}/channel/email/address/{address}/backoff", PutOff),
        new("GET", "messaging/v1/app/{app}/channel/email/id/{player}/optouts", OptOuts),
        new("POST", "messaging/v1/app/{app}/channel/email/id/{player}/optouts", SetOptOuts),
        new("POST", "messaging/v1/app/{app}/channel/{channel}/id/{player}/send", Send),
        new("POST", "messaging/v1/app/{app}/channel/{channel}/batchsend", SendBatch),
    ];

    static Answer SavePushContact(Call call)
    {
        // A push token is an address, not a proof: it has to be kept as it is to be of use.
        var json = call.Json;
        call.Data.Run($"""
            INSERT OR REPLACE INTO push_contacts(player, device, platform, token, locale)
            VALUES ({Session.Own(call)}, {json.Text("device_id") ?? ""}, {json.Need("platform")}, {json.Need("token")}, {json.Text("locale")})
            """);
        return Answer.Data(null);
    }

    static Answer SaveEmailContact(Call call)
    {
        Contacts.Save(call, Session.Own(call), call.Json.Need("email"), call.Json.Text("locale"), call.Json.Flag("opt_out"));
        return Answer.Data(null);
    }

    static Answer ShouldAsk(Call call)
    {
        Session.In(call);
        var email = call.Json.Need("email");
        var putOff = call.Data.Number($"SELECT 1 FROM consent_backoffs WHERE email = {email} AND expires > {call.Now}") != null;
        return Answer.Data(new JsonObject { ["ask_consent"] = !putOff && !Contacts.HasAnswered(call, email) });
    }

    static Answer PutOff(Call call)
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
        var optOut = call.Data.Number($"SELECT opt_out FROM email_contacts WHERE player = {player}") ?? 1;   // who never agreed has not agreed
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
            Put(call, json.Need("qid"), json);
        }

        return Answer.Data(new JsonArray([.. messages.Select(_ => new JsonObject { ["status_code"] = 0 })]));
    }

    /// <summary>Leaves a message in the outbox. Its template is known by number only: the texts are the maker's.</summary>
    static void Put(Call call, string player, JsonObject message) =>
        call.Outbox.Put($"player {player} by {call["channel"]}", $"Template {message.Text("template_id")}", message["params"]?.ToJsonString() ?? "");
}
