/*
 * Tests the state of the player: levels gained by experience, the saved clock offset, the random
 * name, and the reports on inventory changes. The constructor registers small tables for levels
 * and names and links the levels to the current player. Tests that care about saved values use
 * Reloaded, which sends the player through a save and a load and makes the result the current
 * player.
 */
using Tallowmere.App;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Profile;

namespace Tallowmere.Tests.Progress;

public sealed class PlayerStateTests : GameTest
{
    public PlayerStateTests()
    {
        foreach (var item in new[] { "e_xp", "e_gift" }) ModelDatabase.AddModel(new Item { ModelId = item });
        // Level 2 starts at 100 and level 3 at 200. Their rewards include an unknown item and an
        // amount of zero, so two gifts are all that can arrive.
        ModelDatabase.AddModel(new Tallowmere.Progress.Config.PlayerExperienceLevelData
        {
            ModelId = "e_levels",
            Levels = [new() { Number = 1 }, new() { Number = 2, RequiredExperience = 100, Rewards = new() { ["e_gift"] = 2, ["e_gone"] = 1 } }, new() { Number = 3, RequiredExperience = 200, Rewards = new() { ["e_gift"] = 0 } }],
        });
        ModelDatabase.AddModel(new ProfileConfigData { ModelId = "e_profile", Names1 = ["Ash", "Elm"], Names3 = ["ley", "wick"], Icons = ["owl"] });
        Player.Config!.ExperienceTableId = new() { eTID = "e_levels" };
    }

    [Fact]
    public void Experience_can_raise_the_player_by_several_levels_and_each_is_rewarded_once()
    {
        var levels = new List<string>();
        Player.LevelChanged += (old, next) => levels.Add($"{old!.Number} to {next!.Number}");
        Player.Inventory.AddItem(Player.ExperienceItem, 250);
        // The first update passes both 100 and 200. The second one shows that no level is reported
        // or rewarded twice.
        for (var i = 0; i < 2; i++) Player.UpdateState();
        Assert.Equal(["1 to 2", "2 to 3"], levels);
        Assert.Equal((2, 3, null), (Player.Inventory.GetAmount("e_gift"), Player.CurrentLevel!.Number, Player.GetNextLevelData()));
        Assert.Equal(3, Reloaded().CurrentLevel!.Number);
    }

    [Fact]
    public void A_saved_clock_offset_applies_only_after_its_player_was_loaded()
    {
        PlayerState.TimeOffsetInS = 500;
        var saved = JsonUtils.SerializeAsString(Player);
        // The offset is static and would survive from the line above, so it is reset to show when
        // the saved 500 comes back: after LoadPlayerState, not after reading or PreInitialize.
        PlayerState.TimeOffsetInS = 0;
        var read = JsonUtils.DeserializeFromString<PlayerState>(saved)!;
        read.PreInitialize(App.Context);
        Assert.Equal(0, PlayerState.TimeOffsetInS);
        App.Context.LoadPlayerState(read);
        Assert.Equal(500, PlayerState.TimeOffsetInS);
    }

    [Fact]
    public void New_players_get_a_random_name_that_stays_until_they_request_another_one()
    {
        App.Context.NewPlayer();
        Assert.Matches("^(Ash|Elm)(ley|wick)$", Player.Profile!.PlayerName);
        Assert.Equal((Player.Profile.PlayerName, "Images/Runeleaf/PlayerIcons/owl"), (Reloaded().Profile!.PlayerName, Reloaded().Profile!.PlayerIconPath));
        var name = Player.Profile.PlayerName;
        // There are four possible names, and a draw can hit the current one again, hence up to 50
        // attempts.
        for (var i = 0; i < 50 && Player.Profile.PlayerName == name; i++) Player.RandomizeName();
        Assert.NotEqual(name, Player.Profile.PlayerName);
    }

    [Fact]
    public void Every_change_of_the_inventory_is_reported_to_analytics()
    {
        var counts = new SentCounts();
        AppManager.data = counts.Data;
        var tracking = new TrackingManager();
        tracking.Initialize(App);
        tracking.OnPlayerLoaded();
        var gift = ModelDatabase.GetModel<Item>("e_gift");
        Player.Inventory.AddItem(gift, 5, paid: true, "shop");
        Player.Inventory.AddItem(gift, 3);
        Player.Inventory.RemoveItem(gift, 6, "tea");
        tracking.Shutdown();
        // After Shutdown the tracking no longer listens, so this gift must not appear in the list.
        Player.Inventory.AddItem(gift, 1);
        // The numbers are the change, the new total and, for a removal, the paid part. Removing 6
        // from 5 paid and 3 free gifts uses up the paid ones first: 5 paid and 1 free, which makes
        // it a MixedSpend.
        Assert.Equal(["e_gift shop/// Paid 5 5 ", "e_gift /// Free 3 8 ", "e_gift tea/// MixedSpend -6 2 -5"], counts.Sent.FindAll(static line => line.StartsWith("e_gift", StringComparison.Ordinal)));
    }

    /// <summary>
    /// App.Context.LoadPlayer replaces the current player, so a test must not go on using one it
    /// held before.
    /// </summary>
    PlayerState Reloaded()
    {
        var saved = App.Context.SerializePlayer(compress: false).Blob!;
        App.Context.LoadPlayer(saved).DiscardErrors();
        return Player;
    }
}
