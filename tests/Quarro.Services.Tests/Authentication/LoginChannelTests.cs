/*
 * Calls the login channels directly, without the sign-in flow, through nested fake wrappers that
 * take the place of the platform libraries. Each test builds a channel around a fake, runs Login
 * or Logout to its end with Await, and compares the result with the expected LoginChannelFailure.
 * The Google Play Games test also needs the back end, because the code from the wrapper is
 * exchanged there for a token by the "issuetoken" request, where faults can be planned. The Apple
 * test also looks at the preferences of the install, in which the token is kept.
 */
using Quarro.Authentication.AppleGameCenter;
using Quarro.Authentication.Facebook;
using Quarro.Authentication.GooglePlayGames;
using Quarro.Authentication.Impl;
using Quarro.Authentication.SignInWithApple;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Authentication;

/// <summary>Tests of the login channels, with fake providers in which the player signs in, cancels or fails.</summary>
public sealed class LoginChannelTests : SignInTest
{
    /// <summary>
    /// A null failure means that the login succeeds. The last column is the identifier that the
    /// result must carry: it is null if the player was never identified, and "ada" if only a later
    /// step failed.
    /// </summary>
    [Theory]
    [InlineData("signs in", null, "ada")]
    [InlineData("cancels", LoginChannelFailure.Canceled, null)]
    [InlineData("fails", LoginChannelFailure.Unknown, null)]
    [InlineData("gets no code", LoginChannelFailure.Unknown, "ada")]
    [InlineData("has a code that nobody takes", LoginChannelFailure.Unknown, "ada")]
    [InlineData("gets no token", LoginChannelFailure.ResponseParsing, "ada")]
    public void Signing_in_with_Google_Play_Games_returns_credentials_or_the_reason_of_the_failure(string person, LoginChannelFailure? failure, string? named)
    {
        if (person == "has a code that nobody takes") Server.Faults.Plan(Fault.Status(500), "issuetoken");
        // The answer has status 200 but holds no token, so the exchange itself succeeds and the
        // failure must be ResponseParsing, unlike Unknown after the status 500 above.
        if (person == "gets no token") Server.Faults.Plan(Fault.Reply(200, "{}"), "issuetoken");
        var login = Await(new LoginChannelGooglePlayGames(new PlayGames(person), Start().Client).Login());

        // A failed login can carry credentials too, so the identifier is read from whichever side
        // of the result is present.
        var found = login.IsSuccessful ? login.SuccessValue : login.ErrorValue.LoginCredentials;
        Assert.Equal((failure, named), (login.IsSuccessful ? null : login.ErrorValue.LoginChannelFailure, found?.Identifier));
        // Credentials that come with a failure name the player but must have no secret.
        Assert.Equal(failure is null, found?.Secret is not null);
    }

    [Fact]
    public void The_token_of_Sign_in_with_Apple_is_stored_encrypted_until_the_player_logs_out()
    {
        var install = Start();
        // The plain wrapper, unlike the fake below, offers no Sign in with Apple here, so the
        // channel reports NotSupported.
        Assert.Equal(LoginChannelFailure.NotSupported,
            Await(new LoginChannelSignInWithApple(new SignInWithAppleWrapper(), install.Client, install.Preferences).Login()).ErrorValue.LoginChannelFailure);

        var channel = new LoginChannelSignInWithApple(new ApplePerson(), install.Client, install.Preferences);
        var secret = Await(channel.Login()).Value().Secret!;
        // The raw preferences must not show the token, while the same key read through
        // ProtectedPreferences gives it back. Both checks are needed: the first alone would also
        // pass if nothing usable had been stored.
        Assert.DoesNotContain(secret, install.Preferences.GetString("quarro_siwa_token_v1_7"));
        Assert.Equal(secret, ProtectedPreferences.Protect(install.Preferences).GetString("quarro_siwa_token_v1_7"));
        Await(channel.Logout());
        Assert.False(install.Preferences.HasKey("quarro_siwa_token_v1_7"));
        Assert.Equal(LoginChannelFailure.NotImplemented, Await(new LoginChannelAppleGameCenter().LoginFrictionless()).ErrorValue.LoginChannelFailure);
    }

