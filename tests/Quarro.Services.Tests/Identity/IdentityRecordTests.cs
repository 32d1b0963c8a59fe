/*
 * Checks how the identity records are read from JSON, compared and written back, without a server
 * or the engine. The JSON constants for a token, a player and a user are combined into a whole
 * account for the round trip, while the other tests bring their own small texts. Tests that look
 * at log messages hold a captured log for their duration. Together they fix what is tolerated
 * (unknown members and values), what throws, and where secrets are masked.
 */
using Quarro.Core.JsonUtil;
using Quarro.Core.Tests;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Services.Tests.Identity;

public sealed class IdentityRecordTests
{
    /// <summary>
    /// The order of the members and the quotes around numbers matter in these constants, because
    /// the round trip compares the written text with them character by character.
    /// </summary>
    const string Token = """{"token":"t","issued_at":"100","expires_at":"7300","auth_context":["EMAIL_AUTHCODE","SIWA"]}""";
    const string Player = """{"app_id":7,"player_id":"30000000001","active":true,"logins":[{"sn_id":1,"qid":"9"}]}""";
    const string User = """{"id":"5","name":null,"email":{"id":"a@b.c","verified":true,"marketing_opt_in":false},"facebook":{"verified":true}}""";

    /// <summary>
    /// The second case shows that the order of writing is fixed: the type comes before the secret
    /// although it was read after it, and the missing id is left out.
    /// </summary>
    [Theory]
    [InlineData("{\"type\":\"GPG\",\"id\":\"x\"}", "{\"type\":\"SSO\",\"id\":\"x\"}")]   // this name is only written, never read
    [InlineData("{\"secret\":\"s\",\"type\":\"FB\"}", "{\"type\":\"FB\",\"secret\":\"s\"}")]
    public void Logins_are_read_and_written(string json, string written) =>
        Assert.Equal(written, LoginCredentials.Parse(new JsonReader(json, 0))!.ToJson().ToString());

    [Fact]
    public void An_account_is_written_as_it_was_read()
    {
        var json = $$"""{"install_credentials":{"id":"3","secret":"s"},"game_account":{{Player}},"qis_token":{{Token}},"user_account":{{User}}}""";
        var account = AccountCreated.Parse(new JsonReader(json, 0))!;
        Assert.Equal(json, account.ToJson().ToString());
        // The two parses give separate objects, so this holds only if accounts, including their
        // nested records, are compared by value.
        Assert.Equal(account, AccountCreated.Parse(new JsonReader(json, 0)));
        // The quotes are part of the search, since the letter alone also occurs in other words of
        // the text.
        Assert.DoesNotContain("\"s\"", account.ToString());
        Assert.Equal(new Qid(9), account.GameAccount!.Logins![Snid.Facebook]);
    }

