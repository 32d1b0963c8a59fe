/*
 * Plays through signing in with an email address, on simulated installs that share one test
 * server. Each install has its own person, whose callbacks answer the prompts for an address, a
 * code or consent and record which prompts were shown. Tests change these callbacks to withhold a
 * code, log out or cancel in the middle of a prompt, and plan server faults to replace or hold
 * back an answer. They then compare the player in the flow with the stored accounts, the client
 * session or the service, since these must agree after success and failure alike.
 */
using Quarro.Authentication;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Authentication;

/// <summary>Tests of signing in with an email address.</summary>
public sealed class EmailTests : SignInTest
{
    const AuthenticationMethod Email = AuthenticationMethod.QuarroEmailUnverified;

    [Fact]
    public void A_player_with_an_attached_address_can_sign_in_with_it_on_another_install()
    {
        var home = StartAsNewPlayer();
        var player = PlayerOf(home);
        var attached = Await(home.Flow.Attach(Email));
        attached.AssertSuccess();
        // The address is already verified, so attaching included the prompt for the mailed code.
        Assert.Equal((player, "ada@example.com", true), (PlayerOf(home), home.Flow.Account!.UserAccount!.Email!.Id, home.Flow.Account.UserAccount.Email.Verified));

        var elsewhere = Start();
        Await(elsewhere.Flow.Login(Email, false)).AssertSuccess();
        Assert.Equal(player, PlayerOf(elsewhere));

        Await(elsewhere.Flow.Logout()).AssertSuccess();
        Assert.Null(elsewhere.Flow.Account);
        Assert.False(elsewhere.Client.HasUserAuth);
        // Logging out removes the stored account too, which is why the single sign-on below has no
        // login to use, while the address still leads back to the player.
        Assert.Empty(elsewhere.Accounts.GetAccounts()!);
        Assert.Equal(LogoutError.NotLoggedIn, Await(elsewhere.Flow.Logout()).ErrorValue);
        Assert.Equal(LoginError.NoLoginAvailable, ErrorOf(elsewhere.Flow.Login(AuthenticationMethod.QuarroSso, false)));

        Await(elsewhere.Flow.Login(Email, true)).AssertSuccess();
        Assert.Equal(player, PlayerOf(elsewhere));
    }

    [Fact]
    public void The_first_proof_of_an_address_signs_out_all_other_installs_of_its_player()
    {
        var stranger = StartAsNewPlayer();
        // Returning null makes the person cancel the prompt for the code, so the address is
        // attached but stays unverified.
        stranger.Person.Mail = static _ => null;   // anybody can name an address, only its owner reads the mail
        Await(stranger.Flow.Attach(Email));
        var (player, token) = (PlayerOf(stranger), stranger.Flow.Account!.SsoToken!);
        var accomplice = Start();
        // The accomplice signs in with a copy of the token and so holds a login of its own, which
        // has to end as well.
        Await(accomplice.Flow.Login(token, false)).AssertSuccess();

        var owner = Start();
        // The owner can read the mail, so this is the first verified use of the address. It leads
        // to the stranger's player and ends the logins made before it.
        Await(owner.Flow.Login(Email, false)).AssertSuccess();
        Assert.Equal(player, PlayerOf(owner));

        // The stranger's install learns this during play, since its session has ended, too; the accomplice's at its next start.
        LoginLostEventArgs? lost = null;
        stranger.Flow.LoginLost += (_, args) => lost = args;
        // The refused request is what reveals the ended session. The event may come some frames
        // after the answer, hence the wait.
        Assert.False(Await(stranger.Storage.GetBlobs([stranger.Save], false)).IsSuccessful);
        Until(() => lost is not null);
        Assert.Equal((LoginError.LoginEnded, player), (lost!.Reason, lost.Account.GameAccount!.PlayerId));
        Assert.Null(stranger.Flow.Account);
        // Passing on the accomplice's preferences simulates a restart with its stored login. The
        // line below tries the copied token on a fresh install, where it must fail too.
        Assert.Equal(LoginError.LoginEnded, ErrorOf(Start(accomplice.Preferences).Flow.Login(true)));
        Assert.False(Await(Start().Flow.Login(token, false)).IsSuccessful);
        SignIn(stranger);
        Assert.NotEqual(player, PlayerOf(stranger));

        // From now on the owner can sign in on more computers without being signed out on the first one.
        Await(Start().Flow.Login(Email, false)).AssertSuccess();
        Await(owner.Storage.SaveBlob(owner.Save, "mine", null, false, null)).AssertSuccess();
    }

