/*
 * Exercises ContextManager, which holds the current player, turns it into a blob and back, and
 * stores that in preferences. Begin puts a new manager on the same preferences, so a second call
 * in a test acts as a restart of the game with the save still there. The tests follow a player
 * through such restarts, check the flags that say whether a save is due, and try unreadable data.
 * FullDisk and BlockedDisk replace the preferences where writing has to fail or to take long.
 */
using System.Text;
using Quarro.Core.Util;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Save;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Progress.Save;

public class ContextManagerTests : GameTest
{
    readonly InMemoryPreferences preferences = new();

    ContextManager Begin()
    {
        var context = new ContextManager(preferences);
        App.Context = context;
        context.Initialize(App);
        return context;
    }

    /// <summary>
    /// Leaves out the size and the checksum, so loading has to work without them.
    /// </summary>
    static PlayerBlob Blob(string json, bool isCompressed = false) => new() { Data = Encoding.UTF8.GetBytes(json), IsCompressed = isCompressed };

    [Fact]
    public void A_saved_player_is_loaded_unchanged()
    {
        TimeStamp.Clock = new WallClock();
        ModelDatabase.AddModel(new Item { ModelId = "e_gem" });
        var context = Begin();
        context.NewPlayer().AssertSuccess();
        var player = context.Player!;
        player.SetCounter("stars_level", 3);
        player.SetDayCounter("words", 7);
        player.Inventory.AddItem(ModelDatabase.GetModel<Item>("e_gem"), 5, null, null, null, null, null);
        context.TrySaveLocalBlob().AssertSuccess();
        // Nothing has changed since the first save, so the second one reports an error and writes
        // nothing.
        Assert.Equal("Player data is not dirty.", context.TrySaveLocalBlob().ErrorInfo?.Message);

        // 3.5 days after the player was created; whole days are counted, hence the 3 below.
        TimeStamp.Clock = new WallClock { Time = TimeSpan.FromDays(3.5) };
        var again = Begin();
        again.LoadPlayer(again.LoadLocalBlob().Blob!).AssertSuccess();
        var loaded = again.Player!;
        Assert.Equal((3, 5, player.Sid), (loaded.Counters["stars_level"], loaded.Inventory.GetAmount("e_gem"), loaded.Sid));
        Assert.Equal((3, true), (loaded.DaysSinceCreated, loaded.IsNewDay));
        loaded.ResetDayCounters();
        Assert.Empty(loaded.DayCounters);
    }

    [Fact]
    public void A_save_with_missing_members_or_unknown_items_can_be_loaded()
    {
        ModelDatabase.AddModel(new Item { ModelId = "e_gem" });
        var context = Begin();
        // Only the version number is there. The counters and the inventory must come out empty and
        // not null.
        context.LoadPlayer(Blob("""{"sid":5}""")).AssertSuccess();
        var player = context.Player!;
        Assert.Equal((5, 0, 0), (player.Sid, player.Counters.Count, player.Inventory.GetAmount("e_gem")));

        context.LoadPlayer(Blob("""{"itemInventory":{"items":{"e_gone":{"freeAmount":1},"e_gem":{"freeAmount":3,"paidAmount":2}}}}""")).AssertSuccess();
        // Taking 4 of 3 free and 2 paid ones uses up the paid ones first, which leaves 1 free one.
        context.Player!.Inventory.RemoveItem(ModelDatabase.GetModel<Item>("e_gem"), 4, null, null, null, null, null);
        var blob = context.SerializePlayer(compress: false).Blob!;
        // The item without a model keeps its place in the save, so the player still has it if the
        // content brings it back.
        Assert.Contains("""{"items":{"e_gone":{"freeAmount":1,"paidAmount":0},"e_gem":{"freeAmount":1,"paidAmount":0}}}""", Encoding.UTF8.GetString(blob.Data!));
        Assert.Equal((blob.Data!.Length, "", false), (blob.UncompressedSize, blob.Checksum, blob.IsCompressed));
    }

    [Fact]
    public void A_new_player_gets_the_configured_items_that_exist_in_the_content()
    {
        ModelDatabase.AddModel(new Item { ModelId = "e_gem" });
        // The start of the key decides where the amount goes: to an item of the inventory or,
        // after "system.", to a counter named by the rest. The item without a model is skipped.
        ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.InitialItems = new() { ["player.inventory.e_gone"] = 2, ["player.inventory.e_gem"] = 3, ["system.seen"] = 1 };
        var context = Begin();
        context.NewPlayer();
        Assert.Equal((3, 1), (context.Player!.Inventory.GetAmount("e_gem"), context.Player.Counters["seen"]));
    }

    [Fact]
    public void Each_change_increases_the_version_number_and_the_first_one_starts_the_delay()
    {
        var context = Begin();
        // There is no player yet, and setting the flag must still not throw.
        context.ShouldSave = true;
        TimeStamp.Clock = new WallClock { Time = TimeSpan.FromDays(1) };
        context.NewPlayer();
        var (sid, since) = (context.Player!.Sid, context.DirtyTime);
        // Assigning true counts as a change even if the flag is already set, so these two lines
        // add 2 to Sid.
        context.ShouldSave = true;
        context.ShouldSave = true;
        Assert.Equal((sid + 2, since), (context.Player.Sid, context.DirtyTime));
        context.ShouldSave = false;
        Assert.False(context.ShouldSaveLocal || context.ShouldSaveRemote);
    }

