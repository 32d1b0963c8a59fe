/*
 * Tests how CloudSave tells its own earlier writes from those of another copy of the game. A save
 * whose answer is lost may still have reached the server, so the next one must go through, whereas
 * a foreign write is reported as CasMismatch. Faults are planned on the server just before the
 * request they are to hit.
 */
using Quarro.Qdk.Services.Storage;
using Tallowmere.App.Kit;
using Tallowmere.Backend;

namespace Tallowmere.Tests.App.Kit;

/// <summary>The save survives whatever becomes of an answer.</summary>
public sealed class CloudSaveTests : ServicesTest
{
    CloudSave Open()
    {
        // Every call signs in anew and gives a CloudSave with its own idea of what is stored.
        var kit = SignIn();
        return new(kit.SocialEngine!.Storage!.Service!, kit.getPlayerID()!.Value);
    }

    [Fact]
    public void A_save_whose_answer_got_lost_does_not_stop_the_next_one()
    {
        var save = Open();
        foreach (var (fault, text) in new[] { (Fault.CutOff, "one"), (Fault.Garbage, "two"), (Fault.Unheard, "three") })
        {
            server.Faults.Plan(fault, "blob/Player");
            Assert.Equal(StorageError.InternalError, Await(save.Save(text)));
            Assert.Null(Await(save.Save(text + " and more")));
            Assert.Equal(text + " and more", Await(save.Load()).Text);
        }
    }

    [Fact]
    public void A_save_that_arrives_late_is_still_the_games_own()
    {
        var (save, late) = (Open(), Open());
        server.Faults.Plan(Fault.Unheard, "blob/Player");
        Await(save.Save("one"));

        // Holds the second save while it reads the stored blob, so that the other copy can write
        // "one" in between, as if the first request had arrived late.
        var release = new TaskCompletionSource();
        server.Faults.Plan(Fault.Held(release.Task), "blobs/users/get");
        var next = save.Save("two");
        Assert.Null(Await(late.Save("one")));
        release.SetResult();
        Assert.Null(Await(next));
        Assert.Equal("two", Await(late.Load()).Text);
    }

    [Fact]
    public void Of_two_copies_of_the_game_one_goes_on()
    {
        var (one, other) = (Open(), Open());
        Assert.Null(Await(one.Save("one")));
        Assert.Equal(StorageError.CasMismatch, Await(other.Save("other")));
        Assert.Equal("one", Await(other.Load()).Text);
        // Loading has told this copy what is stored, so it may write again, and the first copy is
        // now the outdated one.
        Assert.Null(Await(other.Save("one and more")));
        Assert.Equal(StorageError.CasMismatch, Await(one.Save("two")));
    }
}
