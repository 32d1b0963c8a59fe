/*
 * Opens the popup of level L2 in a small game that the constructor builds from one item, one rule
 * set and an event with the levels L1 and L2. Tests prepare the player, the level or the board
 * before they call Open, because the popup gets its content while it opens. They read the outcome
 * from its labels, buttons and containers, or from eventData, which two subscriptions fill. The
 * level counter of the event decides whether L2 is the next level.
 */
using Tallowmere.App.Events;
using Tallowmere.Levels;
using Tallowmere.Levels.Map;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Language;
using Tallowmere.Tests.Rules.Runtime;
using Tallowmere.Tests.UI;
using Tallowmere.UI.Elements;

namespace Tallowmere.Tests.Levels;

/// <summary>Tests the popup that describes a level before the player starts it.</summary>
public sealed class LevelInfoTests : ScreenTest
{
    readonly Level level = new() { eTID = "L2", ruleSet = "rules" };
    readonly Item gem = new() { ModelId = "e_item_gem" };
    readonly List<string> eventData = [];

    public LevelInfoTests()
    {
        ModelDatabase.AddModel(gem);
        // The tileset name links these rules to a scene object called Tiles, which the tests about
        // items on the board create themselves.
        Ruleset.AddRuleset("rules", Ruleset.Read("""{"rules":[],"tileSettings":{"tileset":"Tiles"}}"""));
        App.CurrentGameEvent = new() { eTID = "E", levelList = ["L1", "L2"] };
        App.SystemEventManager.Subscribe(SystemEventType.OnNextLevelInfoScreenOpened, e => eventData.Add((string)e.Data!));
        App.SystemEventManager.Subscribe(SystemEventType.OnNextLevelInfoScreenOpenedNoParams, e => eventData.Add((string)e.Data!));
    }

    /// <summary>
    /// Makes one condition per amount, met when the player holds at least that many gems: 5 gems
    /// meet Gems(5) but not Gems(6).
    /// </summary>
    static List<RequirementData> Gems(params int[] amounts) =>
        [.. amounts.Select(static amount => new RequirementData { RequirementType = RequirementType.Item, CheckType = CheckType.GreaterThanOrEqual, CheckSubject = "e_item_gem", CheckAmount = amount })];

    LevelInfoController Open(bool locked = false, Action? play = null) =>
        UI.OpenPopupPrefab<LevelInfoController>(LevelInfoTemplate.Path, onOpenCallback: sheet => sheet.Setup(level, locked, play ?? (static () => { })))!;

    // ---- Requirements and price ----

    public static TheoryData<string, RequirementSetData?, bool, bool, LevelState, string> States => new()
    {
        { "no requirements", null, false, false, LevelState.Unlocked, "" },
        { "the levels before it are not won yet", null, true, false, LevelState.LevelLocked, "First light the lamps before it" },
        { "its own lock takes precedence", new() { Unlock = Gems(2, 12, 13) }, true, false, LevelState.Locked, "7 more gems open it" },
        { "a feature that is not unlocked", new() { Unlock = [new() { RequirementType = RequirementType.FeatureUnlocked }] }, false, false, LevelState.Locked, "First light the lamps before it" },
        { "a time in the future", new() { Unlock = [new() { RequirementType = RequirementType.Timed, CheckType = CheckType.GreaterThan, CheckAmount = int.MaxValue }] }, false, false, LevelState.Locked, "First light the lamps before it" },
        { "a price", new() { Cost = Gems(5) }, false, false, LevelState.CanAfford, "" },
        { "a price that is too high", new() { Cost = Gems(6) }, false, false, LevelState.CannotAfford, "It costs 6 gems" },
        { "a price that was paid", new() { Cost = Gems(6) }, false, true, LevelState.Unlocked, "" },
        { "an empty list of costs", new() { Cost = [] }, false, false, LevelState.Unlocked, "" },
    };

