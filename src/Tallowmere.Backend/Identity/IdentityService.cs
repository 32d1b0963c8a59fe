using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Messaging;

namespace Tallowmere.Backend.Identity;

/// <summary>
/// Manages accounts. An install proves its identity with its secret. A person proves an address with a code sent by email, and can then use the
/// same player on other devices. A code can be used in several requests, until the change for which it was sent is made.
/// </summary>
sealed class IdentityService : Service
{
    /// <summary>Seconds for which clients use the token of an impersonation.</summary>
    const int ImpersonationSeconds = 2 * 60 * 60;

    public override string Tables => Limit.Table + """

        CREATE TABLE IF NOT EXISTS people(
            id INTEGER PRIMARY KEY,
            password BLOB);
        CREATE TABLE IF NOT EXISTS logins(
            provider TEXT NOT NULL,
            subject TEXT NOT NULL COLLATE NOCASE,
            person INTEGER NOT NULL REFERENCES people,
            verified INTEGER NOT NULL,
            PRIMARY KEY(provider, subject),
            UNIQUE(person, provider)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS players(
            id INTEGER PRIMARY KEY,
            app INTEGER NOT NULL,
            person INTEGER REFERENCES people,
            UNIQUE(app, person));
        CREATE TABLE IF NOT EXISTS installs(
            id INTEGER PRIMARY KEY,
            secret TEXT NOT NULL,
            player INTEGER NOT NULL REFERENCES players,
            login TEXT);
        CREATE TABLE IF NOT EXISTS ended_installs(
            id INTEGER PRIMARY KEY,
            secret TEXT NOT NULL);
        CREATE TABLE IF NOT EXISTS tokens(
            print TEXT PRIMARY KEY,
            player INTEGER NOT NULL REFERENCES players,
            expires INTEGER NOT NULL) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS sso_tokens(
            print TEXT PRIMARY KEY,
            person INTEGER NOT NULL REFERENCES people,
            issued INTEGER NOT NULL,
            expires INTEGER NOT NULL) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS readers(
            token TEXT NOT NULL REFERENCES tokens ON DELETE CASCADE,
            player INTEGER NOT NULL REFERENCES players,
            PRIMARY KEY(token, player)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS codes(
            email TEXT PRIMARY KEY COLLATE NOCASE,
            seal BLOB NOT NULL,
            expires INTEGER NOT NULL,
            wrong INTEGER NOT NULL DEFAULT 0) WITHOUT ROWID;
        """;

    public override Route[] Routes =>
    [
        new("POST", "qis/v2/app/{app}/account/create", Create),
        new("POST", "qis/v2/app/{app}/account/recover", Recover),
        new("PUT", "qis/v2/app/{app}/account/attach", Attach),
        new("PUT", "qis/v2/app/{app}/account/info", Info),
        new("POST", "qis/v2/app/{app}/accounts", OwnAccounts),
        new("POST", "qis/v2/app/{app}/token/refresh", Refresh),
        new("POST", "qis/v1/token/impersonate", Impersonate),
        new("POST", "qis/v2/app/{app}/auth_code/request", RequestCode),
        new("PUT", "qis/v2/app/{app}/user_account/exists", Exists),
        new("PUT", "qis/v2/app/{app}/user_account/email/update", UpdateEmail),
        new("POST", "qis/v2/app/{app}/user_account/email/confirm_update", ConfirmEmail),
        new("POST", "qis/v2/app/{app}/migrate", NoLegacyAccounts),
        new("POST", "qis/v2/app/{app}/recoverAndMigrate", NoLegacyAccounts),
        new("POST", "qis/v2/app/{app}/rollback", NoLegacyAccounts),
        new("GET", "issuetoken", ExchangeCode),
    ];

    /// <summary>Creates a player for a new install, with or without a login.</summary>
    static Answer Create(Call call)
    {
        var accounts = new Accounts(call);
        if (call.Json["login"] == null)
            return Answer.Data(accounts.NewInstall(accounts.NewPlayer(person: null), login: null));

        var login = Login.Read(call.Json);
        var proven = login.IsProven(call);
        var person = login.Person(call);
        if (person != null && (!proven || accounts.PlayerOf(person.Value) != null))
            throw Refusals.AccountExists;

        person ??= accounts.NewPerson(login, proven);
        var player = accounts.NewPlayer(person);
        return Settle(call, login, proven, player, null, () => accounts.NewInstall(player, login));
    }