    [Theory]
    [InlineData(2)]
    [InlineData(int.MaxValue)]   // the logout is never confirmed
    public void Logging_out_of_Facebook_waits_for_the_confirmation_during_a_limited_number_of_checks(int checks)
    {
        // With 2 checks the network answers "logged in" once and "logged out" at the second
        // question, so Asked ends at 2. With int.MaxValue the channel gives up after 11 questions,
        // and the logout still counts as a success.
        var network = new SlowNetwork(checks);
        // A default interval is zero, so the repeated checks don't slow the test down.
        Await(new LoginChannelFacebook(network, new("app", null, null)) { LogoutCheckInterval = default }.Logout()).AssertSuccess();
        Assert.Equal(Math.Min(checks, 11), network.Asked);
    }

    [Fact]
    public void Login_and_logout_fail_if_the_Facebook_library_cannot_be_initialised()
    {
        // Init returns a failed task, and the exception must come back as an error result from
        // both calls instead of being thrown to the caller.
        var channel = new LoginChannelFacebook(new FailingNetwork(), new("app", null, null));
        Assert.Equal(LoginChannelFailure.Unknown, Await(channel.Login()).ErrorValue.LoginChannelFailure);
        Assert.Equal(LoginChannelFailure.Unknown, Await(channel.Logout()).ErrorValue.LoginChannelFailure);
    }

    sealed class PlayGames(string person) : GooglePlayGamesWrapperBase
    {
        public override bool IsAuthenticated() => false;

        /// <summary>
        /// A cancelled task and a failed task are told apart by the channel: the first becomes
        /// Canceled, the second Unknown.
        /// </summary>
        public override Task<string> Authenticate(bool silent) => person switch
        {
            "cancels" => Task.FromCanceled<string>(new(canceled: true)),
            "fails" => Task.FromException<string>(new IOException()),
            _ => Task.FromResult("ada"),
        };

        public override Task<string> GetServerAuthCode() =>
            person == "gets no code" ? Task.FromException<string>(new IOException()) : Task.FromResult("once");

        public override void SignOut() { }
    }

    sealed class ApplePerson : SignInWithAppleWrapperBase
    {
        public override Task<Result<SiwaLoginInfo, LoginChannelFailure>> Authenticate() =>
            Task.FromResult(Result<SiwaLoginInfo, LoginChannelFailure>.Success(new("Ada", "ada@example.com", "ada", "once", "proof")));
    }

    sealed class FailingNetwork : FacebookWrapperBase
    {
        public override bool IsInitialized => false;
        public override bool IsLoggedIn => false;
        public override FacebookAccessToken? CurrentAccessToken => null;
        public override Task Init(string? appId, string? clientToken) => Task.FromException(new IOException());
        public override Task<FacebookLoginResult> Login(IReadOnlyList<string> permissions) => throw new NotSupportedException();
        public override void Logout() => throw new NotSupportedException();
    }

    /// <summary>A fake Facebook library that confirms the logout only after a number of checks.</summary>
    sealed class SlowNetwork(int checks) : FacebookWrapperBase
    {
        bool isLeaving;

        public int Asked { get; private set; }
        public override bool IsInitialized => true;
        /// <summary>
        /// Questions are counted only after Logout, because the left operand ends the evaluation
        /// before that. The count is raised before it is compared, so question number "checks" is
        /// the first that is answered with false.
        /// </summary>
        public override bool IsLoggedIn => !isLeaving || ++Asked < checks;
        public override FacebookAccessToken? CurrentAccessToken => null;
        public override Task Init(string? appId, string? clientToken) => Task.CompletedTask;
        public override Task<FacebookLoginResult> Login(IReadOnlyList<string> permissions) => throw new NotSupportedException();
        public override void Logout() => isLeaving = true;
    }
}