    [Theory]
    [InlineData("one", false)]
    [InlineData("link/one", false)]
    [InlineData("two", true)]
    [InlineData("two", false, "an earlier version")]   // it has not stored the place, so the folder may be the original
    public void A_copied_or_moved_data_folder_counts_as_another_computer(string place, bool isOther, string savedBy = "this version")
    {
        var isLink = place.StartsWith("link", StringComparison.Ordinal);
        Assert.SkipWhen(isLink && OperatingSystem.IsWindows(), "Windows allows symbolic links only to administrators.");
        // The data path is static, so it is put back at the end. Later tests would otherwise use a
        // folder that has been deleted.
        var (home, original) = (Directory.CreateTempSubdirectory("places"), Device.DataPath);
        try
        {
            foreach (var name in new[] { "one", "two" }) home.CreateSubdirectory(name);
            // The link leads to the parent folder itself, so "link/one" is another path to the
            // same folder "one".
            if (isLink) Directory.CreateSymbolicLink(Path.Combine(home.FullName, "link"), home.FullName);
            Play("one");
            if (savedBy is "an earlier version") preferences.DeleteKey("playerBlobPlace");
            Assert.Equal(isOther ? 2 : 1, Play(place));
            // Played a second time, because a folder that was already recognized as another
            // computer must not count as a further one.
            Assert.Equal(isOther ? 2 : 1, Play(place));
        }
        finally
        {
            Device.DataPath = original;
            home.Delete(recursive: true);
        }

        // Starts the game in a folder, makes one change and saves it. LastChanges has an entry for
        // each computer that changed the player, so its size tells how many the game believes
        // there were.
        int Play(string folder)
        {
            Device.DataPath = Path.Combine(home.FullName, folder);
            var context = Begin();
            if (context.LoadLocalBlob() is { IsSuccessful: true, Blob: { } saved }) context.LoadPlayer(saved).AssertSuccess();
            else context.NewPlayer().AssertSuccess();
            context.ShouldSave = true;
            context.SaveLocalBlob().AssertSuccess();
            return context.Player!.LastChanges.Count;
        }
    }

    /// <summary>
    /// The first is valid JSON without a player in it, the second is cut off, and the third is
    /// marked as compressed although it is plain text.
    /// </summary>
    [Theory]
    [InlineData("null", false, "Failed to deserialize player blob. Data is not a PlayerState.")]
    [InlineData("{", false, "Failed to deserialize player data.")]
    [InlineData("{}", true, "Failed to deserialize player data.")]
    public void Invalid_player_data_is_refused_and_the_current_player_stays(string data, bool isCompressed, string message)
    {
        var context = Begin();
        context.NewPlayer();
        var player = context.Player;
        var result = context.LoadPlayer(Blob(data, isCompressed));
        Assert.Equal((message, player), (result.ErrorInfo?.Message, context.Player));
    }

    [Fact]
    public void After_a_failed_save_the_player_still_counts_as_changed()
    {
        var disk = new FullDisk();
        App.Context = new ContextManager(disk);
        App.Context.Initialize(App);
        App.Context.NewPlayer();
        App.Context.ShouldSave = true;
        // The flag has to stay set, because it is what makes the next attempt save the player
        // again.
        Assert.Equal(("Failed to save to preferences.", true), (App.Context.TrySaveLocalBlob().ErrorInfo?.Message, App.Context.ShouldSaveLocal));

        disk.HasRoom = true;
        Assert.Equal((true, false), (App.Context.TrySaveLocalBlob().IsSuccessful, App.Context.ShouldSaveLocal));
    }

    [Fact]
    public void Changes_during_a_save_are_kept_and_saved_next()
    {
        var disk = new BlockedDisk();
        var context = App.Context = new ContextManager(disk);
        context.Initialize(App);
        context.NewPlayer();
        context.Player!.SetCounter("stars", 1);
        // Begins to store 1 star and then hangs in the first SetString, so the change to 2 comes
        // while this save is under way.
        var first = context.SaveLocalBlobAsync();
        context.Player.SetCounter("stars", 2);
        Assert.False(first.IsCompleted);

        // Released from another thread, because the next line may have to wait for the blocked
        // save. Releasing after it on this thread could come too late.
        Task.Run(disk.Release);
        context.TrySaveLocalBlob().AssertSuccess();   // as in a pause, after which there may be no more frames
        Until(() => first.IsCompleted);
        // The later state must win, whichever of the two saves finished last.
        Assert.Equal(2, context.DeserializePlayerState(context.LoadLocalBlob().Blob!)!.Counters["stars"]);

        context.Player.SetCounter("stars", 3);
        var next = context.SaveLocalBlobAsync();
        context.Player.SetCounter("stars", 4);
        Until(() => next.IsCompleted);
        // The save holds the 3 from its start, so the 4 is still unsaved and the flag must not be
        // cleared when it finishes.
        Assert.True(context.ShouldSaveLocal);
    }

    /// <summary>Preferences whose first change blocks until it is released.</summary>
    sealed class BlockedDisk : InMemoryPreferences
    {
        readonly ManualResetEventSlim free = new();
        int texts;

        public void Release() => free.Set();

        public override void SetString(string key, string val)
        {
            // Only the first call waits. The count is interlocked because the saves can write from
            // different threads, and once set the event lets everything pass.
            if (Interlocked.Increment(ref texts) == 1) free.Wait();
            base.SetString(key, val);
        }
    }

    [Fact]
    public void A_faulted_player_is_not_saved()
    {
        var context = Begin();
        Assert.Equal(PlayerError.BlobDoesNotExist, context.LoadLocalBlob().ErrorValue);
        context.NewPlayer();
        context.SetContextFaulted(new(null, "first"));
        context.SetContextFaulted(new(null, "second"));
        context.ShouldSave = true;
        // The first error is kept, as it is the cause. A faulted player is refused even though a
        // change is waiting, and the change stays marked.
        Assert.Equal(("first", false, true), (context.FaultedError?.Message, context.TrySaveLocalBlob().IsSuccessful, context.ShouldSaveLocal));
    }
}
