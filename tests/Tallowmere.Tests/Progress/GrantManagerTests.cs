/*
 * Checks how grants are carried out and recorded: one at a time, as a list with requirements, for
 * pages, and from results recorded earlier. The constructor registers a coin and a page in the
 * model database, which grants refer to by id, and subscribes a handler that counts executed
 * grants. Each test then reads the effects from the player's inventory and from the counters of
 * the game state.
 */
using Tallowmere.App.Events;
using Tallowmere.Progress;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Requirements;
using Tallowmere.Progress.Spellbook;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Progress;

public sealed class GrantManagerTests : GameTest
{
    readonly GrantManager grants;
    /// <summary>
    /// Raised by the handler from the constructor. xUnit creates a new instance for each test case,
    /// so the count starts at zero every time.
    /// </summary>
    int events;

    public GrantManagerTests()
    {
        ModelDatabase.AddModel(new Item { ModelId = "e_coin" });
        ModelDatabase.AddModel(new WordCollectionPageData { ModelId = "e_page", Words = ["cat"] });
        grants = App.GrantManager;
        App.SystemEventManager.Subscribe(SystemEventType.OnGrantExecuted, _ => events++);
    }

    static int Counter(string name) => GameState.GetGameState().getCounter(name);

    int Coins => Player.Inventory.GetAmount("e_coin");

    /// <summary>
    /// The player starts with five coins. Item adds to them (5 + 3 = 8), while MinimumItem only
    /// fills up: 3 changes nothing, 7 gives 7. With isPaid false the coins stay at 5, but the
    /// result is still recorded. One event is expected in every row, even for an unknown item or an
    /// amount of zero.
    /// </summary>
    [Theory]
    [InlineData(GrantType.Item, "e_coin", 3, true, 8, "e_coin 3")]
    [InlineData(GrantType.Item, "e_coin", 3, false, 5, "e_coin 3")]
    [InlineData(GrantType.Item, "e_gone", 3, true, 5, "e_gone 3")]
    [InlineData(GrantType.Item, "e_coin", 0, true, 5, "e_coin 0")]
    [InlineData(GrantType.MinimumItem, "e_coin", 3, true, 5, "")]
    [InlineData(GrantType.MinimumItem, "e_coin", 7, true, 7, "")]
    [InlineData(GrantType.CounterSet, "system.a", 7, true, 5, "system.a 7")]
    [InlineData(GrantType.ScriptableActionComplete, "a", 7, true, 5, "")]
    [InlineData(GrantType.Data, "a", 7, true, 5, "a 7")]
    public void A_grant_changes_the_inventory_raises_an_event_and_may_record_its_result(GrantType type, string data, int amount, bool isPaid, int coins, string recorded)
    {
        Player.Inventory.AddItem(ModelDatabase.GetModel<Item>("e_coin"), 5);
        var results = new List<GrantResult>();
        grants.Execute(new GrantData { Type = type, Data = data, Amount = amount }, results, toDoobers: false, clearResults: true, isPaid, isIAP: false);
        Frames(1);
        Assert.Equal((coins, 1, recorded), (Coins, events, string.Join(", ", results.Select(static r => $"{r.Data} {r.Amount}"))));
    }

    [Fact]
    public void A_grant_whose_requirements_fail_is_skipped_and_the_others_are_executed()
    {
        // Nothing in this test sets system.a, so the required 5 is not reached in either round.
        var never = new List<RequirementData> { new() { RequirementType = RequirementType.Counter, CheckSubject = "system.a", CheckAmount = 5 } };
        GrantData[] list = [new() { Data = "e_coin", Amount = 9, Requirements = never }, new() { Type = GrantType.CounterIncrement, Data = "system.b", Amount = 2 }, new() { Data = "e_coin", Amount = 1 }];
        for (var i = 0; i < 2; i++) grants.Execute(list, null, toDoobers: false, clearResults: true, doGrant: true, isIAP: false);
        // Two rounds give 2 * 1 coins and 2 * 2 for system.b. The skipped grant would have added
        // nine coins a round.
        Assert.Equal((2, 4), (Coins, Counter("system.b")));
    }

    [Fact]
    public void A_page_is_granted_only_once_and_even_if_grants_are_only_recorded()
    {
        var page = new GrantData { Type = GrantType.Page, Data = "e_page" };
        // Even with doGrant false the page is collected, and the second round must leave both
        // counters at 1.
        for (var i = 0; i < 2; i++) grants.ExecuteGrant(page, null, toDoobers: false, doGrant: false, isIAP: false);
        Assert.Equal((1, 1), (Counter("system.e_page_collected"), Counter("system.pages_collected")));
    }

    [Fact]
    public void Recorded_results_can_be_executed_later_and_their_summary_has_the_last_amount_of_an_item()
    {
        List<GrantResult> results = [new() { Data = "e_coin", Amount = 5 }, new() { Type = GrantType.CounterSet, Data = "system.a", Amount = 1 }, new() { Data = "e_coin", Amount = 7 }];
        grants.ExecuteResults(results, toDoobers: false, isIAP: false);
        Assert.Equal((12, 1), (Coins, Counter("system.a")));
        // The summary keeps the 7 of the last entry, not the sum of 12, and leaves out the result
        // that sets a counter.
        Assert.Equal(new() { ["e_coin"] = 7 }, GrantManager.FlattenResourceGrantResults(results));
    }
}
