/*
 * Tests OnlineServices as the game uses it: it starts beside the scene, offers a Save once the
 * player is signed in, and goes on trying while the services fail. The first test runs on local
 * services kept in a folder, the others on the test server, where faults are planned before the
 * request they concern.
 */
using Quarro.Qdk.Services.Storage;
using Tallowmere.App.Kit;
using Tallowmere.Backend;

namespace Tallowmere.Tests.App.Kit;

/// <summary>The game beside its services: nothing waits for them, and the save survives whatever becomes of an answer.</summary>
public sealed class OnlineServicesTests : ServicesTest
{
    [Fact]
    public void Closing_the_game_and_coming_back_is_the_same_player_on_the_same_save()
    {
        var first = Begin();
        // Nothing is stored for a new player, which is no error: both the text and the error are
        // null.
        Assert.Equal((null, null), Await(first.Save!.Load()));
        Assert.Null(Await(first.Save.Save("level 3")));
        var player = first.Accounts!.Account!.GameAccount!.PlayerId;
        // Ends the first game before the second opens the same folder.
        first.Object.DestroyNow();

        var second = Begin();
        Assert.Equal(player, second.Accounts!.Account!.GameAccount!.PlayerId);
        Assert.Equal(("level 3", null), Await(second.Save!.Load()));

        // Both calls use the same folder, which is how the second game finds the player and the
        // save of the first.
        OnlineServices Begin()
        {
            var services = OnlineServices.Begin(Scene);
            // Without an address the local services are used. It can still be set after Begin
            // because the sign-in takes place during later frames, which is also why Save is null
            // at first.
            services.Address = null;
            services.Local = new() { Folder = Path.Combine(folder, "local") };
            Assert.Null(services.Save);
            Until(() => services.Save is not null);
            return services;
        }
    }

    [Fact]
    public void Without_a_network_the_game_keeps_trying()
    {
        // Creating the account fails three times, so an account proves that a fourth attempt was
        // made.
        server.Faults.Plan(Fault.Status(503), "account/create", times: 3);
        Assert.NotNull(Start().Accounts!.Account);
    }

    [Fact]
    public void A_save_whose_answer_got_lost_does_not_stop_the_next_one()
    {
        var save = Start().Save!;
        foreach (var (fault, text) in new[] { (Fault.CutOff, "one"), (Fault.Garbage, "two"), (Fault.Unheard, "three") })
        {
            server.Faults.Plan(fault, "blob/Player");
            // The game learns that the save failed, although the text may be stored. The next save
            // has to cope with either state.
            Assert.Equal(StorageError.InternalError, Await(save.Save(text)));
            Assert.Null(Await(save.Save(text + " and more")));
            Assert.Equal(text + " and more", Await(save.Load()).Text);
        }
    }

    [Fact]
    public void A_save_that_arrives_late_is_still_the_games_own()
    {
        // Two running games of the same player, each with its own view of the stored save.
        var (save, late) = (Start().Save!, Start().Save!);
        server.Faults.Plan(Fault.Unheard, "blob/Player");
        Await(save.Save("one"));

        var release = new TaskCompletionSource();
        // The held request fixes the order: "two" is under way, the other game stores "one", and
        // "two" finishes after the release.
        server.Faults.Plan(Fault.Held(release.Task), "blobs/users/get");
        var next = save.Save("two");
        Assert.Null(Await(late.Save("one")));
        release.SetResult();
        Assert.Null(Await(next));
        // The stored "one" equals what this game sent before, so it was not taken for a foreign
        // save and "two" replaced it.
        Assert.Equal("two", Await(late.Load()).Text);
    }

    [Fact]
    public void Of_two_copies_of_the_game_one_goes_on()
    {
        var (one, other) = (Start().Save!, Start().Save!);
        Assert.Null(Await(one.Save("one")));
        // This copy has not seen the first one's save, so it is refused and the stored text
        // remains.
        Assert.Equal(StorageError.CasMismatch, Await(other.Save("other")));
        Assert.Equal("one", Await(other.Load()).Text);
        Assert.Null(Await(other.Save("one and more")));
        // The roles have changed: the first copy has not loaded since the other one saved.
        Assert.Equal(StorageError.CasMismatch, Await(one.Save("two")));
    }
}
