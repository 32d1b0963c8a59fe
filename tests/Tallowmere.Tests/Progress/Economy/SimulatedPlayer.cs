using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Quests;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Progress.Economy;

/// <summary>Simulates a player who plays every day, collects all rewards and buys everything that is affordable.</summary>
/// <param name="Stars">The number of stars with which a new level ends.</param>
/// <param name="Words">The lengths of the words that the player spells in a level.</param>
sealed record SimulatedPlayer(string Name, int LevelsADay, int Stars, int[] Words)
{
    const int PowerupsPerLevel = 2;

    static PlayerState Player => AppManager.singleton.Context.Player!;

    static GameState Counters => GameState.GetGameState();

    /// <summary>Returns the first level that is not won yet. Once all are won, goes through them in turn.</summary>
    public static string ChooseLevel(int played)
    {
        var levels = GameEventManager.GetEventList().Order().SelectMany(static chapter => chapter.levelList!).Select(static id => Levelset.GetLevelByName(id)!).ToList();
        var next = levels.Find(static level => Counters.getCounter(level.GetSystemStarsKey()) == 0);
        return (next ?? levels[played % levels.Count]).eTID!;
    }

    public void Play(IngameManager engine, string id, int played)
    {
        engine.StartNewGame(id, autoPlay: true);
        var level = Levelset.GetLevelByName(id)!;
        for (var i = 0; i < PowerupsPerLevel; i++) UsePowerup();
        foreach (var length in Words) Spell(length);
        FindPageWords(played);
        foreach (var drop in level.GetCollectableDrops())
            if (drop.Item!.ItemCategory.MatchesAnyOf(ItemCategory.Currency)) Counters.incrementCounter($"player.inventory.{drop.Item.ModelId}", drop.Amount);

        // Each time a level is repeated, it ends with one more star.
        var stars = Math.Clamp(Counters.getCounter(level.GetSystemStarsKey()) + 1, Stars, level.Stars.Count);
        foreach (var (counter, threshold) in level.Stars[..stars]) Counters.setCounter(counter, threshold);
        Counters.setCounter("level.levelScore", Math.Max(Counters.getCounter("level.levelScore"), 10 * stars + played % 10));
        Counters.setCounter("level.won", 1);
        engine.GameOver();
        level.TryExecuteEndGrants();
        level.TryExecuteEventEndGrants();
        Player.UpdateState();
    }

    public static void Collect()
    {
        Player.LoginReward.RefreshRewardsLocalSim();
        Player.LoginReward.TryClaimReward(Player.LoginReward.Rewards!);
        Player.Quests.UpdateQuests(false);
        foreach (var quest in Player.Quests.Quests)
            if (quest.QuestState is QuestState.QuestCompleted) quest.ExecuteRewards();
        Player.UpdateState();
    }

    /// <summary>Buys every offer that is affordable, and refreshes shelves that are sold out. Returns whether anything was bought.</summary>
    public static bool GoShopping()
    {
        var bought = false;
        foreach (var shelf in Player.Shop.Shelves)
        {
            do
                foreach (var offer in shelf.Items.Where(static offer => offer.BuyCount == 0 || offer.CanRebuy)) bought |= Player.Shop.Purchase(shelf, offer).IsSuccessful;
            while (shelf.Config?.Random is { RefreshCostAmount: > 0 } && shelf.Items is { Count: > 0 } && shelf.Items.All(static offer => offer.BuyCount > 0) && Player.Shop.PurchaseRefresh(shelf.ShelfId!).IsSuccessful);
        }
        Player.UpdateState();
        return bought;
    }

    /// <summary>The total price of all offers in the shop that cost this currency.</summary>
    public static int CostOfAll(string currency) =>
        Player.Shop.Shelves.SelectMany(static shelf => shelf.Items).Where(offer => offer.CostCurrency == currency).Sum(static offer => (int)offer.CostAmount);

    static void UsePowerup()
    {
        var most = ModelDatabase.GetAllOfType<PowerupItem>().Where(static item => Counters.getCounter($"system.unlock_{item.ModelId}") > 0).MaxBy(static item => Player.Inventory.GetAmount(item));
        if (most is not null && Player.Inventory.GetAmount(most) > 0) Counters.incrementCounter($"player.inventory.{most.ModelId}", -1);
    }

    static void Spell(int length)
    {
        foreach (var letter in "ETAOINSRHLD"[..length]) Counters.incrementCounter($"day.letter_used_{letter}", 1);
        AppManager.singleton.WordCollectionManager.RegisterWord(new() { Word = new('?', length) });
    }

    /// <summary>
    /// Finds a missing word of the spellbook in every third, every second or every level: the more stars the player usually gets, the more often.
    /// </summary>
    void FindPageWords(int played)
    {
        var spellbook = AppManager.singleton.WordCollectionManager;
        var missing = spellbook.GetCollectedPages().SelectMany(static page => page.Words!).Where(word => !spellbook.IsWordComplete(word));
        if (played % (4 - Stars) != 0 || missing.FirstOrDefault() is not { } word) return;
        Counters.setValid(word);
        spellbook.RegisterWord(new() { Word = word });
    }
}
