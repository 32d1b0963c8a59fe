/*
 * Signs in simulated installs of the game against a running back end and checks what the player,
 * the session and the stored accounts look like afterwards. An install started with the
 * preferences of an earlier one acts as a restart on the same computer; one started without them
 * acts as a new device. Failures are planned on Server.Faults for a request path before the call
 * that should meet them. Several tests start a slow operation, let another sign-in overtake it and
 * only then release it, so the order of their statements matters.
 */
using System.Text.Json.Nodes;
using Quarro.Authentication;
using Quarro.Authentication.Facebook;
using Quarro.Authentication.Impl;
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;
using Quarro.Qdk.Services.Storage;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Authentication;

/// <summary>Tests of signing in, of the player's session, and of logging out.</summary>
public sealed class SignInTests : SignInTest
{
    /// <summary>
    /// Paths at which faults are planned: Create is requested when a new player is made, Refresh
    /// when a stored account signs in again.
    /// </summary>
    const string Create = "account/create", Refresh = "token/refresh";

    [Fact]
    public void After_a_restart_the_player_and_the_save_are_the_same()
    {
        var first = StartAsNewPlayer();
        Assert.True(first.Flow.Account!.IsAnonymous);
        var saved = Await(first.Storage.SaveBlob(first.Save, "level 3", null, false, null));

        var second = Start(first.Preferences);
        SignIn(second);
        Assert.Equal(PlayerOf(first), PlayerOf(second));
        // The player stays the same but the token doesn't: signing in again must fetch a new one
        // instead of reusing the old.
        Assert.NotEqual(first.Flow.Account.QisToken!.Token, second.Flow.Account!.QisToken!.Token);

        var read = Await(second.Storage.GetBlobs([second.Save], false)).Blobs![second.Save].Blob!;
        // The Cas returned by the save must come back with the read, since the next save has to
        // present it.
        Assert.Equal(("level 3", saved.Cas), (read.Blob, read.Cas));
        // Signing in again must update the stored account, not add a second one.
        Assert.Single(second.Accounts.GetAccounts()!);
    }

    [Fact]
    public void A_second_copy_of_the_game_cannot_overwrite_a_newer_save()
    {
        var one = StartAsNewPlayer();
        var cas = Await(one.Storage.SaveBlob(one.Save, "level 3", null, false, null)).Cas;
        // Both copies share the preferences, so they sign in as the same player and compete for
        // the same save.
        var other = Start(one.Preferences);
        Await(other.Flow.Login(true));

        Await(one.Storage.SaveBlob(one.Save, "level 4", cas, false, null)).AssertSuccess();
        // The save of "level 4" has changed the Cas on the server, so the value that the other
        // copy still holds is out of date and its save is refused.
        Assert.Equal(StorageError.CasMismatch, Await(other.Storage.SaveBlob(other.Save, "level 3 again", cas, false, null)).ErrorValue);
    }

    /// <summary>
    /// Each row holds a fault, the path that it hits and the expected error. Broken connections and
    /// status 503 give NoConnection, answers that arrive but can't be used give Unknown, and a
    /// challenge that offers nothing to choose gives NoLoginAvailable.
    /// </summary>
    public static TheoryData<string, string, LoginError> Faults => new()
    {
        { nameof(Fault.NoAnswer), Refresh, LoginError.NoConnection },
        { nameof(Fault.NotProcessed), Refresh, LoginError.NoConnection },
        { nameof(Fault.CutOff), Refresh, LoginError.NoConnection },
        { nameof(Fault.Garbage), Refresh, LoginError.Unknown },
        { "503", Refresh, LoginError.NoConnection },
        { "no player", Refresh, LoginError.Unknown },
        { "no token", Refresh, LoginError.Unknown },
        { "challenge without detail", Refresh, LoginError.NoLoginAvailable },
        { "challenge without options", Refresh, LoginError.NoLoginAvailable },
        { "unreadable challenge", Refresh, LoginError.NoLoginAvailable },
        { nameof(Fault.NoAnswer), Create, LoginError.NoConnection },
        { nameof(Fault.Garbage), Create, LoginError.Unknown },
        { "no token", Create, LoginError.Unknown },
        { "challenge without detail", Create, LoginError.NoLoginAvailable },
    };

