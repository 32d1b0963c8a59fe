/*
 * Runs PlayerDataManager against the test server and checks which state of the player survives
 * when the local save and the cloud differ or requests fail. Here disk is the local save of one
 * computer, and replacing it with an empty one means moving to another computer. Begin creates the
 * managers and signs in, Enter also loads the player, and Upload sends it. The counter "stars"
 * marks each state, so its value at the end tells which one has won. Many tests finish with an
 * empty disk and Enter, so that only what reached the cloud counts.
 */
using System.Text;
using Quarro.Authentication;
using Quarro.Core.Net;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Tallowmere.App;
using Tallowmere.Backend;
using Tallowmere.Progress.Save;
using Tallowmere.Tests.App.Kit;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Progress.Save;

/// <summary>Tests saving to the cloud: no progress may be lost between computers, accounts and failed requests.</summary>
public sealed class PlayerDataManagerTests : ServicesTest
{
    /// <summary>
    /// Keeps the sign-in of each account by its name, so that using a name again returns to the
    /// same account.
    /// </summary>
    readonly Dictionary<string, Preferences> accounts = [];
    /// <summary>
    /// Shared by all accounts that play on the same computer. Begin reads it, so a new disk has an
    /// effect only from the next Begin or Enter.
    /// </summary>
    PreferencesBase disk = new InMemoryPreferences();

    /// <summary>The ids of the accounts that <see cref="Play"/> has used, by their names.</summary>
    readonly Dictionary<string, Pid> players = [];

    ContextManager Context => App.Context;

    int Stars => Context.Player!.GetCounter("stars");

    /// <summary>Creates the managers with the local save in <c>disk</c>, and signs in to the account with this name, which is created if necessary.</summary>
    PlayerDataManager Begin(string who = "A")
    {
        // The context comes first and the sign-in after the preferences and the folder of the
        // account are in place, or it would run with those of the account before.
        App.Context = new ContextManager(disk);
        Context.Initialize(App);
        Preferences.Current = accounts.TryGetValue(who, out var known) ? known : accounts[who] = new();
        Device.DataPath = Directory.CreateDirectory(Path.Combine(folder, who)).FullName;
        AppManager.quarro = SignIn();
        return Manager<PlayerDataManager>();
    }

    PlayerDataManager Enter(string who = "A")
    {
        var manager = Begin(who);
        Await(manager.Login()).AssertSuccess();
        return manager;
    }

    /// <summary>
    /// Waits for the end of the upload but not for its success, so that tests with faults can use
    /// it too. The caller has to check the outcome.
    /// </summary>
    void Upload(PlayerDataManager manager)
    {
        manager.TrySaveRemoteImmediate();
        Until(() => !manager.IsSaving);
    }

    // ---- Accounts ----

    [Fact]
    public void Each_account_keeps_its_own_local_player()
    {
        Enter("A");
        Context.Player!.SetCounter("stars", 5);
        Context.SaveLocalBlob().AssertSuccess();   // but not uploaded

        // B plays on the same disk. If the accounts shared one local save, B would find the 5
        // stars of A.
        Enter("B");
        Assert.Equal(0, Stars);
        Context.Player.SetCounter("stars", 1);
        Context.SaveLocalBlob().AssertSuccess();

        Enter("A");
        Assert.Equal(5, Stars);
        Enter("B");
        Assert.Equal(1, Stars);
    }

