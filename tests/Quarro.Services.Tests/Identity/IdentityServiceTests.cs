/*
 * Calls the identity service of an install directly and checks the result, which holds either a
 * value or an error. Most tests first plan the server's next answer, usually for one path only, so
 * that the other requests of starting and signing in are not affected. A plain start gives a
 * client without a user, while a new player is signed in. The last two tests also use the
 * authentication flow, because they need an attached login or a changed session.
 */
using System.Text.Json.Nodes;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Identity;

/// <summary>Tests of requests that the authentication flow does not send, and of malformed answers.</summary>
public sealed class IdentityServiceTests : SignInTest
{
    /// <summary>
    /// The id has to be the one that the sign-in flow attaches for this method, since the search
    /// for game accounts expects to find the new player under it.
    /// </summary>
    static readonly LoginCredentials address = new(AuthenticationMethod.QuarroEmailUnverified, "ada@example.com", null);

    [Fact]
    public void Requests_with_missing_parameters_are_not_sent()
    {
        var service = Start().Identity;
        // Shows that nothing is sent: a request that reached the server would meet status 500 and
        // not report a failed precondition. Nine faults are more than the six calls below could
        // use up.
        Server.Faults.Plan(Fault.Status(500), times: 9);
        IdentityServiceErrorCategory[] found =
        [
            Await(service.Recover(null, null, null, null, null, null)).ErrorValue.Category,
            Await(service.Attach(new(1, "s"), address, null, null, null, null)).ErrorValue.Category,
            Await(service.RefreshToken(null, "t", null, null, null)).ErrorValue.Category,
            Await(service.GameAccountsFromLoginCredentials(new HashSet<LoginCredentials>())).ErrorValue.Category,
            Await(service.RollbackQISToDraft5(null, null)).ErrorValue.Category,
        ];
        Assert.All(found, static category => Assert.Equal(IdentityServiceErrorCategory.PreconditionFailure, category));
        // Here the id and the secret are complete, and the call fails because this client has no
        // signed-in user.
        Assert.Contains("serviceClient has user auth.", Await(service.UpdateEmail(address, new(1, "s"))).ErrorValue.Message);
    }

    /// <summary>
    /// Data that is null counts as an answer and means a code, but missing data or an array is a
    /// failure. For failures the expected method is null and the message is checked too.
    /// </summary>
    [Theory]
    [InlineData("""{"http_code":200,"data":{"method":"link","more":1}}""", VerificationMethod.Link)]
    [InlineData("""{"http_code":200,"data":null}""", VerificationMethod.Code)]
    [InlineData("""{"http_code":200}""", null)]
    [InlineData("""{"http_code":200,"data":[]}""", null)]
    public void Requesting_a_code_returns_whether_it_is_sent_as_a_code_or_a_link(string answer, VerificationMethod? method)
    {
        Server.Faults.Plan(Fault.Reply(200, answer), "auth_code");
        var result = Await(Start().Identity.RequestAuthCode(address, "en_US", null));
        Assert.Equal(method, result.IsSuccessful ? result.SuccessValue : null);
        if (!result.IsSuccessful) Assert.Equal("Failed to parse result.", result.ErrorValue.Message);
    }

    /// <summary>
    /// Both parts or neither: a missing id, a missing secret and an empty secret each make the
    /// whole answer unusable, even though the account and the token are present.
    /// </summary>
    [Theory]
    [InlineData("""{"id":"3","secret":"s"}""", true)]
    [InlineData("null", true)]
    [InlineData("""{"secret":"s"}""", false)]
    [InlineData("""{"id":"3"}""", false)]
    [InlineData("""{"id":"3","secret":""}""", false)]
    public void A_new_account_must_have_complete_install_credentials_or_none(string credentials, bool isUsable)
    {
        Server.Faults.Plan(Fault.Reply(200,
            $$$"""{"data":{"install_credentials":{{{credentials}}},"game_account":{"player_id":"30000000009"},"qis_token":{"token":"t"}},"http_code":200}"""), "account/create");
        var result = Await(Start().Identity.Create(null, null, null, null, null, null));
        Assert.Equal(isUsable ? null : "Failed to parse result.", result.IsSuccessful ? null : result.ErrorValue.Message);
    }

    [Fact]
    public void Game_accounts_are_found_by_their_logins()
    {
        var install = StartAsNewPlayer();
        Await(install.Flow.Attach(AuthenticationMethod.QuarroEmailUnverified));
        LoginCredentials[] logins = [address, new(AuthenticationMethod.QuarroEmailUnverified, "bob@example.com", null)];
        // The result has an entry for each requested login, with null where no player was found,
        // so the lookup of the second login does not throw.
        var found = Await(install.Identity.GameAccountsFromLoginCredentials(logins.ToHashSet())).Value();
        Assert.Equal([install.Flow.Account!.GameAccount!.PlayerId, null], logins.Select(login => found[login]?.PlayerId));

        // Three accounts for two logins cannot be assigned to them, so the whole answer is
        // rejected.
        Server.Faults.Plan(Fault.Reply(200, """{"http_code":200,"data":[null,null,null]}"""), "accounts");
        Assert.Equal("Failed to parse result.", Await(install.Identity.GameAccountsFromLoginCredentials(logins.ToHashSet())).ErrorValue.Message);
    }

    [Fact]
    public void A_helper_impersonates_a_player_until_they_log_out()
    {
        var helper = StartAsNewPlayer();
        Server.Faults.Plan(Fault.Reply(200, new JsonObject
        {
            ["http_code"] = 200,
            ["data"] = JsonNode.Parse("""{"account":{"app_id":7,"id":"30000000009"},"token":{"token":"t","expires_at":1000007200}}"""),
        }.ToJsonString()), "impersonate");
        var answer = Await(helper.Identity.Impersonate(new(30000000009))).Value();
        // The answer has no time of issue. It is derived from the expiry by going back two hours:
        // 1000007200 - 7200 = 1000000000. The missing "active" is read as true.
        Assert.Equal((TimeUtil.TimestampToDateTime(1000000000), true), (answer.Token!.IssuedAt, answer.GameAccount!.Active));

        // Has to be read before the impersonation, which replaces the player of the session.
        var own = PlayerOf(helper);
        Await(helper.Flow.Impersonate(answer));
        Assert.Equal(30000000009, helper.Client.Session!.PlayerId.Value);
        // The session has changed, but the stored account has not, so the helper's own account
        // remains the last used one.
        Assert.Equal(own, helper.Accounts.GetLastUsedAccount()!.GameAccount!.PlayerId);
        Assert.Equal(Quarro.Authentication.LoginError.Impersonating,
            Await(helper.Flow.Attach(AuthenticationMethod.Facebook)).ErrorValue.Match(static _ => default, static error => error.LoginError));

        Await(helper.Flow.Logout());
        Assert.False(helper.Client.HasUserAuth);
        Assert.Equal(own, helper.Accounts.GetLastUsedAccount()!.GameAccount!.PlayerId);
    }
}
