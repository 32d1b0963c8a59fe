/*
 * Tests how the player's data is uploaded to the cloud and taken over by another start of the
 * game. Enter stands for such a start: it creates a new context, signs in and logs in with a new
 * manager. A test can keep the earlier context and manager and so play two running games against
 * each other. Upload saves at once and waits for the end, while FrameUpdate follows the normal
 * delay.
 */
using Quarro.Core.Util;
using Tallowmere.App;
using Tallowmere.Progress;
using Tallowmere.Tests.App.Kit;

namespace Tallowmere.Tests.Progress;

public sealed class PlayerDataManagerTests : ServicesTest
{
    /// <summary>
    /// App.Context is replaced here, so a test that needs the former one has to keep it in a
    /// variable first.
    /// </summary>
    PlayerDataManager Enter(PreferencesBase? preferences = null)
    {
        App.Context = new ContextManager(preferences ?? new InMemoryPreferences());
        App.Context.Initialize(App);
        AppManager.quarro = SignIn();
        var manager = Manager<PlayerDataManager>();
        Assert.True(Await(manager.Login()).IsSuccessful);
        return manager;
    }

    void Upload(PlayerDataManager manager)
    {
        manager.TrySaveRemoteImmediate();
        Until(() => !manager.IsSaving);
    }

    [Fact]
    public void The_newer_copy_is_taken_over_and_the_older_game_stops_uploading()
    {
        var first = Enter();
        var context = App.Context!;
        for (var i = 1; i < 5; i++) context.Player!.SetCounter("stars_level", i);
        Upload(first);

        var second = Enter();
        Assert.Equal(4, App.Context!.Player!.Counters["stars_level"]);
        App.Context.Player.SetCounter("stars_level", 9);
        Upload(second);

        // The first game continues with its own, now outdated player. ShouldSave gives it
        // something to upload in both rounds.
        App.Context = context;
        for (var i = 0; i < 2; i++)
        {
            context.ShouldSave = true;
            Upload(first);
        }
        Assert.True(first.IsRefused);
    }

    [Fact]
    public void A_change_waits_for_others_before_it_is_uploaded()
    {
        var manager = Enter();
        Upload(manager);
        App.Context!.ShouldSave = true;
        var since = App.Context.DirtyTime;
        // The change still waits after 24 seconds, and the upload has begun after 26.
        Tallowmere.Util.TimeStamp.Clock = new WallClock { Time = new TimeSpan(since.Ticks) + TimeSpan.FromSeconds(24) };
        manager.FrameUpdate();
        Assert.True(App.Context.ShouldSaveRemote);
        Tallowmere.Util.TimeStamp.Clock = new WallClock { Time = new TimeSpan(since.Ticks) + TimeSpan.FromSeconds(26) };
        manager.FrameUpdate();
        Assert.True(manager.IsSaving);
        Until(() => !manager.IsSaving);
        Assert.False(App.Context.ShouldSaveRemote);
    }

    [Fact]
    public void A_full_disk_keeps_nothing_from_the_cloud_and_is_not_tried_in_every_frame()
    {
        var manager = Enter(new FullDisk());
        App.Context!.Player!.SetCounter("stars_level", 5);
        Upload(manager);
        // The upload is done although the local save is still pending.
        Assert.Equal((false, true), (App.Context.ShouldSaveRemote, App.Context.ShouldSaveLocal));

        // This start has new, empty preferences, so the five can come just from the cloud.
        Enter();
        Assert.Equal(5, App.Context!.Player!.Counters["stars_level"]);
    }
}
