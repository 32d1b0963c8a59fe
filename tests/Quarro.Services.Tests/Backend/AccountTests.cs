/*
 * Plays the part of game installs that create accounts, attach logins, prove mail addresses and
 * read saves, and checks each reply by its status or error category. A test starts a server on its
 * own folder, and a Game sends requests to it. Passing a reply to Keep replaces the Account,
 * Player and Token that later requests use, so replies whose result matters are kept before the
 * next step. Codes are read from the mails that the server wrote, and time passes only where a
 * test moves folder.Clock. State survives a restart because the second server starts on the same
 * folder.
 */
using System.Globalization;
using System.Net;
using System.Text;
using System.Text.Json.Nodes;

namespace Quarro.Services.Tests.Backend;

public sealed class AccountTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test and each row of a theory, so
    /// accounts, mails and the clock are not shared between tests. Servers started within one test
    /// do share them.
    /// </summary>
    readonly TestFolder folder = new();

    /// <summary>
    /// Runs after the test method has returned, when its servers and games, declared with using,
    /// are already disposed.
    /// </summary>
    public void Dispose() => folder.Dispose();

    [Fact]
    public async Task After_a_restart_an_install_gets_its_player_back_even_with_an_expired_token()
    {
        // Declared outside the block because it has to outlive the first server: it stands for
        // what an install remembers across the restart.
        JsonNode account;
        await using (var server = await folder.Start())
        {
            using var game = await Game.New(server);
            account = game.Account;
            // The player's number has eleven digits and does not fit in an int, so it is parsed as
            // a long.
            Assert.InRange(long.Parse(game.Player, CultureInfo.InvariantCulture), 20_000_000_000, 49_999_999_999);
            Assert.Equal(7, (int)account["game_account"]!["app_id"]!);
            Assert.Null(account["user_account"]);
        }

        // The first server has stopped by now. Moving the clock 90 days makes the kept token
        // expired for the second one.
        folder.Clock.Now += TimeSpan.FromDays(90);
        await using (var server = await folder.Start())
        {
            using var game = new Game(server);
            // Keep takes a reply, so the remembered account is wrapped in the same data envelope.
            // It is cloned because a JsonNode that already has a parent cannot be added to another
            // object.
            game.Keep(new Reply(HttpStatusCode.OK, new JsonObject { ["data"] = account.DeepClone() }.ToJsonString(), null!));
            var old = game.Token;
            // GetValues throws if the header is missing and Single fails if it has several values,
            // so the line also checks that the reason is given just once.
            Assert.Equal("vesk.auth.Expired", (await game.ReadSave(game.Player)).Headers.GetValues("ERROR-CATEGORY").Single());

            game.Keep(await game.Refresh(old));
            Assert.Equal((string)account["game_account"]!["player_id"]!, game.Player);
            Assert.Equal(HttpStatusCode.OK, (await game.ReadSave(game.Player)).Status);
        }
    }

    [Fact]
    public async Task Only_an_unknown_install_gets_the_error_that_its_account_was_not_found()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        // This is the node inside game.Account and not a copy, so the assignments below change
        // what the next Refresh sends.
        var credentials = game.Account["install_credentials"]!;

        credentials["secret"] = "a guess";
        Assert.Equal("qis.auth.invalidToken", (await game.Refresh()).Category);
        // The secret stays wrong and only the id changes. A known id with a wrong secret gives
        // invalidToken, and an unknown id gives accountNotFound, so the id decides which error
        // comes back.
        credentials["id"] = "12";
        Assert.Equal("qis.account.accountNotFound", (await game.Refresh()).Category);
    }

    [Fact]
    public async Task With_one_mailed_code_a_player_can_resolve_a_conflict_and_take_over_the_other_save()
    {
        await using var server = await folder.Start();
        using var first = await Game.New(server);
        await first.Save("far ahead");

        // The first copy attaches the address and proves it.
        var attached = await first.Identity("PUT", "account/attach", new { type = "EMAIL_UNVERIFIED", id = "ann@candle.example" });
        // Attaching already mails a code, so MailedCode finds one below without a call to
        // auth_code/request.
        Assert.Equal("code", (string?)attached.Data["verification_method"]);
        first.Keep(attached);
        Assert.False((bool)first.Account["user_account"]!["email"]!["verified"]!);
        var proof = new { type = "EMAIL_AUTHCODE", id = "ann@candle.example", secret = first.MailedCode("ann@candle.example") };
        // Looking up the account with a code does not use it up: the same proof is sent again in
        // the refresh that follows, and only that refresh makes the address verified.
        Assert.Equal(first.Player, (string?)(await first.Identity("PUT", "account/info", proof)).Data["game_account"]!["player_id"]);
        first.Keep(await first.Identity(
            "POST", "token/refresh", more: ("security_challenge_login", System.Text.Json.JsonSerializer.SerializeToNode(proof)!)));
        Assert.True((bool)first.Account["user_account"]!["email"]!["verified"]!);

        // The second copy has its own save, and the address is already taken.
        using var second = await Game.New(server);
        // The capital letter is deliberate: the address counts as taken although the first copy
        // attached it in lower case.
        var unproven = new { type = "EMAIL_UNVERIFIED", id = "Ann@candle.example" };
        Assert.True((bool)(await second.Identity("PUT", "user_account/exists", unproven)).Data["user_account_exists"]!);
        // Without a proof the refusal must not contain the other player's number, and it gives no
        // right to read that save. With a code, the same request further down names the player and
        // opens the save for reading.
        var refused = await second.Identity("PUT", "account/attach", unproven);
        Assert.Equal("qis.qua.loginAttachedToDifferentUserAccount", refused.Category);
        Assert.DoesNotContain(first.Player, refused.Text);
        Assert.Equal(HttpStatusCode.Forbidden, (await second.ReadSave(first.Player)).Status);

        Assert.Equal("code", (string?)(await second.Identity("POST", "auth_code/request", unproven)).Data["method"]);
        // The code is looked up under the capital spelling, but the proof keeps the lower-case id
        // it was copied from, so a code has to work for both spellings.
        proof = proof with { secret = second.MailedCode("Ann@candle.example") };
        Assert.Equal(HttpStatusCode.OK, (await second.Identity("PUT", "account/info", proof)).Status);
        var conflict = await second.Identity("PUT", "account/attach", proof);
        Assert.Equal("qis.account.extLoginAttachedToDifferentAccount", conflict.Category);
        Assert.Equal(first.Player, (string?)conflict.Json["error_data"]!["detail"]!["game_account_id"]);

        // It can read the other save but not change it, and takes it over with the same code.
        Assert.Equal("far ahead", (string?)Game.Entry(await second.ReadSave(first.Player))["data"]!["blob"]);
        Assert.Equal(HttpStatusCode.Forbidden, (await second.Send("PUT", first.SavePath, Game.SaveBody("mine", ""), second.Token)).Status);
        second.Keep(await second.Identity("POST", "account/recover", proof));
        Assert.Equal(first.Player, second.Player);
        // Recovering uses the code up. The lookup and the refused attach before it did not, which
        // is why one mailed code was enough for all three steps.
        Assert.Equal("qis.auth.invalidToken", (await second.Identity("POST", "account/recover", proof)).Category);
    }

    [Fact]
    public async Task A_repeated_attach_returns_the_same_account_and_a_second_address_is_refused()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        var login = new { type = "EMAIL_UNVERIFIED", id = "ann@candle.example" };
        var first = await game.Identity("PUT", "account/attach", login);
        var again = await game.Identity("PUT", "account/attach", login);
        // Comparing the ids shows that the second request found the existing user account and did
        // not create another.
        Assert.Equal((string?)first.Data["user_account"]!["id"], (string?)again.Data["user_account"]!["id"]);

        Assert.Equal(
            "qis.account.sameProviderExtLoginAlreadyAttached",
            (await game.Identity("PUT", "account/attach", login with { id = "bea@candle.example" })).Category);
    }

    /// <summary>
    /// A code endures nine wrong guesses and ends with the tenth. The correct use in between does
    /// not reset the count: 9 wrong, 1 right and 1 wrong make ten wrong guesses, after which even
    /// the right code is refused.
    /// </summary>
    [Fact]
    public async Task A_code_becomes_invalid_after_some_time_or_too_many_wrong_guesses()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        game.Keep(await game.Identity("PUT", "account/attach", new { type = "EMAIL_UNVERIFIED", id = "ann@candle.example" }));
        var proof = new { type = "EMAIL_AUTHCODE", id = "ann@candle.example", secret = game.MailedCode("ann@candle.example") };
        // The guess must differ from the mailed code. It is 000000 unless that happens to be the
        // code, and then it is 000001.
        var guess = proof with { secret = proof.secret == "000000" ? "000001" : "000000" };

        for (var i = 0; i < 9; i++)
            Assert.Equal("qis.auth.codeInvalid", (await game.Identity("PUT", "account/info", guess)).Category);

        Assert.Equal(HttpStatusCode.OK, (await game.Identity("PUT", "account/info", proof)).Status);
        await game.Identity("PUT", "account/info", guess);
        Assert.Equal("qis.auth.invalidToken", (await game.Identity("PUT", "account/info", proof)).Category);

        // The request needs only the address, so the dead code in the proof does no harm. The new
        // code is accepted at once, so the guesses against the old one do not count against it.
        await game.Identity("POST", "auth_code/request", proof);
        proof = proof with { secret = game.MailedCode("ann@candle.example") };
        Assert.Equal(HttpStatusCode.OK, (await game.Identity("PUT", "account/info", proof)).Status);
        // The code was accepted just before the clock moved, so its age is the only reason for the
        // refusal.
        folder.Clock.Now += TimeSpan.FromMinutes(16);
        Assert.Equal("qis.auth.invalidToken", (await game.Identity("PUT", "account/info", proof)).Category);
    }

    [Fact]
    public async Task After_thirty_wrong_guesses_an_address_is_locked_for_a_day()
    {
        await using var server = await folder.Start();
        using var game = new Game(server);
        var password = new { type = "EMAIL_PASSWORD", id = "ann@candle.example", secret = "wick" };
        game.Keep(await game.Identity("POST", "account/create", password));
        // Creating an account with an address sends one mail, and Single fails if there are none
        // or several. It has to be read before the loop below fills the outbox with codes.
        Assert.Contains("You have signed in with this address.", File.ReadAllText(Directory.GetFiles(server.Outbox).Single()));

        // New codes do not reset the number of guesses, and guesses of codes and passwords are counted together.
        var guesses = new List<string?>();
        // Four codes with 8 wrong guesses each make 32. Eight stays below the ten that end a
        // single code, so only the limit of the address can show: the fourth code gets 6 ordinary
        // errors (guesses 25 to 30) and then 2 denials.
        for (var i = 0; i < 4; i++)
        {
            await game.Identity("POST", "auth_code/request", password);
            var wrong = new { type = "EMAIL_AUTHCODE", password.id, secret = game.MailedCode(password.id) == "000000" ? "000001" : "000000" };
            for (var j = 0; j < 8; j++)
                guesses.Add((await game.Identity("PUT", "account/info", wrong)).Category);
        }

        Assert.Equal([.. Enumerable.Repeat("qis.auth.codeInvalid", 30), "qis.request.denied", "qis.request.denied"], guesses);
        // While the address is locked, the correct password is denied as well, although only codes
        // have been guessed so far.
        Assert.Equal("qis.request.denied", (await game.Identity("POST", "account/recover", password)).Category);
        folder.Clock.Now += TimeSpan.FromHours(25);
        // The passwords 0 to 29 are all wrong and use up the new allowance of thirty, so the
        // correct password is denied again until another day has passed.
        for (var i = 0; i < 30; i++)
            Assert.Equal("qis.auth.invalidToken", (await game.Identity("POST", "account/recover", password with { secret = $"{i}" })).Category);

        Assert.Equal("qis.request.denied", (await game.Identity("POST", "account/recover", password)).Category);
        folder.Clock.Now += TimeSpan.FromHours(25);
        Assert.Equal(HttpStatusCode.OK, (await game.Identity("POST", "account/recover", password)).Status);
    }

    [Fact]
    public async Task An_address_gets_a_limited_number_of_mails()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        var login = new { type = "EMAIL_UNVERIFIED", id = "ann@candle.example" };
        // A null category means that the request was accepted. Ten are allowed, and the eleventh
        // is denied although it spells the address with a capital letter.
        for (var i = 0; i < 10; i++)
            Assert.Null((await game.Identity("POST", "auth_code/request", login)).Category);

        Assert.Equal("qis.request.denied", (await game.Identity("POST", "auth_code/request", login with { id = "Ann@candle.example" })).Category);
        game.Keep(await game.Identity("PUT", "account/attach", login));   // the account does not depend on the mail
        // There are still ten files: the attach above succeeded, but its mail was not sent.
        Assert.Equal(10, Directory.GetFiles(server.Outbox).Length);
        folder.Clock.Now += TimeSpan.FromMinutes(61);
        Assert.Null((await game.Identity("POST", "auth_code/request", login)).Category);
    }

    [Fact]
    public async Task A_program_that_shows_codes_itself_gets_each_one_without_a_limit()
    {
        var codes = new List<string>();
        // With OnCode set, the server also hands each code to the program. The loop asks eleven
        // times, one more than the limit on mails for an address.
        await using var server = await folder.Start(options => options with { OnCode = (email, code) => codes.Add($"{email} {code}") });
        using var game = await Game.New(server);
        for (var i = 0; i < 11; i++)
            Assert.Null((await game.Identity("POST", "auth_code/request", new { type = "EMAIL_UNVERIFIED", id = "ann@candle.example" })).Category);

        // The tuples compare the count and the latest code in one assertion. The callback has to
        // receive the address together with the code that MailedCode finds.
        Assert.Equal((11, $"ann@candle.example {game.MailedCode("ann@candle.example")}"), (codes.Count, codes[^1]));
    }

    [Fact]
    public async Task An_address_is_changed_with_a_code_mailed_to_the_new_one()
    {
        await using var server = await folder.Start();
        using var other = await Game.New(server);
        // The reply is not kept because only its effect on the server matters: the address now
        // belongs to another player.
        await other.Identity("PUT", "account/attach", new { type = "EMAIL_UNVERIFIED", id = "taken@candle.example" });
        using var game = await Game.New(server);
        game.Keep(await game.Identity("PUT", "account/attach", new { type = "EMAIL_UNVERIFIED", id = "ann@candle.example" }));

        var named = await game.Identity("POST", "accounts", more: ("logins", JsonNode.Parse(
            """[{"type": "EMAIL_UNVERIFIED", "id": "taken@candle.example"}, {"type": "EMAIL_UNVERIFIED", "id": "ann@candle.example"}]""")!));
        // The answer has one entry for each login, in the order asked. The first is null because
        // that address belongs to the other player, hence the conditional access, and the second
        // is the game's own player.
        Assert.Equal([null, game.Player], named.Data.AsArray().Select(account => (string?)account?["player_id"]));
        Assert.Equal("qis.qua.exists", (await game.Identity(
            "PUT", "user_account/email/update", new { type = "EMAIL_UNVERIFIED", id = "taken@candle.example" })).Category);
        var asked = await game.Identity("PUT", "user_account/email/update", new { type = "EMAIL_UNVERIFIED", id = "new@candle.example" });
        // The member data has to be present with the value null. An indexer returns null for a
        // missing member too and could not tell the two apart.
        Assert.True(asked.Json.AsObject().TryGetPropertyValue("data", out var nothing) && nothing == null);

        // The update only asked for the change and mailed a code to the new address. The address
        // in the account is replaced when that code comes back here.
        game.Keep(await game.Identity("POST", "user_account/email/confirm_update", new
        {
            type = "EMAIL_AUTHCODE", id = "new@candle.example", secret = game.MailedCode("new@candle.example"),
        }));
        Assert.Equal("new@candle.example", (string?)game.Account["user_account"]!["email"]!["id"]);
    }

    [Theory]
    [InlineData("""{"type": "FB", "secret": "someone's token"}""")]
    [InlineData("""{"type": "GPG", "id": "g1", "secret": "someone's token"}""")]
    [InlineData("""{"type": "EMAIL_PASSWORD", "id": "ann@candle.example", "secret": "wick"}""")]
    public async Task A_login_recovers_its_player_unless_the_secret_is_wrong(string login)
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        // In a raw string with two dollar signs, double braces insert a value and single ones are
        // plain text, so the login becomes the value of the login member. Keep then makes the
        // created account the one to be recovered.
        game.Keep(await game.Send("POST", "qis/v2/app/7/account/create", $$"""{"login": {{login}}}"""));
        Assert.Equal("qis.qua.exists", (await game.Send("POST", "qis/v2/app/7/account/create", $$"""{"login": {{login}}}""")).Category);

        using var elsewhere = new Game(server);
        // The replacement puts a question mark before the last closing quote, so the secret wick
        // becomes wick? and the rest stays the same. The secret has to be the last member of each
        // row for this to work.
        Assert.NotNull((await elsewhere.Send("POST", "qis/v2/app/7/account/recover", $$"""{"login": {{login.Replace("\"}", "?\"}")}}}""")).Category);
        elsewhere.Keep(await elsewhere.Send("POST", "qis/v2/app/7/account/recover", $$"""{"login": {{login}}}"""));
        Assert.Equal(game.Player, elsewhere.Player);

        // The token for single sign-on recovers the player as well.
        var sso = (string)elsewhere.Account["sso_token"]!["token"]!;
        elsewhere.Keep(await elsewhere.Identity("POST", "account/recover", new { type = "SSO", secret = sso }));
        Assert.Equal(game.Player, elsewhere.Player);
    }

    /// <summary>
    /// Someone creates an account with an address they have not proved, adds a second login and
    /// uses it on another install. When the owner recovers the account with a mailed code, the
    /// player passes to the owner, and the earlier installs and logins stop working.
    /// </summary>
    [Fact]
    public async Task The_first_proof_of_an_address_ends_all_other_logins_of_its_player()
    {
        await using var server = await folder.Start();
        var password = new { type = "EMAIL_PASSWORD", id = "ann@candle.example", secret = "wick" };
        var outside = new { type = "FB", secret = "a stranger's token" };
        using var stranger = new Game(server);
        stranger.Keep(await stranger.Identity("POST", "account/create", password));
        stranger.Keep(await stranger.Identity("PUT", "account/attach", outside));
        using var second = new Game(server);
        second.Keep(await second.Identity("POST", "account/recover", outside));

        using var owner = await Game.New(server);
        await owner.Identity("POST", "auth_code/request", password);
        owner.Keep(await owner.Identity("POST", "account/recover", new { type = "EMAIL_AUTHCODE", password.id, secret = owner.MailedCode(password.id) }));
        Assert.Equal(stranger.Player, owner.Player);
        foreach (var game in new[] { stranger, second })
        {
            // The clock has not moved, so these tokens were ended and have not expired, and the
            // category differs from the one for an expired token.
            Assert.Equal("vesk.auth.NetworkTokenInvalid", (await game.ReadSave(game.Player)).Headers.GetValues("ERROR-CATEGORY").Single());
            Assert.Equal("qis.auth.loginEnded", (await game.Refresh()).Category);
            // Only an install that knows its secret learns that its login was ended. With a wrong
            // secret it gets the same answer as an unknown install.
            game.Account["install_credentials"]!["secret"] = "a guess";
            Assert.Equal("qis.account.accountNotFound", (await game.Refresh()).Category);
        }

        foreach (var login in new object[] { password, outside })
            Assert.NotNull((await new Game(server).Identity("POST", "account/recover", login)).Category);

        Assert.Equal(HttpStatusCode.OK, (await owner.ReadSave(owner.Player)).Status);
        owner.Keep(await owner.Refresh());
    }

    /// <summary>
    /// The unproved account is in app 8 and the owner plays app 7. Attaching its address with a
    /// code joins the owner to that user account without changing the owner's player, and the
    /// logins made before the proof must not open the account in either app.
    /// </summary>
    [Fact]
    public async Task A_player_who_joins_an_unproved_account_with_a_code_ends_its_logins_in_every_app()
    {
        await using var server = await folder.Start();
        var password = new { type = "EMAIL_PASSWORD", id = "ann@candle.example", secret = "wick" };
        var outside = new { type = "FB", secret = "a stranger's token" };
        using var stranger = new Game(server, app: 8);
        stranger.Keep(await stranger.Identity("POST", "account/create", password));
        stranger.Keep(await stranger.Identity("PUT", "account/attach", outside));
        // Taken before the proof, so that the loop below can check that this token has ended
        // together with the password and the outside login.
        var sso = new { type = "SSO", secret = (string)stranger.Account["sso_token"]!["token"]! };

        using var owner = await Game.New(server);
        await owner.Save("far ahead");
        Assert.Equal("qis.qua.loginAttachedToDifferentUserAccount", (await owner.Identity("PUT", "account/attach", password with { type = "EMAIL_UNVERIFIED" })).Category);
        await owner.Identity("POST", "auth_code/request", password);
        // Both are noted before Keep replaces them, so that the player can be compared and the
        // token from before the attach tried again.
        var (player, token) = (owner.Player, owner.Token);
        owner.Keep(await owner.Identity("PUT", "account/attach", new { type = "EMAIL_AUTHCODE", password.id, secret = owner.MailedCode(password.id) }));

        Assert.Equal("qis.auth.loginEnded", (await stranger.Refresh()).Category);
        // Two apps, three logins and two paths make twelve attempts, each from a new install.
        foreach (var app in new[] { 7, 8 })
            foreach (var login in new object[] { password, outside, sso })
                foreach (var path in new[] { "account/recover", "account/create" })
                {
                    using var intruder = new Game(server, app);
                    var answer = await intruder.Identity("POST", path, login);
                    // A create may succeed with a login that has become free, so an error is not
                    // required. What must not happen is that the answer carries the owner's user
                    // account. The message names the combination because the loops hide which one
                    // failed.
                    Assert.True(answer.Category != null || (string?)answer.Data["user_account"]?["id"] != (string?)owner.Account["user_account"]!["id"], $"{login} opened the account with {path} in app {app}");
                }

        // The owner stays signed in, with the same player.
        Assert.Equal(player, owner.Player);
        Assert.Equal(HttpStatusCode.OK, (await owner.Send("GET", owner.SavePath, token: token)).Status);
        owner.Keep(await owner.Refresh());
        Assert.True((bool)owner.Account["user_account"]!["email"]!["verified"]!);
    }

    [Fact]
    public async Task The_first_proof_of_an_address_ends_the_permission_of_others_to_read_its_saved_game()
    {
        await using var server = await folder.Start();
        var password = new { type = "EMAIL_PASSWORD", id = "ann@candle.example", secret = "wick" };
        using var account = new Game(server);
        account.Keep(await account.Identity("POST", "account/create", password));
        using var reader = await Game.New(server);
        // The password proves the login, so the refused attach still lets the reader open the
        // other save. That permission is what the owner's proof must take away.
        Assert.Equal("qis.account.extLoginAttachedToDifferentAccount", (await reader.Identity("PUT", "account/attach", password)).Category);
        Assert.Equal(HttpStatusCode.OK, (await reader.ReadSave(account.Player)).Status);

        using var owner = await Game.New(server);
        await owner.Identity("POST", "auth_code/request", password);
        owner.Keep(await owner.Identity("POST", "account/recover", new { type = "EMAIL_AUTHCODE", password.id, secret = owner.MailedCode(password.id) }));
        Assert.Equal(HttpStatusCode.Forbidden, (await reader.ReadSave(owner.Player)).Status);
    }

    [Fact]
    public async Task An_install_that_verifies_its_own_address_stays_signed_in_and_the_others_are_signed_out()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        var outside = new { type = "FB", secret = "a token" };
        game.Keep(await game.Identity("PUT", "account/attach", outside));
        game.Keep(await game.Identity("PUT", "account/attach", new { type = "EMAIL_UNVERIFIED", id = "ann@candle.example" }));
        // This install enters the same player through the outside login, so that the player has
        // two installs when one of them verifies the address.
        using var other = new Game(server);
        other.Keep(await other.Identity("POST", "account/recover", outside));
        var code = new { type = "EMAIL_AUTHCODE", id = "ann@candle.example", secret = game.MailedCode("ann@candle.example") };

        using var unrelated = await Game.New(server);
        // The code is right, but the address is not attached to this install's account. The
        // refusal does not use the code up, since the same one works for the game two lines below.
        Assert.Equal("qis.auth.extLoginNotAttached", (await Prove(unrelated)).Category);
        var token = game.Token;
        game.Keep(await Prove(game));
        Assert.Equal(HttpStatusCode.OK, (await game.Send("GET", game.SavePath, token: token)).Status);   // the old token stays valid for requests under way
        Assert.Equal("qis.auth.loginEnded", (await other.Refresh()).Category);
        // The outside login still works after this proof, unlike after a recovery by code, because
        // the proof came from an install already signed in to the account. The other install only
        // has to sign in again.
        other.Keep(await other.Identity("POST", "account/recover", outside));
        Assert.Equal(game.Player, other.Player);

        // Sends the code along with a refresh, as an answer to a security challenge. It captures
        // the one code above, so both installs prove with the same value.
        Task<Reply> Prove(Game install) => install.Identity("POST", "token/refresh", null,
            ("security_challenge_login", System.Text.Json.JsonSerializer.SerializeToNode(code)!), ("token", install.Token));
    }

    /// <summary>
    /// The second address holds an escaped line break, which the server's JSON parser turns into a
    /// real one. In a mail header it would start a Bcc line. The last row is not an object at all,
    /// so the request counts as malformed and not the login.
    /// </summary>
    [Theory]
    [InlineData("""{"type": "EMAIL_UNVERIFIED", "id": "no address"}""", "qis.userAccount.invalidEmailAddress")]
    [InlineData("""{"type": "EMAIL_UNVERIFIED", "id": "a@b.example\nBcc: c@d.example"}""", "qis.userAccount.invalidEmailAddress")]
    [InlineData("""{"type": "PHONE", "id": "12"}""", "qis.auth.malformed")]
    [InlineData("""{"type": "FB"}""", "qis.auth.malformed")]
    [InlineData("""{"type": "SSO", "secret": "unknown"}""", "qis.auth.invalidToken")]
    [InlineData("[]", "qis.request.malformed")]
    public async Task Invalid_logins_are_refused(string login, string category)
    {
        await using var server = await folder.Start();
        using var game = new Game(server);
        Assert.Equal(category, (await game.Send("POST", "qis/v2/app/7/account/create", $$"""{"login": {{login}}}""")).Category);
    }

    [Fact]
    public async Task Only_players_who_are_configured_as_helpers_can_impersonate_others()
    {
        string helper, player;
        JsonNode account;
        // Player numbers are known only once the accounts exist, so the first server runs without
        // helpers and a second one is started with the number of the helper.
        await using (var server = await folder.Start())
        {
            using var game = await Game.New(server);
            using var other = await Game.New(server);
            (helper, player, account) = (game.Player, other.Player, game.Account);
            Assert.Equal("qis.request.denied", (await Impersonate(game, player)).Category);
        }

        await using (var server = await folder.Start(null, long.Parse(helper, CultureInfo.InvariantCulture)))
        {
            // This Game has no account of its own, so the helper's token from before the restart
            // is passed by hand.
            using var game = new Game(server);
            var answer = await game.Send(
                "POST", "qis/v1/token/impersonate", $$"""{"app_id": "7", "qid": "{{player}}"}""", (string)account["qis_token"]!["token"]!);
            Assert.Equal(player, (string?)answer.Data["account"]!["id"]);
            // The token in the answer acts for the other player, which reading that player's save
            // proves.
            Assert.Equal(
                HttpStatusCode.OK,
                (await game.Send("GET", Game.SavePathOf(player), token: (string)answer.Data["token"]!["token"]!)).Status);
        }

        static Task<Reply> Impersonate(Game game, string player) =>
            game.Send("POST", "qis/v1/token/impersonate", $$"""{"app_id": "7", "qid": "{{player}}"}""", game.Token);
    }

    [Fact]
    public async Task The_stored_data_contain_no_readable_secrets_and_only_the_user_can_open_their_folder()
    {
        string[] secrets;
        await using (var server = await folder.Start())
        {
            using var game = await Game.New(server);
            game.Keep(await game.Identity("PUT", "account/attach", new { type = "EMAIL_UNVERIFIED", id = "ann@candle.example" }));
            secrets =
            [
                game.Token,
                (string)game.Account["install_credentials"]!["secret"]!,
                (string)game.Account["sso_token"]!["token"]!,
                game.MailedCode("ann@candle.example"),
            ];
        }

        // The server has stopped, so its files are complete. NotEmpty matters because the loop
        // below would pass without checking anything if the folder held no files.
        var files = Directory.GetFiles(folder.Path);
        Assert.NotEmpty(files);
        foreach (var file in files)
        {
            // Latin-1 turns each byte into one character, so binary files can be searched as text
            // without bytes being lost or replaced.
            var content = Encoding.Latin1.GetString(File.ReadAllBytes(file));
            Assert.All(secrets, secret => Assert.DoesNotContain(secret, content));
        }

        // GetUnixFileMode is not supported on Windows. Elsewhere the mode has to be exactly 700:
        // everything for the user, nothing for the group or others.
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute, File.GetUnixFileMode(folder.Path));
    }
}