    [Fact]
    public void Unknown_members_and_values_are_skipped_and_logged_without_secrets()
    {
        using var log = new CapturedLog();
        // The unreadable time becomes the default without a message, whereas each unknown context
        // and the unknown member add one. The null context is logged as an empty name.
        var token = QisToken.Parse("""{"auth_context":["SSO","GPG",null],"later":{"secret":"sesame"},"issued_at":"soon","token":"t"}""")!;
        Assert.Equal([AuthenticationMethod.QuarroSso], token.AuthenticationContexts);
        Assert.Equal(default, token.IssuedAt);
        Assert.Equal(
        [
            "Unknown AuthenticationContext 'GPG' in parsing QisToken",
            "Unknown AuthenticationContext '' in parsing QisToken",
            "Unknown key 'later' in parsing QisToken with value '{\"secret\":\"***\"}'",
        ], log.Messages);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void An_answer_with_unknown_members_of_any_form_is_read(bool isLogged)
    {
        using var log = isLogged ? new CapturedLog() : null;
        var deep = new string('[', 80) + new string(']', 80);
        // Four unknown members are spread over two levels: "later" and "huge" outside, "deep" and
        // "huge" inside the data. Each has to be skipped completely, or the token and the members
        // behind it would be misread.
        var json = $$"""{"later":{{deep}},"data":{"deep":{{deep}},"token":"t","huge":[-1e999]},"huge":1e999,"http_code":200}""";
        var answer = QuarroServiceResponse<QisToken?, string?>.Parse(new JsonReader(json, 0), QisToken.Parse, static _ => null)!;
        Assert.Equal("t", answer.Result!.Match(static token => token?.Token, static error => error));
        if (log is not null) Assert.Equal(4, log.Messages.Count(static line => line.StartsWith("Unknown key", StringComparison.Ordinal)));
    }

    /// <summary>
    /// The cases are a network that occurs twice, an array in place of an object, and a player id
    /// that is a number instead of a string.
    /// </summary>
    [Theory]
    [InlineData("""{"logins":[{"sn_id":1,"qid":"9"},{"sn_id":1,"qid":"8"}]}""")]
    [InlineData("[]")]
    [InlineData("""{"player_id":5}""")]
    public void An_invalid_game_account_throws_an_exception(string json) => Assert.ThrowsAny<Exception>(() => GameAccount.Parse(json));

    [Fact]
    public void Tokens_are_equal_when_their_times_differ_only_by_fractions_of_a_second()
    {
        var at = new DateTime(2026, 12, 1, 0, 0, 0, DateTimeKind.Utc);
        QisToken Issued(double seconds) => new("t", at.AddSeconds(seconds), at, null);
        // Rounding would turn 0.8 into 1 and make the tokens differ, so this case tells cutting
        // off the fraction from rounding it.
        Assert.Equal(Issued(0), Issued(0.8));
        Assert.Equal(Issued(0).GetHashCode(), Issued(0.8).GetHashCode());
        Assert.NotEqual(Issued(0), Issued(2));
    }

    /// <summary>
    /// The first case reads an older name and writes the current one. In the second, the missing
    /// code becomes 0 and the detail, an object when read, is written as a string of escaped JSON.
    /// </summary>
    [Theory]
    [InlineData("""{"code":409,"category":"qis.userAccount.facebookAlreadyAttached","message":"m"}""", IdentityServiceErrorCategory.AuthMethodAlreadyAttached,
        """{"code":409,"category":"qis.account.sameProviderExtLoginAlreadyAttached","message":"m","detail":null}""")]
    [InlineData("""{"category":"new","detail":{"a":[1]}}""", IdentityServiceErrorCategory.Unknown, """{"code":0,"category":"unknown","message":null,"detail":"{\"a\":[1]}"}""")]
    public void Older_and_unknown_names_of_errors_are_mapped_to_known_categories(string json, IdentityServiceErrorCategory category, string written)
    {
        var error = IdentityServiceError.Parse(new JsonReader(json, 0))!;
        Assert.Equal((category, written), (error.Category, error.ToString()));
    }

    [Fact]
    public void ToString_of_an_error_masks_the_secrets_in_its_detail_and_ToJson_does_not()
    {
        var error = IdentityServiceError.Parse(new JsonReader("""{"code":1,"detail":{"login":{"id":"ada","secret":"sesame"}}}""", 0))!;
        Assert.Contains("ada", error.ToString());
        Assert.DoesNotContain("sesame", error.ToString());
        Assert.Contains("sesame", error.ToJson().ToString());
    }

    [Fact]
    public void Unknown_values_and_names_are_converted_to_a_default()
    {
        Assert.Equal("SECURITY_CHALLENGE", IdentityServiceUtils.AuthContextToString((AuthContext)7));
        // The capital letter matters: this spelling is not recognised and falls back to a code.
        Assert.Equal(VerificationMethod.Code, IdentityServiceUtils.StringToVerificationMethod("Link"));
        Assert.Equal(Snid.QuarroLogin, AuthenticationMethod.SignInWithApple.ToSnid());
        Assert.Equal("", ((AuthenticationMethod)77).ToServiceString());
    }
}
