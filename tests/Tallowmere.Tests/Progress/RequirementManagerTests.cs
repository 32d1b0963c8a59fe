/*
 * Checks how RequirementManager judges requirements against the inventory, the counters and the
 * clock, describes those that fail and consumes those that are paid. The constructor sets up one
 * fixed state: 4 coins, the counter system.a at 2 and a clock at 1000 seconds. The expected
 * results follow from these three numbers, so changing one of them means checking the cases again.
 * Coins and Of build the requirements, Of for those that combine others.
 */
using Quarro.Core.Tests;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Localization;
using Tallowmere.Util;

namespace Tallowmere.Tests.Progress;

public sealed class RequirementManagerTests : GameTest
{
    readonly RequirementManager manager;

    public RequirementManagerTests()
    {
        ModelDatabase.AddModel(new Item { ModelId = "e_coin" });
        // The keys end with the subject of the requirement. The text for a failure gets the
        // missing amount, the description gets the required one.
        ModelDatabase.AddModel(new LocData { ModelId = LocData.RequirementsLocModelKey, Loc = new() { ["requirement_failed_e_coin"] = "{0} more", ["requirement_desc_e_coin"] = "{0} coins", ["requirement_desc_system.a"] = "an a" } });
        manager = App.RequirementManager;
        // Raised after the models were added, so that whatever handles this event finds them.
        App.RaiseAssetsLoaded();
        Player.Inventory.AddItem(ModelDatabase.GetModel<Item>("e_coin"), 4);
        GameState.GetGameState().setCounter("system.a", 2);
        TimeStamp.Clock = new WallClock { Time = TimeSpan.FromSeconds(1000) };
    }

    /// <summary>
    /// The limit is included: with 4 coins, Coins(4) holds and Coins(5) does not.
    /// </summary>
    static RequirementData Coins(int atLeast) => new() { RequirementType = RequirementType.Item, CheckSubject = "e_coin", CheckType = CheckType.GreaterThanOrEqual, CheckAmount = atLeast };

    static RequirementData Of(RequirementType type, params List<RequirementData> parts) => new() { RequirementType = type, CheckAmount = 1, Requirements = parts };

    /// <summary>
    /// Not negates "all of them": with Coins(4) and Coins(5) one part fails, so it holds. Without
    /// parts nothing fails, so it does not hold. The last case has a comparison outside the enum,
    /// which must fail without an exception.
    /// </summary>
    public static TheoryData<string, RequirementData, bool> Cases => new()
    {
        { "enough coins", Coins(4), true },
        { "not enough", Coins(5), false },
        { "a counter", new() { RequirementType = RequirementType.Counter, CheckSubject = "system.a", CheckType = CheckType.LessThan, CheckAmount = 3 }, true },
        { "one of two", Of(RequirementType.Or, Coins(5), Coins(4)), true },
        { "none of two", Of(RequirementType.Or, Coins(5), Coins(6)), false },
        { "not all of two", Of(RequirementType.Not, Coins(4), Coins(5)), true },
        { "not nothing", Of(RequirementType.Not), false },
        { "a feature", new() { RequirementType = RequirementType.FeatureUnlocked }, false },
        { "before a time", new() { RequirementType = RequirementType.Timed, CheckType = CheckType.LessThan, CheckAmount = 1001 }, true },
        { "after a time", new() { RequirementType = RequirementType.Timed, CheckType = CheckType.GreaterThan, CheckAmount = 1000 }, false },
        { "no such comparison", new() { RequirementType = RequirementType.Item, CheckSubject = "e_coin", CheckType = (CheckType)9, CheckAmount = 4 }, false },
    };

    [Theory, MemberData(nameof(Cases))]
    public void Requirements_are_checked_against_the_current_state_of_the_player(string what, RequirementData requirement, bool holds) =>
        Assert.Equal((what, holds), (what, manager.CheckRequirement(requirement)));

    [Fact]
    public void Of_several_requirements_the_first_that_fails_is_returned_and_can_be_described()
    {
        // The list starts with an entry that does not belong there, which shows that the check
        // clears it first.
        var failed = new List<RequirementData> { new() };
        // With 4 coins the first requirement holds and both others fail. Only the one for 7 is
        // reported, and 7 - 4 = 3 are missing.
        Assert.False(manager.CheckRequirements([Coins(1), Coins(7), Coins(8)], failed));
        Assert.Equal(7, Assert.Single(failed).CheckAmount);
        Assert.Equal("3 more", manager.GetFailureReason(failed));
        Assert.Equal("7 coins", manager.GetRequirementDescription(failed[0]));
        using (var log = new CapturedLog())
        {
            Assert.Equal("an a", manager.GetRequirementDescription(new() { CheckSubject = "system.a" }));
            Assert.Empty(log.Messages);   // a counter is not reported as a missing item
        }
        // No requirements count as fulfilled, and the failure from the previous check is removed.
        Assert.True(manager.CheckRequirements([], failed));
        Assert.Empty(failed);
    }

    [Fact]
    public void Consuming_requirements_removes_only_items()
    {
        // 4 - 3 leaves 1 coin, the counter keeps its 2 although it was required, and an amount of
        // 0 takes nothing.
        manager.ConsumeRequirements([Coins(3), new() { RequirementType = RequirementType.Counter, CheckSubject = "system.a", CheckAmount = 1 }, Coins(0)]);
        Assert.Equal((1, 2), (Player.Inventory.GetAmount("e_coin"), GameState.GetGameState().getCounter("system.a")));
    }
}