    /// <summary>Returns the existing player of a proven login to a new install.</summary>
    static Answer Recover(Call call)
    {
        var accounts = new Accounts(call);
        var login = Login.ReadProven(call);
        var player = login.Person(call) is { } person ? accounts.PlayerOf(person) : null;
        if (player == null)
            throw Refusals.AccountNotFound;

        return Settle(call, login, proven: true, player.Value, null, () => accounts.NewInstall(player.Value, login));
    }

    /// <summary>Adds a login to the account of an install's player.</summary>
    static Answer Attach(Call call)
    {
        var accounts = new Accounts(call);
        var install = Install.ReadSignedIn(call);
        var login = Login.Read(call.Json);
        var proven = login.IsProven(call);
        var person = accounts.PersonOf(install.Player);
        var owner = login.Person(call);

        // A login that is attached already is fine: the answer to the first request may have been lost.
        if (owner == null)
        {
            if (person == null)
                accounts.Join(install.Player, accounts.NewPerson(login, proven));
            else
                accounts.AddLogin(person.Value, login, proven);
        }
        else if (owner != person)
        {
            RefuseConflict(call, accounts, proven, person, owner.Value);
            login.Spend(call, install: null);   // before joining, so that it ends the person's earlier installs and logins, but not this install
            accounts.Join(install.Player, owner.Value);
        }

        return Settle(call, login, proven, install.Player, install, () => accounts.Refreshed(install with { Login = login.Kind }));
    }

    /// <summary>Refuses a login of another person, unless that person has no player yet and the current player is anonymous.</summary>
    static void RefuseConflict(Call call, Accounts accounts, bool proven, long? person, long owner)
    {
        if (!proven)
            throw Refusals.LoginOfSomeoneElse;   // does not reveal whose it is, because anyone can enter an address

        if (accounts.PlayerOf(owner) is { } other)
        {
            Session.Of(call).GrantReading(call, other);
            throw Refusals.LoginOfOtherPlayer(other);
        }

        if (person != null)
            throw Refusals.LoginOfSomeoneElse;
    }

    /// <summary>Completes a request with a login, and returns the account. The code of a proven login is deleted; an unproven address is sent a code.</summary>
    /// <param name="install">The install that sends the request; null if the request creates one.</param>
    static Answer Settle(Call call, Login login, bool proven, long player, Install? install, Func<JsonObject> describe)
    {
        if (call.Json.Flag("marketing_opt_in") is { } wanted && login.Email is { } email)
            Contacts.Save(call, player, email, call.Json.Text("locale"), optOut: !wanted);

        if (proven)
        {
            login.Spend(call, install);
            return Answer.Data(describe());
        }

        Codes.Send(call, login.Email!, isNew: true);   // even without the email, the account belongs to the player
        var account = describe();
        account["verification_method"] = "code";
        return Answer.Data(account);
    }

    /// <summary>Describes the account of a proven login, without signing in.</summary>
    static Answer Info(Call call)
    {
        var accounts = new Accounts(call);
        var person = Login.ReadProven(call).Person(call) ?? throw Refusals.AccountNotFound;
        var data = new JsonObject { ["user_account"] = accounts.Person(person) };
        if (accounts.PlayerOf(person) is { } player)
            data["game_account"] = accounts.Player(player);

        return Answer.Data(data);
    }

    /// <summary>Returns the player for each login in a request; null for logins of other people, because the request does not prove them.</summary>
    static Answer OwnAccounts(Call call)
    {
        var accounts = new Accounts(call);
        var player = Session.In(call).Player;
        var email = accounts.Email(accounts.PersonOf(player));
        return Answer.Data(new JsonArray(
        [
            .. call.Json.List("logins").OfType<JsonObject>().Select(login =>
                email != null && string.Equals(login.Text("id"), email, StringComparison.OrdinalIgnoreCase) ? accounts.Player(player) : null),
        ]));
    }