    [Theory]
    [InlineData("A", 6)]   // after signing in again, but before the player was loaded
    [InlineData("B", 5)]
    public void A_player_keeps_an_own_copy_if_the_second_of_two_guests_registers(string lostNext, int stars)
    {
        // The player is handed on from A to B to C, with 5, 6 and 7 stars. After the succession
        // has ended, C goes on with its 7, and A finds 6 if its login was the last one recorded as
        // lost, or else the 5 it left.
        Play("A", found: 0, stars: 5);
        LoseLogin("A");
        Play("B", found: 5, stars: 6);
        LoseLogin(lostNext);
        Play("C", found: 6, stars: 7);
        Context.EndSuccession();
        Play("A", found: stars, stars: 8);
        Play("C", found: 7, stars: 9);

        // Needs the id that Play has noted, so the account must have played before.
        void LoseLogin(string who) => ContextManager.RecordLostLogin(disk, players[who], who is "A" ? LoginError.LoginEnded : LoginError.AccountNotFound);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_guest_gets_the_copy_of_the_lost_player_and_not_that_of_another_one(bool registers)
    {
        Play("A", found: 0, stars: 5);
        Play("B", found: 0, stars: 6);
        ContextManager.RecordLostLogin(disk, players["A"], LoginError.LoginEnded);
        // C takes over the 5 stars of A, whose login was lost, and not the 6 of B, who played
        // last.
        Play("C", found: 5, stars: 7);
        if (registers) Context.EndSuccession();
        Play("B", found: 6, stars: 8);
        // If C has registered, A still has its own 5 stars. Otherwise both go on with the same
        // player, and A finds the 7 of C.
        Play("A", found: registers ? 5 : 7, stars: 9);
        Play("B", found: 8, stars: 8);
        if (registers) Play("C", found: 7, stars: 8);
    }

    /// <summary>Starts the game as a player, who should have a number of stars, and changes it without uploading that.</summary>
    void Play(string who, int found, int stars)
    {
        Enter(who);
        Assert.Equal(found, Stars);
        Context.Player!.SetCounter("stars", stars);
        Context.SaveLocalBlob().AssertSuccess();
        // Noted for RecordLostLogin, which takes the id of the account and not its name.
        players[who] = App.GetPlayerId()!.Value;
    }

    [Fact]
    public void The_player_of_a_guest_is_not_uploaded_to_an_account_that_has_signed_in_since()
    {
        // Gives B a player in the cloud, which an upload under the wrong account would replace.
        Upload(Enter("B"));
        var (guest, player) = (Enter("A"), App.Context);
        Begin("B");
        // Begin has made a new context, so the player of A is put back. Now A's player meets B's
        // sign-in, and the upload must be refused.
        App.Context = player;
        Assert.Equal("Missing player id", Await(guest.UploadPlayerBlob()).ErrorInfo!.Message);
    }

    [Fact]
    public void A_login_that_ends_after_a_restart_loads_no_player()
    {
        var manager = Begin();
        var release = new TaskCompletionSource();
        // Holds the answer with the cloud's state, so that the manager is restarted while the
        // login still waits for it.
        server.Faults.Plan(Fault.Held(release.Task), "blobs/users/get");
        var login = manager.Login();
        manager.Shutdown();
        manager.Initialize(App);
        release.SetResult();
        // The answer belongs to the session before the restart, so the login fails and its player
        // is not put into the new one.
        Assert.Equal((false, false), (Await(login).IsSuccessful, Context.IsLoaded));
    }

    // ---- The local and the cloud's state ----

    [Theory]
    [InlineData("3 stars", "5 stars", "5, from the cloud")]
    [InlineData("5 stars", "3 stars", "5, sent")]
    [InlineData("5 stars", "none", "5, sent")]
    [InlineData("none", "5 stars", "5, from the cloud")]
    [InlineData("none", "none", "0, new")]
    [InlineData("damaged", "5 stars", "5, from the cloud")]
    [InlineData("damaged", "none", "0, new")]
    [InlineData("later", "5 stars", "5, from the cloud")]
    [InlineData("5 stars", "null", "5, sent")]
    [InlineData("none", "null", "0, new")]
    [InlineData("5 stars", "damaged", "refused")]
    [InlineData("none", "damaged", "refused")]
    [InlineData("5 stars", "later", "refused")]
    public void The_newer_state_is_used_and_unreadable_ones_are_not_lost(string here, string there, string expected)
    {
        // This first start only signs in, to get the id under which the copies are stored. Nothing
        // is loaded yet.
        var manager = Begin();
        var player = App.GetPlayerId()!.Value;
        if (Copy(there) is { } cloud) Await(manager.SaveBlobAsync(player, cloud, null)).AssertSuccess();
        if (Copy(here) is { } local) Context.SaveLocalBlob(local).AssertSuccess();
        var before = Cloud();

        // A restart with the same disk. Copy creates players in the current context, so the login
        // needs a fresh one.
        manager = Begin();
        var login = Await(manager.Login());
        // If the login has uploaded nothing and the player is not new, the state came from the
        // cloud. An upload time means that the local state was newer and was sent.
        Assert.Equal(expected, !login.IsSuccessful ? "refused" : $"{Stars}, {(login.FirstTime ? "new" : manager.LastUploadTime == default ? "from the cloud" : "sent")}");
        // A state in the cloud that cannot be read must be left as it was, byte for byte as far as
        // the text shows.
        if (expected == "refused") Assert.Equal(before, Cloud());
        // The unreadable local save is put aside under another key before the state from the cloud
        // takes its place.
        if (here is "damaged" or "later") Assert.True(disk.HasKey(ContextManager.BlobKey + "_unreadable"));

        string? Cloud() => Await(manager.GetBlobAsync(player)) is { IsSuccessful: true, Blob: { } blob } ? Encoding.UTF8.GetString(blob.Data!) : null;
    }

    /// <summary>
    /// The side whose record has a change that the other one lacks wins, even with a smaller total:
    /// 7 beats 9 where only the 7 has "a". With equal records the larger sid wins. In the row where
    /// each side has a change of its own, the cloud wins.
    /// </summary>
    [Theory]
    [InlineData("""{"sid":7}""", """{"sid":5}""", "here")]
    [InlineData("""{"sid":5}""", """{"sid":7}""", "there")]
    [InlineData("""{"sid":7,"lastChanges":{"a":7}}""", """{"sid":5}""", "here")]
    [InlineData("""{"sid":7,"lastChanges":{"a":7}}""", """{"sid":5,"lastChanges":{"b":5},"complianceState":"restricted"}""", "there")]
    [InlineData("""{"sid":7,"lastChanges":{"a":7,"b":5}}""", """{"sid":5,"lastChanges":{"b":5}}""", "here")]
    [InlineData("""{"sid":9,"lastChanges":{"b":5}}""", """{"sid":7,"lastChanges":{"a":7,"b":5}}""", "there")]
    [InlineData("""{"sid":9,"lastChanges":{"b":5}}""", """{"sid":7,"lastChanges":{"b":5}}""", "here")]
    [InlineData("""{"sid":7,"lastChanges":{"b":5}}""", """{"sid":9,"lastChanges":{"b":5}}""", "there")]
    public void States_are_compared_by_what_was_played_on_each_computer_or_else_by_the_total_number_of_changes(string here, string there, string expected)
    {
        var manager = Begin();
        Assert.True(Await(manager.SaveBlobAsync(App.GetPlayerId()!.Value, Holding(there, stars: 2), null)).IsSuccessful);
        Assert.True(Context.SaveLocalBlob(Holding(here, stars: 1)).IsSuccessful);
        Enter();
        // The local state has 1 star and the cloud's has 2, so the number tells which one was
        // loaded.
        Assert.Equal(expected, Stars == 1 ? "here" : "there");

        // Drops the opening brace of the record to put the counters before it: {"sid":7} becomes
        // {"counters":{"stars":1},"sid":7}.
        static PlayerBlob Holding(string record, int stars) => new() { Data = Encoding.UTF8.GetBytes($$"""{"counters":{"stars":{{stars}}},{{record[1..]}}""") };
    }

    PlayerBlob? Copy(string what)
    {
        if (what == "none") return null;
        if (what == "damaged") return Holding("{ \"sid\": ");
        if (what == "null") return Holding("null");
        Context.NewPlayer().AssertSuccess();
        // Counts up one by one, because states are compared by their number of changes. The copy
        // with 5 stars is thus newer than the one with 3.
        for (var star = 1; star <= (what == "3 stars" ? 3 : 5); star++) Context.Player!.SetCounter("stars", star);
        var blob = Context.SerializePlayer(compress: false).Blob!;
        // For "later" the plain data is marked as compressed, which makes it unreadable although
        // nothing in it is broken.
        blob.IsCompressed = what == "later";
        return blob;

        static PlayerBlob Holding(string text) => new() { Data = Encoding.UTF8.GetBytes(text) };
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]   // the game was only left open there, so its upload can be replaced
    public void An_upload_is_refused_after_another_computer_has_uploaded_what_was_played_there(bool isPlayed)
    {
        var first = Enter();
        var (here, context) = (disk, App.Context);
        Context.Player!.SetCounter("stars", 1);
        Upload(first);

        // The second computer starts without a local save and gets the 1 star from the cloud. Its
        // upload makes the token of the first computer outdated.
        disk = new InMemoryPreferences();
        var second = Enter();
        if (isPlayed) Context.Player.SetCounter("stars", 2);
        else Context.MarkRenewed();
        Upload(second);

        (disk, App.Context) = (here, context);
        // Back on the first computer, which knows nothing of the other upload and still holds its
        // old token.
        Context.Player.SetCounter("stars", 3);
        Upload(first);
        Assert.Equal(isPlayed, first.MismatchedCas is not null);

        disk = new InMemoryPreferences();
        Enter();
        // After a refusal the cloud keeps the 2 stars of the second computer, otherwise the 3 of
        // the first have replaced its upload.
        Assert.Equal(isPlayed ? 2 : 3, Stars);
    }

    // ---- A game that was left open ----

    [Theory]
    [InlineData("played", true)]
    [InlineData("left open", false)]
    [InlineData("damaged", true)]   // as with uploads: it may be from a later version
    public void The_first_touch_after_a_minute_notices_what_was_played_on_another_computer(string elsewhere, bool isConflict)
    {
        var manager = EnterIdle(out var clock);
        Context.Player!.SetCounter("stars", 1);
        Upload(manager);
        UploadElsewhere(() =>
        {
            if (elsewhere == "played") Context.Player!.SetCounter("stars", 2);
            else Context.MarkRenewed();
        }, isDamaged: elsewhere == "damaged");

        // The upload was just now, so a touch does not ask the cloud yet.
        Assert.Equal(0, Touch(manager));
        clock.Time += TimeSpan.FromSeconds(PlayerDataManager.CheckDelay + 1);
        Assert.Equal((1, isConflict), (Touch(manager), manager.MismatchedCas is not null));
        // A conflict is only noted. The player in memory stays as it is.
        Assert.Equal(1, Stars);
    }

    [Fact]
    public void Touches_check_the_cloud_once_a_minute_and_sooner_after_a_failure()
    {
        var manager = EnterIdle(out var clock);
        Context.Player!.SetCounter("stars", 1);
        Upload(manager);
        UploadElsewhere(() => Context.MarkRenewed());
        // Each row moves the clock, so the seconds add up: 59 asks nothing, 2 more make 61 and ask
        // once. A clock that was set back asks at once. After a failure 4 seconds are too soon,
        // but 2 more make 6 and ask again.
        foreach (var (seconds, fails, checks) in new[]
        {
            (59, false, 0), (2, false, 1), (59, false, 0), (2, false, 1), (-90_000, false, 1), (59, false, 0),
            (2, true, 1), (4, true, 0), (2, true, 1), (6, false, 1), (59, false, 0), (2, false, 1),
        })
        {
            clock.Time += TimeSpan.FromSeconds(seconds);
            if (fails) server.Faults.Plan(Fault.Status(500), "blobs/users/get");
            Assert.Equal(checks, Touch(manager));
            // Removes a fault that no request has used, as in the row with 4 seconds, or it would
            // hit the check of a later row.
            server.Faults.Clear();
        }
        // The pointer stays down while the updates are measured, so this covers the frames of a
        // long touch between two checks.
        Scene.Input.PressPointer(default);
        Frames(1);
        Assert.Equal(0, Garbage.Of(() =>
        {
            for (var i = 0; i < 100; i++) manager.FrameUpdate();
        }));
        // After many checks without a result, something played elsewhere must still be noticed.
        UploadElsewhere(() => Context.Player!.SetCounter("stars", 2));
        clock.Time += TimeSpan.FromSeconds(PlayerDataManager.CheckDelay + 1);
        Touch(manager);
        Assert.NotNull(manager.MismatchedCas);
    }

    [Theory]
    [InlineData("restarted")]
    [InlineData("signed in to another account")]
    [InlineData("uploaded")]
    public void The_answer_to_a_check_is_ignored_if_the_game_has_meanwhile(string done)
    {
        var manager = EnterIdle(out var clock);
        var context = Context;
        Context.Player!.SetCounter("stars", 1);
        Upload(manager);
        UploadElsewhere(() =>
        {
            // For the case with an upload the other computer only renews its state, so that the
            // upload from here is accepted and does not itself cause a conflict.
            if (done == "uploaded") Context.MarkRenewed();
            else Context.Player!.SetCounter("stars", 2);
        });
        clock.Time += TimeSpan.FromSeconds(PlayerDataManager.CheckDelay + 1);
        var release = new TaskCompletionSource();
        server.Faults.Plan(Fault.Held(release.Task), "blobs/users/get");
        Touch(manager, meanwhile: () =>
        {
            // Waits until the server has received the check. Only then is its answer sure to be
            // older than what happens next.
            Until(() => server.Faults.IsOver);
            if (done == "restarted")
            {
                manager.Shutdown();
                manager.Initialize(App);
            }
            else if (done == "uploaded")
            {
                Context.Player!.SetCounter("stars", 3);
                Upload(manager);
                Context.Player.LastChanges.Clear();   // only the token now shows that the answer is from before the upload
            }
            else
            {
                // Signs in to B but puts the context of A back, so that only the account differs
                // when the answer comes.
                Begin("B");
                App.Context = context;
            }
            // The answer is let go last, when the game has already moved on.
            release.SetResult();
        });
        Assert.Null(manager.MismatchedCas);
    }

    /// <summary>Starts a game with a clock that the test advances, and without changes to upload.</summary>
    PlayerDataManager EnterIdle(out WallClock clock)
    {
        // Starts at the real time and then stands still until a test moves it, so the limits can
        // be tested to the second.
        TimeStamp.Clock = clock = new WallClock { Time = DateTime.UtcNow - DateTime.UnixEpoch };
        var manager = Enter();
        // Without this the first FrameUpdate could start an upload, which would disturb the count
        // of the checks.
        Context.ShouldSaveRemote = false;
        return manager;
    }

    /// <summary>Holds the pointer down for some frames, and waits for the answers of the checks that this starts. Returns their number.</summary>
    int Touch(PlayerDataManager manager, Action? meanwhile = null)
    {
        var (asked, answered) = (0, 0);
        var web = App.SocialEngine!.Net.WebClient;
        web.OnRequestStarted += Ask;
        web.OnSuccess += Answer;
        web.OnError += Answer;
        Scene.Input.PressPointer(default);
        // Several frames with the pointer down are still one touch and must not ask more than
        // once.
        for (var i = 0; i < 3; i++)
        {
            Frames(1);
            manager.FrameUpdate();
        }
        Scene.Input.ReleasePointer(default);
        // Runs while the answer may still be on its way, since the waiting begins only after it.
        meanwhile?.Invoke();
        Until(() => answered == asked);
        // The answer has arrived at the web client. These frames let the manager act on it before
        // the test looks at the result.
        Frames(5);
        web.OnRequestStarted -= Ask;
        web.OnSuccess -= Answer;
        web.OnError -= Answer;
        return asked;

        void Ask(object? sender, WebRequestEventArgs request) => asked += IsCheck(request) ? 1 : 0;
        void Answer(object? sender, WebRequestEventArgs request) => answered += IsCheck(request) ? 1 : 0;
        // Other requests, such as uploads, go through the same client and must not be counted.
        static bool IsCheck(WebRequestEventArgs request) => request.Request?.Url?.Contains("blobs/users/get", StringComparison.Ordinal) == true;
    }

    /// <summary>Changes the player on another computer, and uploads that.</summary>
    void UploadElsewhere(Action change, bool isDamaged = false)
    {
        // The other computer replaces these three while it runs. They are restored at the end, so
        // the caller's manager goes on as if nothing had happened here.
        var (here, context, kit) = (disk, App.Context, AppManager.quarro);
        disk = new InMemoryPreferences();
        // The same account with an empty disk, so it begins with what the first computer has
        // uploaded.
        var other = Enter();
        change();
        // Sent with the current token, because the damaged state has to be accepted by the server
        // to be found later.
        if (isDamaged) Await(other.SaveBlobAsync(App.GetPlayerId()!.Value, Copy("damaged")!, other.LastBlobCas)).AssertSuccess();
        else Upload(other);
        other.Shutdown();
        (disk, App.Context, AppManager.quarro) = (here, context, kit);
    }

    // ---- Failed uploads ----

    [Fact]
    public void After_an_upload_whose_answer_was_lost_the_next_one_succeeds()
    {
        var manager = Enter();
        var stars = 0;
        // The game sees a failure each time and cannot know whether its state was stored. It must
        // not take its own upload for that of another computer.
        foreach (var fault in new[] { Fault.CutOff, Fault.Garbage, Fault.NotProcessed })
        {
            server.Faults.Plan(fault, "blob/Player");
            // The fault hits the first upload of each pair, the second one goes through. Three
            // faults with two stars each make the 6 at the end.
            foreach (var _ in new[] { "lost", "arrives" })
            {
                Context.Player!.SetCounter("stars", ++stars);
                Upload(manager);
            }
            Assert.Null(manager.MismatchedCas);
        }
        disk = new InMemoryPreferences();
        Enter();
        Assert.Equal(6, Stars);
    }

    [Fact]
    public void After_an_upload_that_throws_an_exception_the_next_one_succeeds()
    {
        var manager = Enter();
        var web = App.SocialEngine!.Net.WebClient;
        // Throws inside the web client, so there is no answer at all. The manager must still leave
        // its saving state, or Upload would wait in vain.
        web.RewriteHook = static _ => throw new InvalidOperationException("The hook has failed.");
        Context.Player!.SetCounter("stars", 1);
        Upload(manager);
        web.RewriteHook = null;
        Context.Player.SetCounter("stars", 2);
        Upload(manager);
        disk = new InMemoryPreferences();
        Enter();
        Assert.Equal(2, Stars);
    }

    [Fact]
    public void A_failed_upload_is_repeated_without_another_change()
    {
        var clock = new WallClock { Time = DateTime.UtcNow - DateTime.UnixEpoch };
        TimeStamp.Clock = clock;
        var manager = Enter();
        // Two tries fail and the third succeeds, which is why the loop runs three times.
        server.Faults.Plan(Fault.Status(503), "blob/Player", times: 2);
        Context.Player!.SetCounter("stars", 1);
        for (var tries = 0; tries < 3; tries++)
        {
            clock.Time += TimeSpan.FromSeconds(PlayerDataManager.SaveDelay + 1);
            manager.FrameUpdate();
            // The counter has not changed since the first try, so a failed upload must leave the
            // player marked for uploading.
            Assert.True(manager.IsSaving);
            Until(() => !manager.IsSaving);
        }
        disk = new InMemoryPreferences();
        Enter();
        Assert.Equal(1, Stars);
    }

    [Theory]
    [InlineData("refused")]
    [InlineData("still on its way when the next one comes")]
    public void Saving_before_logging_out_waits_until_the_latest_state_is_uploaded(string firstSave)
    {
        var manager = Enter();
        var release = new TaskCompletionSource();
        server.Faults.Plan(firstSave == "refused" ? Fault.Status(500) : Fault.Held(release.Task), "blob/Player");
        Context.Player!.SetCounter("stars", 1);
        manager.TrySaveRemoteImmediate();
        Until(() => server.Faults.IsOver);
        if (firstSave == "refused") Until(() => !manager.IsSaving);
        else
        {
            // The first upload is held with 1 star, so this newer state cannot be sent yet. The
            // save before leaving has to include it.
            Context.Player.SetCounter("stars", 2);
            manager.TrySaveRemoteImmediate();
        }
        // The latest number is noted before the wait: 1 if the first save was refused, 2 if it was
        // still on its way.
        var (won, leaving) = (Stars, manager.SaveRemote());
        // Gives the save time to finish too early. In the held case the first upload is still open
        // during these frames.
        Frames(20);
        release.SetResult();
        Until(() => leaving.IsCompleted);
        disk = new InMemoryPreferences();
        Enter();
        Assert.Equal(won, Stars);
    }

    [Fact]
    public void A_save_that_had_to_wait_for_an_earlier_upload_is_uploaded_after_the_usual_delay()
    {
        var clock = new WallClock { Time = DateTime.UtcNow - DateTime.UnixEpoch };
        TimeStamp.Clock = clock;
        var manager = Enter();
        var release = new TaskCompletionSource();
        server.Faults.Plan(Fault.Held(release.Task), "blob/Player");
        for (var star = 1; star <= 2; star++)
        {
            Context.Player!.SetCounter("stars", star);
            manager.TrySaveRemoteImmediate();
            // In the first round this waits until the held upload is on the server. In the second
            // round it waits for the local save, while the upload of the 2 stars cannot start.
            Until(() => server.Faults.IsOver && !Context.ShouldSaveLocal);
        }
        release.SetResult();
        Until(() => !manager.IsSaving);

        // Nobody asks for this upload. The waiting state must still be marked, so that the usual
        // delay sends it.
        clock.Time += TimeSpan.FromSeconds(PlayerDataManager.SaveDelay + 1);
        manager.FrameUpdate();
        Until(() => !manager.IsSaving);
        disk = new InMemoryPreferences();
        Enter();
        Assert.Equal(2, Stars);
    }

    [Fact]
    public void A_delayed_upload_of_the_same_game_causes_no_conflict()
    {
        // Two managers of the same game on one disk. The second one sends the first upload late,
        // as if it had been stuck on the way.
        var (manager, late) = (Enter(), Begin());
        var player = App.GetPlayerId()!.Value;
        PlayerBlob one = new() { Data = [1] }, two = new() { Data = [2] };
        var cas = manager.LastBlobCas;
        server.Faults.Plan(Fault.NotProcessed, "blob/Player");
        // Fails without being stored, so for this manager it is open whether the state has reached
        // the cloud.
        Await(manager.SaveBlobAsync(player, one, cas));

        var release = new TaskCompletionSource();
        // Holds the next upload while it reads the cloud, so that the late one arrives in between
        // and makes the token outdated.
        server.Faults.Plan(Fault.Held(release.Task), "blobs/users/get");
        var next = manager.SaveBlobAsync(player, two, cas);
        Await(late.SaveBlobAsync(player, one, cas)).AssertSuccess();
        release.SetResult();
        Await(next).AssertSuccess();
        // The late upload must neither block the newer state nor be left in its place.
        Assert.Equal(two.Data, Await(manager.GetBlobAsync(player)).Blob!.Data);
    }

    // ---- The time of uploads ----

    [Theory]
    [InlineData(24.9, false)]
    [InlineData(25.1, true)]
    [InlineData(-3e8, true)]   // the clock was ten years ahead when the player changed
    public void A_change_is_uploaded_after_a_delay_together_with_later_ones(double seconds, bool isDue)
    {
        var manager = Enter();
        Context.ShouldSaveRemote = false;
        // Set after the flag for uploads was cleared, so that the delay begins anew with this
        // change and DirtyTime belongs to it.
        Context.ShouldSave = true;
        // Placed relative to the change and not to the start, so a tenth of a second on either
        // side of 25 decides.
        TimeStamp.Clock = new WallClock { Time = new TimeSpan(Context.DirtyTime.Ticks) + TimeSpan.FromSeconds(seconds) };
        manager.FrameUpdate();
        Assert.Equal(isDue, manager.IsSaving);
        Until(() => !manager.IsSaving);
        // The one upload has taken everything along, so a further frame must not start another.
        manager.FrameUpdate();
        Assert.False(manager.IsSaving);
    }

    [Fact]
    public void After_a_clock_that_was_ten_years_ahead_is_corrected_saving_continues()
    {
        var clock = new WallClock { Time = DateTime.UtcNow - DateTime.UnixEpoch + TimeSpan.FromDays(3650) };
        TimeStamp.Clock = clock;
        Win(Enter());
        clock.Time -= TimeSpan.FromDays(3650);
        // A step without any duration, which lets the game read the corrected clock and does not
        // move the time on.
        Scene.Step(TimeSpan.Zero);
        // The day was begun ten years ahead and must count as over now, or it would last until
        // that date. NewDay then dates it by the corrected clock.
        Assert.True(App.CheckDate());
        App.NewDay();
        Assert.False(App.CheckDate());
        Win(Enter());

        disk = new InMemoryPreferences();
        Enter();
        Assert.Equal(2, Stars);

        // Adds one star and goes just past the delay of 25 seconds, so the next update has to
        // start the upload by itself. If times from the wrong clock still counted, the second call
        // would fail here.
        void Win(PlayerDataManager manager)
        {
            Context.Player!.SetCounter("stars", Stars + 1);
            clock.Time += TimeSpan.FromSeconds(26);
            manager.FrameUpdate();
            Assert.True(manager.IsSaving);
            Until(() => !manager.IsSaving);
        }
    }

    [Fact]
    public void If_the_disk_is_full_saving_fails_and_the_player_is_marked_as_faulted()
    {
        // Set before Enter, because the context takes the disk when it is created.
        disk = new FullDisk();
        Assert.False(Await(Enter().UploadPlayerBlob()).IsSuccessful);
        // A faulted player is not saved any more, so the failure cannot pass unnoticed while the
        // game goes on.
        Assert.True(Context.IsFaulted);
    }
}