    /// <summary>
    /// The player holds 5 gems in these cases. With Gems(2, 12, 13) the first condition is met and
    /// the text names the first that isn't: 12 - 5 = 7 gems are missing, not 13 - 5 = 8. A price of
    /// 6 no longer matters once the level is marked as purchased.
    /// </summary>
    [Theory, MemberData(nameof(States))]
    public void The_popup_shows_whether_the_level_can_be_played_and_if_not_what_is_missing(string what, RequirementSetData? requirements, bool locked, bool purchased, LevelState state, string reason)
    {
        Player.Inventory.AddItem(gem, 5);
        level.Requirements = requirements;
        level.SetLevelPurchased(purchased);
        var sheet = Open(locked);
        // The name of the case is compared with itself, so it can't fail but appears in the
        // message when another part does.
        Assert.Equal((what, state.ToString(), reason), (what, sheet._stateSwitch.State, sheet._requirementsText!.Content));
        var buttons = (sheet.PlayButton!.Object.IsActive, sheet.PurchaseButton!.Object.IsActive, sheet.LockedButton!.Object.IsActive);
        Assert.Equal((state is LevelState.Unlocked, state is LevelState.CanAfford, state is not (LevelState.Unlocked or LevelState.CanAfford)), buttons);
    }

    [Fact]
    public void A_price_is_paid_once()
    {
        // 12 gems cover the price of 5 twice, so a lack of gems can't stop a second payment. It
        // would leave 2 gems instead of 7.
        Player.Inventory.AddItem(gem, 12);
        level.Requirements = new() { Cost = Gems(5) };
        var sheet = Open();
        Assert.Equal("5", sheet.CostButtonLabel!._amount!.Content);
        sheet.OnPurchase();
        sheet.OnPurchase();
        Assert.Equal((7, true, "Unlocked"), (Player.Inventory.GetAmount(gem), level.CheckLevelPurchased(), sheet._stateSwitch.State));
    }

    [Fact]
    public void The_play_button_starts_the_level_once_and_is_unregistered_for_tutorials()
    {
        var started = 0;
        var sheet = Open(play: () => started++);
        var button = sheet.PlayButton!;
        Assert.True(App.FocusElementManager.GetIsRegistered("level_info_play_btn_unlocked", button));
        sheet.OnPlay();
        sheet.OnPlay();
        // Leaves time for the popup to close. The registration has to end with it, or tutorials
        // could still find a button that is gone.
        Frames(60);
        Assert.Equal((1, true), (started, sheet.IsDestroyed));
        Assert.False(App.FocusElementManager.GetIsRegistered("level_info_play_btn_unlocked", button));
    }

    /// <summary>
    /// With one win, L2 at index 1 is next and both events arrive. With none L1 is next, and with
    /// two L2 is already won, so the expected array is empty. The case with costs gives the player
    /// no gems, hence the UNMET texts.
    /// </summary>
    [Theory]
    [InlineData(1, false, "unlocked_L2", "unlocked_L2")]
    [InlineData(1, true, "cost_UNMET_e_item_gem_L2", "cost_UNMET_L2")]
    [InlineData(0, false), InlineData(2, false)]
    public void Only_the_popup_of_the_next_level_raises_events_for_tutorials(int levelsWon, bool costs, params string[] expected)
    {
        Player.SetCounter("E_level_index", levelsWon);
        if (costs) level.Requirements = new() { Cost = Gems(5) };
        Open();
        Frames(2);
        Assert.Equal(expected, eventData);
    }

    /// <summary>
    /// The item counts as new because the initial counters of the level unlock it. After 1 win L2
    /// is still ahead; after 2 it is won.
    /// </summary>
    [Theory, InlineData(1, true), InlineData(2, false)]
    public void A_new_item_is_announced_until_the_level_is_won(int levelsWon, bool isAnnounced)
    {
        Player.SetCounter("E_level_index", levelsWon);
        level.InitCounters["system.unlock_e_item_gem"] = 1;
        Assert.Equal(isAnnounced, Open()._dynamicContainer!.IsActive);
    }