    /// <summary>
    /// Returns new tokens for an install. It is identified by its secret, so its old token may have expired. A code in the request proves the
    /// address.
    /// </summary>
    static Answer Refresh(Call call)
    {
        var install = Install.Read(call);
        if (call.Json.Object("security_challenge_login") is { } answer && answer.Text("type") == Login.CodeKind)
        {
            var login = Login.From(answer);
            login.IsProven(call);
            if (login.Person(call) is not { } person || person != new Accounts(call).PersonOf(install.Player))
                throw Refusals.LoginNotAttached;

            login.Spend(call, install);
        }

        return Answer.Data(new Accounts(call).Refreshed(install));
    }

    /// <summary>Returns a token with which support staff (<see cref="BackendOptions.Helpers"/>) can act as another player.</summary>
    static Answer Impersonate(Call call)
    {
        var player = call.Json.Number("qid") ?? throw Refusal.Malformed("\"qid\" is missing.");
        if (!call.Options.Helpers.Contains(Session.Of(call).Player))
            throw Refusals.Denied;

        var app = call.Data.Number($"SELECT app FROM players WHERE id = {player}");
        if (app == null || app != call.Json.Number("app_id"))
            throw Refusals.AccountNotFound;

        var expires = call.Now + ImpersonationSeconds;
        return Answer.Data(new JsonObject
        {
            ["account"] = new JsonObject { ["app_id"] = app, ["id"] = player.ToString(CultureInfo.InvariantCulture) },
            ["token"] = new JsonObject { ["token"] = Session.Begin(call, player, expires), ["expires_at"] = expires },
        });
    }

    static Answer RequestCode(Call call)
    {
        if (!Codes.Send(call, Login.Read(call.Json).Email ?? throw Refusals.LoginMalformed))
            throw Refusals.TooManyTries;

        return Answer.Data(new JsonObject { ["method"] = "code" });
    }

    /// <summary>Whether a login belongs to an account.</summary>
    static Answer Exists(Call call) =>
        Answer.Data(new JsonObject { ["user_account_exists"] = Login.Read(call.Json).Person(call) != null });

    static Answer UpdateEmail(Call call)
    {
        var install = Install.ReadSignedIn(call);
        if (!Codes.Send(call, NewAddress(call, install, Login.Read(call.Json))))
            throw Refusals.TooManyTries;

        return Answer.Data(null);
    }

    static Answer ConfirmEmail(Call call)
    {
        var install = Install.ReadSignedIn(call);
        var login = Login.ReadProven(call);
        var accounts = new Accounts(call);
        var email = NewAddress(call, install, login);
        accounts.ChangeEmail(accounts.PersonOf(install.Player), email);
        Contacts.Save(call, install.Player, email, locale: null, optOut: null);
        login.Spend(call, install);
        return Answer.Data(accounts.Refreshed(install));
    }

    /// <summary>Returns the address to which a player wants to change. Refuses it if it belongs to somebody else.</summary>
    static string NewAddress(Call call, Install install, Login login)
    {
        var accounts = new Accounts(call);
        var person = accounts.PersonOf(install.Player);
        if (accounts.Email(person) == null)
            throw Refusals.LoginNotAttached;

        if (login.Person(call) is { } owner && owner != person)
            throw Refusals.AccountExists;

        return login.Email ?? throw Refusals.LoginMalformed;
    }

    /// <summary>Refuses the request, because there is no older account system to migrate from.</summary>
    static Answer NoLegacyAccounts(Call call) => throw Refusals.NothingToMigrate;

    /// <summary>
    /// Exchanges the one-time code of an external sign-in for the secret of its login. No provider verifies the code: the same code always
    /// results in the same secret.
    /// </summary>
    static Answer ExchangeCode(Call call)
    {
        if (string.IsNullOrEmpty(call.Header("auth-code")) || string.IsNullOrEmpty(call.Header("network-id")))
            throw Refusals.LoginMalformed;

        var token = Secrets.HashToken($"{call.Header("network-id")} {call.Header("auth-code")}");
        return Answer.Json(new JsonObject { ["accessToken"] = token });
    }
}
