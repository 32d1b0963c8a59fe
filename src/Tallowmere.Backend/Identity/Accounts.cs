using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Messaging;

namespace Tallowmere.Backend.Identity;

/// <summary>
/// The players of an app, and the people to whom they belong. A player without a person is anonymous; a person has at most one player in each
/// app, and one login of each kind.
/// </summary>
sealed class Accounts(Call call)
{
    const long FirstPlayer = 20_000_000_000;
    const long FirstPerson = 50_000_000_000;
    const long LastPerson = 99_999_999_999;
    const int SsoSeconds = 180 * 24 * 60 * 60;

    /// <summary>
    /// The network ids of the external logins that <see cref="Player"/> returns, by provider. All others are returned by <see cref="Person"/>.
    /// </summary>
    static readonly Dictionary<string, int> networks = new() { ["AGC"] = 36, ["GG"] = 39 };

    public long? PlayerOf(long person) => call.Data.Number($"SELECT id FROM players WHERE app = {call.App} AND person = {person}");

    public long? PersonOf(long player) => call.Data.Number($"SELECT person FROM players WHERE id = {player}");

    public long NewPlayer(long? person)
    {
        var id = Random.Shared.NextInt64(FirstPlayer, FirstPerson);
        call.Data.Run($"INSERT INTO players(id, app, person) VALUES ({id}, {call.App}, {person})");
        return id;
    }

    public long NewPerson(Login login, bool proven)
    {
        var id = Random.Shared.NextInt64(FirstPerson, LastPerson);
        call.Data.Run($"INSERT INTO people(id) VALUES ({id})");
        AddLogin(id, login, proven);
        return id;
    }

    public void AddLogin(long person, Login login, bool proven)
    {
        if (call.Data.Number($"SELECT 1 FROM logins WHERE person = {person} AND provider = {login.Provider}") != null)
            throw Refusals.OtherLoginAttached(login.Provider);

        call.Data.Run($"""
            INSERT INTO logins(provider, subject, person, verified)
            VALUES ({login.Provider}, {login.Subject}, {person}, {proven})
            """);
        if (login.Kind == Login.PasswordKind)
            call.Data.Run($"UPDATE people SET password = {Secrets.HashPassword(login.Secret!)} WHERE id = {person}");
    }

    /// <summary>Assigns an anonymous player to a person.</summary>
    public void Join(long player, long person) => call.Data.Run($"UPDATE players SET person = {person} WHERE id = {player}");

    public void ChangeEmail(long? person, string email) =>
        call.Data.Run($"UPDATE logins SET subject = {email} WHERE person = {person} AND provider = {Login.EmailProvider}");

    /// <summary>
    /// Signs out all installs of a person's players, except the one that has just verified their address, and ends the permissions of other
    /// players to read their saved games. Without such an install, also deletes the other logins and the password, because they may belong to
    /// another person, who has entered the address before.
    /// </summary>
    /// <param name="person">The person whose address was verified.</param>
    /// <param name="prover">The person's install that has verified it; null if it was verified by somebody who is only joining the person.</param>
    public void EndOthers(long person, Install? prover)
    {
        var (install, token) = (prover?.Id, prover == null ? null : Session.TokenHashIn(call));
        call.Data.Run($"""
            INSERT OR REPLACE INTO ended_installs(id, secret)
            SELECT id, secret FROM installs WHERE id IS NOT {install} AND player IN (SELECT id FROM players WHERE person = {person})
            """);
        call.Data.Run($"DELETE FROM installs WHERE id IN (SELECT id FROM ended_installs)");
        call.Data.Run($"DELETE FROM tokens WHERE print IS NOT {token} AND player IN (SELECT id FROM players WHERE person = {person})");
        call.Data.Run($"DELETE FROM readers WHERE token IS NOT {token} AND player IN (SELECT id FROM players WHERE person = {person})");
        call.Data.Run($"DELETE FROM sso_tokens WHERE person = {person}");
        if (prover == null)
        {
            call.Data.Run($"DELETE FROM logins WHERE person = {person} AND provider <> {Login.EmailProvider}");
            call.Data.Run($"UPDATE people SET password = NULL WHERE id = {person}");
        }

        var players = call.Data.All($"SELECT id FROM players WHERE person = {person}", row => row.GetInt64(0));
        call.EndSessions(session => session.TokenHash != token && players.Contains(session.Player));
    }