    [Theory]
    [MemberData(nameof(Faults))]
    public void A_login_returns_an_error_after_every_failure_of_the_service_and_succeeds_at_the_next_start(string fault, string path, LoginError error)
    {
        // Refresh is requested only if an account is stored, so a player is created first; with
        // empty preferences the login goes to Create.
        var preferences = path == Refresh ? StartAsNewPlayer().Preferences : new InMemoryPreferences();
        // "challenge without detail" has no arm of its own and is handled by the last one.
        Server.Faults.Plan(fault switch
        {
            nameof(Fault.NoAnswer) => Fault.NoAnswer,
            nameof(Fault.NotProcessed) => Fault.NotProcessed,
            nameof(Fault.CutOff) => Fault.CutOff,
            nameof(Fault.Garbage) => Fault.Garbage,
            "503" => Fault.Status(503),
            "no player" => Fault.Reply(200, """{"http_code": 200, "data": {"game_account": {"player_id": "0"}, "qis_token": {"token": "t"}}}"""),
            "no token" => Fault.Reply(200, """{"http_code": 200, "data": {"game_account": {"player_id": "30000000000"}}}"""),
            "challenge without options" => Fault.Refused("qis.auth.securityChallenge", detail: JsonNode.Parse("""{"security_challenge_options": {}}""")),
            "unreadable challenge" => Fault.Refused("qis.auth.securityChallenge", detail: JsonNode.Parse("""{"security_challenge_options": 5}""")),
            _ => Fault.Refused("qis.auth.securityChallenge"),
        }, path);

        // The accounts are read by an install that doesn't sign in, so they show the state before
        // the failure.
        var before = Start(preferences).Accounts.GetAccounts();
        // Without an answer the login ends only at the timeout, which is therefore cut from 10 to
        // 0.2 for this fault.
        var install = Start(preferences, timeout: fault == nameof(Fault.NoAnswer) ? 0.2 : 10);
        Assert.Equal(error, ErrorOf(install.Flow.Login(true)));
        // A failed login must leave the stored accounts as they were; otherwise the next start
        // could lose the player or create another.
        Assert.Equal(before, install.Accounts.GetAccounts());
        Assert.Null(install.Flow.Account);

        var next = Start(preferences);
        SignIn(next);
        // The pattern matches only if exactly one account was stored, as in the Refresh rows. In
        // the Create rows there is no earlier player to compare with.
        if (before is [var account]) Assert.Equal(account.GameAccount!.PlayerId, PlayerOf(next));
    }

    /// <summary>
    /// An expected error of Unknown marks the rows in which the login succeeds. The last column
    /// lists what the person was asked, in order.
    /// </summary>
    [Theory]
    [InlineData(SecurityMethodChoice.EmailAuth, LoginError.Unknown, "challenge, code for SecurityChallenge")]
    [InlineData(SecurityMethodChoice.Captcha, LoginError.Unknown, "challenge, captcha")]
    [InlineData(SecurityMethodChoice.Facebook, LoginError.NoLoginAvailable, "challenge")]
    [InlineData(SecurityMethodChoice.EmailPassword, LoginError.NoLoginAvailable, "challenge")]
    public void After_a_security_challenge_is_answered_the_login_is_repeated(SecurityMethodChoice choice, LoginError refusal, string asked)
    {
        var known = StartAsNewPlayer();
        Await(known.Flow.Attach(AuthenticationMethod.QuarroEmailUnverified));
        // The challenge offers only a mailed code and a captcha. Choosing Facebook or
        // EmailPassword therefore ends in NoLoginAvailable, without a second question.
        Server.Faults.Plan(Fault.Refused("qis.auth.securityChallenge", detail: JsonNode.Parse(
            """{"security_challenge_options": {"email_authcode": {"id": "ada@example.com"}, "captcha": {"id": "page"}}}""")), Refresh);

        // The challenge is planned once, so the login that is repeated after the answer gets a
        // normal reply.
        var install = Start(known.Preferences, new Person { Choice = choice });
        var login = Await(install.Flow.Login(true));
        Assert.Equal(asked, string.Join(", ", install.Person.Asked));
        Assert.Equal(refusal is LoginError.Unknown, login.IsSuccessful);
        if (!login.IsSuccessful) Assert.Equal(refusal, login.ErrorValue.LoginError);
    }

    [Fact]
    public void An_account_that_the_service_no_longer_has_is_deleted()
    {
        var preferences = StartAsNewPlayer().Preferences;
        Server.Faults.Plan(Fault.Refused("qis.account.accountNotFound", status: 404), Refresh);
        var install = Start(preferences);
        Assert.Equal(LoginError.AccountNotFound, ErrorOf(install.Flow.Login(true)));
        Assert.Empty(install.Accounts.GetAccounts()!);
        // With the account gone, LoginExisting has nothing to sign in with.
        Assert.Equal(LoginError.NoLoginAvailable, ErrorOf(install.Flow.LoginExisting()));
    }