    [Fact]
    public void Attaching_the_address_of_another_player_returns_a_conflict_that_allows_signing_in_as_that_player()
    {
        var home = StartAsNewPlayer();
        Await(home.Flow.Attach(Email));

        var elsewhere = StartAsNewPlayer();
        // The error holds either a conflict or a plain login error; only the conflict carries the
        // other player and the credentials, so anything else ends the test.
        var conflict = Await(elsewhere.Flow.Attach(Email)).ErrorValue.Match(static conflict => conflict, static error => throw new InvalidOperationException(error.ToString()));
        Assert.Equal(PlayerOf(home), conflict.PlayerId);
        // A conflict alone does not switch players; that takes the separate login below.
        Assert.NotEqual(PlayerOf(home), PlayerOf(elsewhere));

        // The same code is still valid, even after logging out.
        Await(elsewhere.Flow.Logout());
        Await(elsewhere.Flow.Login(conflict.LoginCredentials!, false)).AssertSuccess();
        Assert.Equal(PlayerOf(home), PlayerOf(elsewhere));
    }

    [Fact]
    public void A_new_address_is_verified_before_it_replaces_the_old_one()
    {
        var install = StartAsNewPlayer(new Person { Address = "new@example.com" });
        install.Person.AtLogin = flow => _ = flow.SubmitIdentifier("ada@example.com");
        Await(install.Flow.Attach(Email));

        Await(install.Flow.UpdateEmail()).AssertSuccess();
        Assert.Equal("new@example.com", install.Flow.Account!.UserAccount!.Email!.Id);
        Assert.Equal("new@example.com", install.Accounts.GetLastUsedAccount()!.UserAccount!.Email!.Id);
        // The change included the proof of the new address, so nothing is left to verify.
        Assert.Equal(VerifyError.AlreadyVerified, Await(install.Flow.VerifyAccount()).ErrorValue.Error);
    }

    [Fact]
    public void An_address_can_be_verified_later()
    {
        var install = StartAsNewPlayer();
        // No address is attached yet, so there is nothing to verify.
        Assert.Equal(VerifyError.Preconditions, Await(install.Flow.VerifyAccount()).ErrorValue.Error);

        install.Person.Mail = static _ => null;   // the mail has not come yet
        Await(install.Flow.Attach(Email)).AssertSuccess();
        Assert.False(install.Flow.Account!.UserAccount!.Email!.Verified);
        // The person cancels the prompt because no code came. The attempt fails, but the address
        // stays attached for the next one.
        Assert.Equal(VerifyError.ServiceError, Await(install.Flow.VerifyAccount()).ErrorValue.Error);

        install.Person.Mail = CodeFor;
        Await(install.Flow.VerifyAccount()).AssertSuccess();
        Assert.True(install.Flow.Account.UserAccount.Email.Verified);
    }

    /// <summary>
    /// Both rows get a successful answer to the creation and differ only in the verification
    /// method. Without it no prompt for a code may appear; with it the person cancels that prompt
    /// for lack of a mail, and the login still succeeds.
    /// </summary>
    [Theory]
    [InlineData("", "login, account and mails")]
    [InlineData("\"verification_method\": \"code\", ", "login, account and mails, code for Create")]
    public void A_code_is_requested_only_if_the_service_requires_one(string method, string asked)
    {
        var install = Start();
        install.Person.Mail = static _ => null;
        Server.Faults.Plan(Fault.Reply(200, $$"""{"http_code": 200, "data": { {{method}}"game_account": {"player_id": "30000000000"}, "qis_token": {"token": "t"} } }"""), "account/create");
        Assert.True(Await(install.Flow.Login(Email, true)).IsSuccessful);
        Assert.Equal(asked, string.Join(", ", install.Person.Asked));
    }

