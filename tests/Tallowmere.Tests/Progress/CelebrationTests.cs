/*
 * Checks when the popup for a new experience level appears: one at a time after a large gain, and
 * only after the contents of a bought chest have landed. Both tests change the player's inventory
 * or shop directly, then run frames and look for the popup in the scene.
 */
using System.Globalization;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.UI.Elements;
using static Tallowmere.Progress.Shop.PlayerShopSystem;

namespace Tallowmere.Tests.Progress;

public sealed class CelebrationTests : ReadyGameTest
{
    [Fact]
    public void Several_new_experience_levels_are_celebrated_one_after_another()
    {
        var (player, levels) = (App.Context.Player!, new List<int>());
        player.LevelChanged += (_, next) => levels.Add(next!.Number);
        player.Inventory.AddItem(player.ExperienceItem!, 100);
        var celebrated = new List<int>();
        // Gives each popup a second to appear and ends when none follows. Closing one is what lets
        // the next one come.
        for (Seconds(1); Scene.Find<LevelUpController>() is { } popup; Seconds(1))
        {
            // The others have to wait their turn and must not lie beneath this one.
            Assert.Equal(1, UI.ModalViewport!.ChildCount);
            // The number stands between two tags: "<b>2</b>" splits into "", "b", "2" and so on,
            // so it is at index 2.
            celebrated.Add(int.Parse(popup._levelText.Content.Split('<', '>')[2], CultureInfo.InvariantCulture));
            popup.Close();
        }
        Assert.Equal([2, 3, 4, 5], levels);
        Assert.Equal(levels, celebrated);
    }

    [Fact]
    public void A_new_experience_level_is_celebrated_after_the_contents_of_a_bought_chest_have_arrived()
    {
        UI.TransitionScreens(UI.LevelMenuController, UI.LoadingController);
        Seconds(2);
        var (player, chest) = (App.Context.Player!, ModelDatabase.GetModel<Item>("e_item_chest_trunk")!);
        // Enough for the price of 550.
        player.Inventory.AddItem(ModelDatabase.GetModel<Item>("e_item_coin"), 1000);
        var offer = new PlayerShelfItemData { ItemName = chest.ModelId, Amount = 1, CostAmount = 550, CostCurrency = "e_item_coin" };
        var shelf = new PlayerShelfData { GeneratedItems = [offer] };
        var result = player.Shop.Purchase(shelf, offer);
        UI.OnPurchaseResponse(result, UI.ModalViewport!.Object);
        Frames();
        // If nothing were flying, the loop below would check nothing and the test would prove
        // little.
        Assert.True(App.CollectibleManager.IsAnyFlying);
        while (App.CollectibleManager.IsAnyFlying)
        {
            Assert.Null(Scene.Find<LevelUpController>());
            Frames();
        }
        Frames(2);
        Assert.Null(Scene.Find<BasicFlyoutTextController>());   // the price has faded, too
        Assert.NotNull(Scene.Find<LevelUpController>());
    }
}