    [Fact]
    public void While_the_stored_accounts_cannot_be_read_the_login_fails_and_no_new_player_is_created()
    {
        var (kept, key) = (new InMemoryPreferences(), Path.Combine(Folder.Path, "key"));
        var first = Start(new ProtectedPreferences(kept, key));
        Await(first.Flow.Login(true));

        // A new ProtectedPreferences over the same store and key file stands for a restart, so the
        // key has to be opened again.
        var next = Start(new ProtectedPreferences(kept, key));
        // FileShare.None keeps others from opening the key file while the stream is open.
        // FileMode.Open requires that the file exists, which is why the first install signs in
        // before this. Each login is awaited inside the using statement, while the lock is still
        // held.
        using (new FileStream(key, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            foreach (var login in new[] { next.Flow.Login(true), next.Flow.LoginExisting(), next.Flow.LoginNew(false) })
                Assert.Equal("The stored accounts cannot be opened now.", Await(login).ErrorInfo!.Message);

        Assert.Null(next.Flow.Account);
        // After the lock is released the same install must find its old player. A new one would
        // mean that an unreadable store had been taken for an empty one.
        SignIn(next);
        Assert.Equal(PlayerOf(first), PlayerOf(next));
        Assert.Single(next.Accounts.GetAccounts()!);
    }

    [Fact]
    public void An_expired_session_is_renewed_once_without_a_prompt()
    {
        var install = StartAsNewPlayer();
        Await(install.Storage.SaveBlob(install.Save, "level 3", null, false, null));
        var account = install.Flow.Account;

        // One refusal for each of the two reads below, which are both started before either is
        // awaited.
        Server.Faults.Plan(Fault.Refused("vesk.auth.Expired"), "storage", times: 2);
        var reads = new[] { install.Storage.GetBlobs([install.Save], false), install.Storage.GetBlobs([install.Save], false) };
        // The reads that met the expired session aren't repeated for the caller; they fail, and
        // only later reads profit from the renewal.
        foreach (var read in reads) Assert.Equal(StorageError.InternalError, Await(read).ErrorValue);

        // Nobody awaits the renewal, so the test waits until the flow has another account.
        Until(() => install.Flow.Account != account);
        Assert.Equal(install.Flow.Account!.QisToken!.Token, install.Client.Session!.Token);
        Assert.Equal("level 3", Await(install.Storage.GetBlobs([install.Save], false)).Blobs![install.Save].Blob!.Blob);
    }

    [Fact]
    public void A_renewed_session_does_not_replace_the_player_who_has_signed_in_meanwhile()
    {
        var install = StartAsNewPlayer();
        var release = new TaskCompletionSource();
        Server.Faults.Plan(Fault.Refused("vesk.auth.Expired"), "storage");
        // The renewal's request is held back until release is completed, so that a new player can
        // sign in while it is under way.
        Server.Faults.Plan(Fault.Held(release.Task), Refresh);
        Await(install.Storage.GetBlobs([install.Save], false));

        Await(install.Flow.LoginNew(false)).AssertSuccess();
        var newcomer = PlayerOf(install);
        release.SetResult();
        // The frames, and then one more answered request, give the late reply time to be handled.
        // Without them the check below could pass before the reply had any chance to replace the
        // player.
        Frames(200, seconds: 0.001);
        Await(install.Identity.UserAccountExists(new(AuthenticationMethod.QuarroEmailUnverified, "a@example.com", null)));
        Assert.Equal((newcomer, newcomer), (PlayerOf(install), install.Client.Session!.PlayerId));
    }

    [Fact]
    public void A_login_with_Facebook_succeeds_fails_or_is_cancelled_as_Facebook_answers()
    {
        // The channels work on the static FB class, so the simulated login and the logged-in state
        // are shared by the installs of this test.
        LoginChannelFacebook Channel() => new(new FacebookWrapper(), new("app", null, null));
        var install = Start(channels: [Channel()]);
        Await(install.Flow.Login(false));
        // Only a Facebook channel was given to this install.
        Assert.Equal(LoginError.ChannelNotConfigured, ErrorOf(install.Flow.Login(AuthenticationMethod.GooglePlayGames, true)));

        FB.SimulatedLogin = static _ => new(null, null, null, null, Cancelled: true);
        var cancelled = Await(install.Flow.Login(AuthenticationMethod.Facebook, true));
        Assert.Equal((LoginError.SecuringCanceledLogin, "login Facebook canceled login"), (cancelled.ErrorValue.LoginError, cancelled.ErrorInfo!.Message));
        FB.SimulatedLogin = static _ => new(null, "out of order", null, null, false);
        Assert.Equal(LoginError.ChannelFailedLogin, ErrorOf(install.Flow.Login(AuthenticationMethod.Facebook, true)));

        // Without a simulated answer the login at Facebook succeeds.
        FB.SimulatedLogin = null;
        Await(install.Flow.Attach(AuthenticationMethod.Facebook)).AssertSuccess();
        var player = PlayerOf(install);

        // This install has no stored account, so it can find the player only through the attached
        // Facebook login.
        var elsewhere = Start(channels: [Channel()]);
        Await(elsewhere.Flow.Login(AuthenticationMethod.Facebook, false)).AssertSuccess();
        Assert.Equal(player, PlayerOf(elsewhere));
        Await(elsewhere.Flow.Logout());
        Assert.False(FB.IsLoggedIn);
    }

    /// <summary>
    /// A null error stands for a conflict: the Facebook login already belongs to another account.
    /// </summary>
    [Theory]
    [InlineData("qis.account.extLoginAttachedToDifferentAccount", null)]
    [InlineData("qis.qua.loginAttachedToDifferentUserAccount", null)]
    [InlineData("qis.account.sameProviderExtLoginAlreadyAttached", LoginError.AuthMethodAlreadyAttached)]
    [InlineData("qis.auth.invalidCaptcha", LoginError.CaptchaVerificationFailed)]
    [InlineData("qis.auth.securityChallenge", LoginError.NoLoginAvailable)]
    [InlineData("another", LoginError.Unknown)]
    public void When_Facebook_cannot_be_attached_the_player_stays_logged_in_there_only_after_a_conflict(string refusal, LoginError? error)
    {
        var install = Start(channels: [new LoginChannelFacebook(new FacebookWrapper(), new("app", null, null))]);
        Await(install.Flow.Login(false));
        Server.Faults.Plan(Fault.Refused(refusal), "account/attach");

        var attached = Await(install.Flow.Attach(AuthenticationMethod.Facebook));
        // The error is either a conflict or an ordinary error, and Match turns the conflict into
        // null to fit the column above.
        Assert.Equal(error, attached.ErrorValue.Match(static _ => (LoginError?)null, static error => error.LoginError));
        Assert.Equal(error is null, FB.IsLoggedIn);
        // FB is static, so a login left over after the conflict rows would be seen by later tests.
        FB.LogOut();
    }

    [Fact]
    public void Impersonating_another_player_does_not_change_the_stored_account()
    {
        var install = StartAsNewPlayer();
        var account = install.Flow.Account;
        var other = new Pid(30000000009);
        Await(install.Flow.Impersonate(new(new(true, 7, null, other), new("t", DateTime.UnixEpoch, DateTime.MaxValue, null))));
        Assert.Equal((other, other), (PlayerOf(install), install.Client.Session!.PlayerId));
        // Attaching would change the account of the impersonated player, so it is refused while
        // the impersonation lasts.
        Assert.Equal(LoginError.Impersonating, Await(install.Flow.Attach(AuthenticationMethod.Facebook)).ErrorValue.Match(static _ => default, static error => error.LoginError));

        Await(install.Flow.Logout());
        Assert.False(install.Client.HasUserAuth);
        // The logout ends the impersonated session only; the player's own account is still the
        // last used one.
        Assert.Equal(account, install.Accounts.GetLastUsedAccount());
    }

    [Theory]
    [InlineData(FrictionlessRecoveryChoice.RecoverOrCreateAttached, true)]
    [InlineData(null, false)]
    public void A_player_known_to_the_device_is_recovered_without_a_prompt_if_the_game_handles_that(FrictionlessRecoveryChoice? choice, bool isSamePlayer)
    {
        var known = StartAsNewPlayer();
        Await(known.Flow.Attach(AuthenticationMethod.QuarroEmailUnverified));
        // Deletes the accounts but not the rest of the preferences, through which the device can
        // still recognise the player.
        known.Accounts.DeleteAll();

        var found = new List<AuthenticationMethod>();
        // With a null choice the game has no recovery handler at all. The login must then create a
        // new player instead of waiting for a decision.
        var again = Start(known.Preferences, new Person { AtRecovery = choice is null ? null : recovery =>
        {
            found.Add(recovery.AuthenticationMethod);
            return Task.FromResult(choice.Value);
        } });
        SignIn(again);
        Assert.Equal(isSamePlayer, PlayerOf(known) == PlayerOf(again));
        Assert.Equal(isSamePlayer ? [AuthenticationMethod.QuarroSso] : [], found);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_slow_logout_does_not_end_the_session_of_another_player_who_has_signed_in_meanwhile(bool isSomebodyElse)
    {
        var channel = new SlowChannel();
        var install = Start(channels: [channel]);
        Await(install.Flow.Login(false));
        var player = PlayerOf(install);

        // Not awaited: the channel holds the logout open until Release is completed, and the next
        // login happens in between.
        var leaving = install.Flow.Logout();
        Await(isSomebodyElse ? install.Flow.LoginNew(false) : install.Flow.LoginExisting()).AssertSuccess();
        channel.Release.SetResult(Result<LoginChannelErrorInfo>.Success());
        Await(leaving).AssertSuccess();

        // After LoginNew the late logout must spare the newcomer, so the session stays. After
        // LoginExisting it is still the same player who is leaving, so the session ends.
        Assert.Equal(isSomebodyElse, install.Client.HasUserAuth);
        // Flow and store must agree in both cases: on the newcomer, or on no account at all.
        Assert.Equal(install.Flow.Account, install.Accounts.GetLastUsedAccount());
        Assert.NotEqual(player, install.Flow.Account?.GameAccount!.PlayerId);
    }

    [Fact]
    public void No_token_secret_or_code_appears_in_the_log()
    {
        // Captures from before the first install starts, so that the requests of every login below
        // are covered.
        using var log = new CapturedLog();
        var install = StartAsNewPlayer();
        Await(install.Storage.SaveBlob(install.Save, """{"password": "sesame"}""", null, false, null));
        Await(install.Flow.Attach(AuthenticationMethod.QuarroEmailUnverified));
        var secrets = new List<string?> { "sesame", CodeFor("ada@example.com") };
        // Called after each sign-in, since tokens change and one that isn't collected would not be
        // searched for.
        Remember(install);

        var again = Start(install.Preferences);
        Await(again.Flow.Login(true));
        Remember(again);
        var elsewhere = Start();
        Await(elsewhere.Flow.Login(AuthenticationMethod.QuarroEmailUnverified, false));
        Remember(elsewhere);
        secrets.Add(CodeFor("ada@example.com"));
        // An unreadable answer takes the login through its error path, whose messages and
        // exceptions are searched as well.
        Server.Faults.Plan(Fault.Garbage, Refresh);
        Await(again.Flow.LoginExisting());
        Await(elsewhere.Flow.Logout());

        // These two checks prove that request payloads and commands are logged at all. Without
        // them the search for secrets would also pass on an empty log.
        Assert.Contains(log.Messages, static line => line.Contains("Payload : {\"install_credentials\""));
        Assert.Contains(log.Messages, static line => line.Contains("curl -i -X PUT"));
        Assert.All(log.Lines, line => Assert.All(secrets, secret => Assert.DoesNotContain(secret!, line.Message + line.Exception)));

        void Remember(Install from)
        {
            var account = from.Flow.Account!;
            // "sesame" fills in for a missing SSO token. It is in the list already, so it adds no
            // new condition, while a null would break the search.
            secrets.AddRange([account.QisToken!.Token, account.InstallCredentials!.Secret, account.SsoToken?.Token ?? "sesame"]);
        }
    }

    sealed class SlowChannel : LoginChannelBase
    {
        public TaskCompletionSource<Result<LoginChannelErrorInfo>> Release { get; } = new();

        public override AuthenticationMethod AuthenticationMethod => AuthenticationMethod.GooglePlayGames;
        public override bool SupportsFrictionless => false;
        public override bool IsAuthenticated => false;
        public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> Login() => throw new NotSupportedException();
        public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> LoginFrictionless() => throw new NotSupportedException();
        /// <summary>
        /// Stays unfinished until the test sets the result of Release, which lets it choose the
        /// moment at which the logout ends.
        /// </summary>
        public override Task<Result<LoginChannelErrorInfo>> Logout() => Release.Task;
    }
}