    // ---- Rewards and items ----

    [Theory]
    [InlineData(3, 1, "x1 collected, x2, x3")]
    [InlineData(4, 0, "x1, x2, x3")]
    [InlineData(2, 2, "x1 collected, x2")]   // two rewards belong to the last two of three stars
    [InlineData(1, 0, "x1")]
    [InlineData(0, 0, "")]
    [InlineData(2, 3, "All of this is yours already")]
    public void Rewards_are_shown_until_all_were_collected(int rewards, int stars, string expected)
    {
        // Reward i holds i gems, so the amount shown tells which threshold it came from. The item
        // e_item_gone has no model, and its 9 must not appear.
        for (var i = 1; i <= rewards; i++) level.RewardThresholds.Add(new() { Rewards = new() { ["e_item_gem"] = i, ["e_item_gone"] = 9 } });
        // The popup takes the stars from this counter; no score is set. With 4 rewards, the fourth
        // isn't shown.
        Player.SetCounter("stars_L2", stars);
        var sheet = Open();
        var shown = sheet.RewardItems.Where(static slot => slot.Container!.IsActive)
            .Select(static slot => slot.IconLabel!._amount!.Content + (slot.CollectedState!.IsActive ? " collected" : ""));
        Assert.Equal(expected, sheet.RewardsCollectedContainer!.IsActive ? sheet.RewardsCollectedText!.Content : string.Join(", ", shown));
        Assert.Equal(stars, sheet.Stars.Count(static star => star.Active!.IsActive));
    }

    /// <summary>
    /// Two kinds fill the list exactly, so the sign for more stays hidden; with four, it takes the
    /// place of the last two. An empty board hides the whole container.
    /// </summary>
    [Theory]
    [InlineData(0, "", false), InlineData(2, "x1 x2", false), InlineData(4, "x1 x2", true)]
    public void The_popup_shows_two_of_the_items_on_the_board_and_whether_there_are_more(int kinds, string expected, bool hasMore)
    {
        var settings = Scene.Create("Tiles").Add<PlainTileset>().TileSettings;
        level.gridLayout = new string[1, kinds];
        for (var i = 0; i < kinds; i++)
        {
            ModelDatabase.AddModel(new Item { ModelId = $"e_{i}" });
            // The inner assignment puts the tile into the grid and yields the same text as the key
            // of its settings: tile 0 gives 1 of e_0, tile 1 gives 2 of e_1.
            settings[level.gridLayout[0, i] = $"{i}"] = new() { ["itemId"] = $"e_{i}", ["value"] = i + 1L };
        }
        var sheet = Open();
        var shown = new List<string>();
        sheet._collectableItemList.ForEach<ItemIconLabel>(label => shown.Add(label._amount!.Content));
        Assert.Equal((expected, kinds > 0, hasMore), (string.Join(" ", shown), sheet._collectablesContainer!.IsActive, sheet._additionalCollectableItemsIndicator!.IsActive));
    }

    [Theory]
    [InlineData("""{"Collectables":{"counterValues":["some"],"counterLoc":"level_info_treasures_text"}}""", "2 are enough")]
    [InlineData("{}", "Dig these out")]
    public void The_popup_shows_how_many_treasures_are_needed_if_the_rules_count_them(string modifiers, string expected)
    {
        Ruleset.AddRuleset("rules", Ruleset.Read($$$"""{"rules":[],"tileSettings":{"tileset":"Tiles"},"gameModifiers":{"levelInfo":{{{modifiers}}}}}"""));
        // The board holds 3 gems while the counter named by the modifier starts at 2, so the 2 in
        // the expected text can't come from the board.
        Scene.Create("Tiles").Add<PlainTileset>().TileSettings["x"] = new() { ["itemId"] = "e_item_gem", ["value"] = 3L };
        (level.gridLayout, level.InitCounters["some"]) = (new[,] { { "x" } }, 2);
        Assert.Equal(expected, Open()._collectablesGameModifier!.CounterText!.Content);
    }
}
