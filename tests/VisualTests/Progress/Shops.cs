/*
 * Shows the shop as its stock, the player's coins and the window change. Build gives the player
 * coins and gems, then each step reopens the shop or presses something in it. Unlock changes what
 * the shelves offer, and Open keeps the newest popup in a field that the steps use.
 */
using Tallowmere.App;
using Tallowmere.HUD;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Shop;
using Tallowmere.Rules.Runtime;
using Vessel.UI;
using VisualTests.Shell;

namespace VisualTests.Progress;

/// <summary>The shop: offers that are bought, discounted or sold out, new offers for coins or an ad, and an empty shelf.</summary>
public sealed class Shops : ShellScene
{
    ShopController? shop;

    PlayerShopSystem Goods => App.Context.Player!.Shop;

    protected override void Build()
    {
        GameState.GetGameState().setCounter("system.e_hud_shop_hud_element_unlocked", 1);
        UI.Hud!.Refresh();
        Own("e_item_coin", 1240);
        Own("e_item_gem", 38);
        Step("for a new player", Open, 1.2);
        Step("with one kind of power-up", () =>
        {
            shop!.CloseImmediate();
            Unlock("e_item_hint");
            Open();
        }, 1.2);
        Step("with offers", () =>
        {
            shop!.CloseImmediate();
            Unlock("e_item_tile_score_multiplier", "e_item_letter_bag", "e_item_coin", "e_item_chest_parcel", "e_item_chest_lantern", "e_item_chest_trunk");
            // The discounts are set after Unlock, which replaces the offers, and before Open, so
            // that the new popup is built with them.
            Goods.Shelves[0].Items[0].DiscountRate = .25f;
            Goods.Shelves[0].Items[1].DiscountRate = 0;
            Open();
        }, 1.2);
        Step("bought", () => shop!.Press("Buy"), .5);
        Step("after the purchase", () => { }, 2);
        Step("an offer is explained", () => shop!.Press("Offer"), .4);
        Step("new offers", () =>
        {
            // The pointer stays down through this step and is released at the start of the next.
            Scene.Input.PressPointer(default);
            shop!.Press("Refresh");
        }, .5);
        Step("not enough coins", () =>
        {
            Scene.Input.ReleasePointer(default);
            var (purse, coin) = (App.Context.Player!.Inventory, ModelDatabase.GetModel<Item>("e_item_coin")!);
            // Leaves 10 coins whatever the purchases have cost: from 1000, 990 are removed. With
            // fewer than 10 in the purse, the amount to remove would be negative.
            purse.RemoveItem(new(coin, purse.GetAmount(coin) - 10));
            for (var i = 0; i < 4; i++) shop!.Press("Buy");
        }, .5);
        Step("new offers for an ad", () =>
        {
            var shelf = shop!.Object.GetBelow<ShopShelfController>()!;
            // Sets up the visible shelf directly, with callbacks that do nothing, so no ad is
            // needed.
            shelf.Setup(Goods.Shelves[0], true, true, static (_, _) => { }, static (_, _) => { });
        }, 2);
        Step("scrolled down", () => shop!.Object.GetBelow<ScrollView>()!.Position = 0, .5);
        Step("in a wide window", () => Scene.ScreenSize = new(1920, 1080), .3);
    }

    /// <summary>Unlocks items, and replaces all random offers.</summary>
    void Unlock(params ReadOnlySpan<string> items)
    {
        foreach (var id in items) GameState.GetGameState().setCounter($"system.unlock_{id}", 1);
        // A refresh time one minute in the past makes every shelf due when Update runs. The
        // counters are set first, so the new offers can include the unlocked items.
        foreach (var shelf in Goods.Shelves) shelf.RefreshAt = AppManager.NowTimeStamp - TimeSpan.FromMinutes(1);
        Goods.Update();
    }

    void Open() => shop = (ShopController)UI.OpenPopupPrefab<ShopController>(HudIconTemplates.Shop)!;

    void Own(string item, int amount) => App.Context.Player!.Inventory.AddItem(ModelDatabase.GetModel<Item>(item)!, amount);
}