    [Theory]
    [InlineData(true, "login, account and mails, code for Create")]
    [InlineData(false, "login, account and mails")]
    public void Signing_in_with_an_unknown_address_creates_an_account_only_if_the_player_agrees(bool wantsAccount, string asked)
    {
        var install = Start(person: new() { WantsAccount = wantsAccount });
        var login = Await(install.Flow.Login(Email, true));
        Assert.Equal(asked, string.Join(", ", install.Person.Asked));
        if (!wantsAccount) Assert.Equal(LoginError.SecuringCanceledLogin, login.ErrorValue.LoginError);
        // Without consent the flow has no account, so the chain of null checks ends in false. The
        // line below asks the service as well, to show that no account was left behind there.
        Assert.Equal(wantsAccount, install.Flow.Account?.UserAccount?.Email!.Verified ?? false);
        Assert.Equal(wantsAccount, Await(install.Identity.UserAccountExists(new(Email, install.Person.Address, null))).Value());
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_player_who_logs_out_during_a_prompt_stays_logged_out(bool answersAnyway)
    {
        var install = StartAsNewPlayer();
        // The logout finishes while the flow is still waiting for the code. Answering with a valid
        // code afterwards must not sign the player in again, and cancelling must not restore the
        // account either.
        install.Person.Mail = address =>
        {
            Await(install.Flow.Logout());
            return answersAnyway ? CodeFor(address) : null;
        };
        Assert.False(Await(install.Flow.Attach(Email)).IsSuccessful);
        Assert.Null(install.Flow.Account);
        Assert.Empty(install.Accounts.GetAccounts()!);
    }

    [Fact]
    public void A_login_that_arrives_after_the_player_cancelled_changes_nothing()
    {
        var home = StartAsNewPlayer();
        Await(home.Flow.Attach(Email));

        var elsewhere = StartAsNewPlayer();
        var player = PlayerOf(elsewhere);
        var release = new TaskCompletionSource();
        QuarroAccountLoginFlowBase? prompt = null;
        Task<Result<AccountDetails, Either<AttachConflict, LoginErrorInfo>>>? submitted = null;
        elsewhere.Person.AtLogin = flow => submitted = (prompt = flow).SubmitIdentifier("ada@example.com");
        // Holds back the answer to the recovery until the test releases it, so that the
        // cancellation is certain to come first.
        Server.Faults.Plan(Fault.Held(release.Task), "account/recover");

        var login = elsewhere.Flow.Login(Email, false);
        Until(() => elsewhere.Person.Asked.Contains("code for Recover"));
        // Gives the code that the person has just entered some frames to be sent before the prompt
        // is cancelled.
        Frames(20, seconds: 0.001);
        prompt!.Cancel();
        Assert.Equal(LoginError.SecuringCanceledLogin, ErrorOf(login));
        release.SetResult();
        // The late answer is turned into a failure, because the login it belongs to has already
        // ended.
        Assert.False(Await(submitted!).IsSuccessful);
        // Cancelling a finished prompt again must have no effect on the player, the session or the
        // store checked below.
        prompt.Cancel();

        Assert.Equal((player, player), (PlayerOf(elsewhere), elsewhere.Client.Session!.PlayerId));
        Assert.Equal(player, Assert.Single(elsewhere.Accounts.GetAccounts()!).GameAccount!.PlayerId);
    }

    [Fact]
    public void An_address_stays_attached_although_the_player_cancelled_before_the_answer_arrived()
    {
        var install = StartAsNewPlayer();
        var release = new TaskCompletionSource();
        QuarroAccountLoginFlowBase? prompt = null;
        var submitted = new List<Task>();
        install.Person.AtLogin = flow =>
        {
            prompt = flow;
            submitted.Add(flow.SubmitIdentifier("ada@example.com"));
            // Two submissions are under way at once, so the fault below is planned for two
            // requests.
            submitted.Add(flow.SubmitIdentifier("ada@example.com"));   // an impatient person
        };
        Server.Faults.Plan(Fault.Held(release.Task), "account/attach", times: 2);

        var attaching = install.Flow.Attach(Email);
        Frames(50, seconds: 0.001);
        prompt!.Cancel();
        // The caller sees a failure, but the service may already have attached the address. Unlike
        // a late login, a late attachment is therefore adopted, so that the install agrees with
        // the service.
        Assert.False(Await(attaching).IsSuccessful);
        release.SetResult();
        Until(() => submitted.TrueForAll(static task => task.IsCompleted));
        // This checks only that neither task threw or was cancelled, not that both results report
        // success.
        Assert.All(submitted, static task => Assert.True(task.IsCompletedSuccessfully));
        Assert.Equal("ada@example.com", install.Flow.Account!.UserAccount!.Email!.Id);
    }

    /// <summary>
    /// The address must be bare: a display name or a leading space is refused and not trimmed away.
    /// Empty input gets an error of its own, Preconditions.
    /// </summary>
    [Theory]
    [InlineData("", LoginError.Preconditions)]
    [InlineData("ada", LoginError.InvalidEmailAddress)]
    [InlineData("Ada <ada@example.com>", LoginError.InvalidEmailAddress)]
    [InlineData(" ada@example.com", LoginError.InvalidEmailAddress)]
    public void After_an_invalid_address_the_login_prompt_stays_open(string typed, LoginError error)
    {
        var install = StartAsNewPlayer();
        LoginError? reported = null;
        bool? isAcceptedLater = null;
        install.Person.AtLogin = async flow =>
        {
            (await flow.SubmitIdentifier(typed)).ErrorValue.Match(static _ => { }, found => reported = found.LoginError);
            flow.Cancel();
            isAcceptedLater = (await flow.SubmitIdentifier("ada@example.com")).IsSuccessful;
        };
        // The login ends with the error of the cancellation and not with that of the typed
        // address, which shows that the invalid input had left the prompt open. Once cancelled,
        // the prompt refuses even a valid address.
        Assert.Equal(LoginError.SecuringCanceledLogin, ErrorOf(install.Flow.Login(Email, true)));
        Assert.Equal((error, false), (reported, isAcceptedLater));
    }
}
