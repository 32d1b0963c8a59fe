/*
 * Opens the popup for levels of one chapter again and again, with stars, locks, prices and rewards
 * set just before. Open closes the previous popup, writes the state into the player's counters and
 * the level record, and keeps the new popup in sheet, which the last step uses to pay. The order
 * of the steps matters, because the gems added for the price stay in the inventory.
 */
using Tallowmere.Levels;
using Tallowmere.Levels.Map;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Requirements;
using VisualTests.Shell;

namespace VisualTests.Levels;

/// <summary>The popup about a level before it starts, in each of its states.</summary>
public sealed class LevelSheet : ShellScene
{
    static readonly RequirementData tenGems = new() { RequirementType = RequirementType.Item, CheckType = CheckType.GreaterThanOrEqual, CheckSubject = "e_item_gem", CheckAmount = 10 };

    /// <summary>
    /// The popup opened last; null until the first step has run.
    /// </summary>
    LevelInfoController? sheet;

    protected override void Build()
    {
        var chapter = App.CurrentGameEvent = GameEventManager.GetEventByETID("e_event_tallowmere")!;
        var levels = chapter.levelList!.ConvertAll(static id => Levelset.GetLevelByName(id)!);
        // The first level with drops to collect; the chapter must have one, or the first step
        // fails.
        var treasures = levels.Find(static level => level.GetCollectableDrops().Count > 0)!;
        Step("two stars of three", () => Open(treasures, stars: 2), 1.2);
        Step("points to win", () => Open(levels[1]), 1.2);
        Step("all stars", () => Open(levels[1], stars: 3), 1.2);
        Step("locked by earlier levels", () => Open(levels[7], locked: true), 1.2);
        Step("locked by a requirement", () => Open(levels[6], requirements: new() { Unlock = [tenGems] }), 1.2);
        Step("not enough gems", () => Open(levels[6], requirements: new() { Cost = [tenGems] }), 1.2);
        Step("with a price", () =>
        {
            // Added only now, since the step before needs a player who cannot pay. The 30 gems
            // cover the price of ten.
            App.Context.Player!.Inventory.AddItem(Item("e_item_gem"), 30, "test", "test");
            Open(levels[6], requirements: new() { Cost = [tenGems] }, rewards: 2);
        }, 1.2);
        Step("paid", () => sheet!.OnPurchase(), .4);
    }

    void Open(Level level, int stars = 0, bool locked = false, RequirementSetData? requirements = null, int rewards = 3)
    {
        sheet?.CloseImmediate();
        App.Context.Player!.SetCounter("stars_" + level.eTID, stars);
        // The record is shared, so requirements are overwritten even with null; otherwise those of
        // an earlier step would remain on the same level.
        level.Requirements = requirements;
        // Builds one threshold per reward: with 2 these are 20 gems and one hint, and the letter
        // bag is left out.
        level.RewardThresholds = [.. new[] { ("e_item_gem", 20), ("e_item_hint", 1), ("e_item_letter_bag", 5) }.Take(rewards)
            .Select(static reward => new Level.RewardThreshold { Rewards = new() { [reward.Item1] = reward.Item2 } })];
        sheet = UI.OpenPopupPrefab<LevelInfoController>(LevelInfoTemplate.Path, onOpenCallback: popup => popup.Setup(level, locked, () => { }));
    }

    static Item Item(string id) => ItemExtensions.TryParse(id, out var item) ? item : throw new InvalidOperationException(id);
}