    /// <summary>Creates an install for a player. Returns the account with the credentials that the install needs from now on.</summary>
    public JsonObject NewInstall(long player, Login? login)
    {
        var install = new Install(Random.Shared.NextInt64(1, long.MaxValue), player, login?.Kind);
        var secret = Secrets.NewToken();
        call.Data.Run($"""
            INSERT INTO installs(id, secret, player, login)
            VALUES ({install.Id}, {Secrets.HashToken(secret)}, {player}, {install.Login})
            """);

        var account = Signed(install);
        account["install_credentials"] = new JsonObject { ["id"] = install.Id.ToString(CultureInfo.InvariantCulture), ["secret"] = secret };
        return account;
    }

    /// <summary>Returns the current state of an install's account, with new tokens.</summary>
    public JsonObject Refreshed(Install install)
    {
        call.Data.Run($"UPDATE installs SET login = {install.Login} WHERE id = {install.Id}");
        return Signed(install);
    }

    /// <summary>Returns the account of an install, with new tokens.</summary>
    JsonObject Signed(Install install)
    {
        var expires = call.Now + (long)call.Options.TokenLifetime.TotalSeconds;
        var account = new JsonObject
        {
            ["game_account"] = Player(install.Player),
            ["qis_token"] = new JsonObject
            {
                ["token"] = Session.Begin(call, install.Player, expires),
                ["issued_at"] = call.Now.ToString(CultureInfo.InvariantCulture),
                ["expires_at"] = expires.ToString(CultureInfo.InvariantCulture),
                ["auth_context"] = Contexts(install),
            },
        };
        if (PersonOf(install.Player) is { } person)
        {
            account["user_account"] = Person(person);
            account["sso_token"] = SsoToken(install, person);
        }

        return account;
    }

    /// <summary>The token that signs a person in to the maker's other games. The one in the request is kept while it is valid.</summary>
    JsonObject SsoToken(Install install, long person)
    {
        var token = call.Json.Text("sso_token") ?? "";
        var issued = call.Data.Number($"""
            SELECT issued FROM sso_tokens WHERE print = {Secrets.HashToken(token)} AND person = {person} AND expires > {call.Now}
            """);
        if (issued == null)
        {
            token = Secrets.NewToken();
            issued = call.Now;
            call.Data.Run($"DELETE FROM sso_tokens WHERE expires < {call.Now}");
            call.Data.Run($"""
                INSERT INTO sso_tokens(print, person, issued, expires)
                VALUES ({Secrets.HashToken(token)}, {person}, {issued}, {call.Now + SsoSeconds})
                """);
        }

        return new JsonObject { ["token"] = token, ["issued_at"] = issued?.ToString(CultureInfo.InvariantCulture), ["auth_context"] = Contexts(install) };
    }

    static JsonArray Contexts(Install install) => install.Login == null ? [] : [install.Login];

    /// <summary>Returns a player in the format for clients.</summary>
    public JsonObject Player(long player) => new()
    {
        ["app_id"] = call.App,
        ["player_id"] = player.ToString(CultureInfo.InvariantCulture),
        ["active"] = true,
        ["logins"] = new JsonArray(
        [
            .. Logins(PersonOf(player)).Where(login => networks.ContainsKey(login.Provider)).Select(login => new JsonObject
            {
                ["sn_id"] = networks[login.Provider],
                ["qid"] = PersonOf(player)?.ToString(CultureInfo.InvariantCulture),
            }),
        ]),
    };

    /// <summary>Returns a person in the format for clients.</summary>
    public JsonObject Person(long person)
    {
        var json = new JsonObject { ["id"] = person.ToString(CultureInfo.InvariantCulture) };
        foreach (var login in Logins(person))
        {
            switch (login.Provider)
            {
                case Login.EmailProvider:
                    json["email"] = new JsonObject
                    {
                        ["id"] = login.Subject,
                        ["verified"] = login.Verified,
                        ["marketing_opt_in"] = Contacts.AcceptsNews(call, login.Subject),
                    };
                    break;
                case "FB":
                    json["facebook"] = new JsonObject { ["verified"] = login.Verified };
                    break;
                case "SIWA":
                    json["siwa"] = new JsonObject { ["qid"] = person.ToString(CultureInfo.InvariantCulture), ["verified"] = login.Verified };
                    break;
            }
        }

        return json;
    }

    public string? Email(long? person) => Logins(person).Find(login => login.Provider == Login.EmailProvider)?.Subject;

    sealed record Attached(string Provider, string Subject, bool Verified);

    List<Attached> Logins(long? person) => call.Data.All(
        $"SELECT provider, subject, verified FROM logins WHERE person = {person}",
        row => new Attached(row.GetString(0), row.GetString(1), row.GetBoolean(2)));
}
