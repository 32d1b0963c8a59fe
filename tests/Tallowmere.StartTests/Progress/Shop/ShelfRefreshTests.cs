using Quarro.Ads.Engine.Desktop;
using Tallowmere.Ads;
using Tallowmere.HUD;
using Tallowmere.Progress;
using Tallowmere.Progress.Shop;
using Tallowmere.Rules.Runtime;
using Tallowmere.Tests.App;
using Tallowmere.UI.Elements;

namespace Tallowmere.Tests.Progress.Shop;

/// <summary>Tests refreshing a shelf of the shop for an ad or for coins, in the whole game.</summary>
public sealed class ShelfRefreshTests : StartTest
{
    PlayerShopSystem PlayerShop => App.Context.Player!.Shop;

    int Coins => App.Context.Player!.Inventory.GetAmount("e_item_coin");

    ShopShelfController Shelf => Scene.Find<ShopShelfController>()!;

    string RefreshPrice => (Shelf._refreshButtonAdsContainer.IsActive ? "ad" : "") + (Shelf._refreshButtonCoinsContainer.IsActive ? "coins" : "");

    void Enter(string slot)
    {
        Assert.Equal("play", Load());
        var slots = ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.QadeAdsConfig!.AdSlots!;
        slots.AndroidPhone!.Rewarded = slots.AndroidTablet!.Rewarded = slot;
        App.AdManager.DestroyAd(AdManager.AdType.REWARDED);   // the ad that was loaded at the start
        foreach (var item in new[] { "e_item_hint", "e_item_letter_bag" })   // with only one item, there would be no button for new offers
        {
            GameState.GetGameState().setCounter($"system.unlock_{item}", 1);
            Pass(1);
            foreach (var popup in App.UIManager.ModalViewport!.Object.GetAllBelow<Popup>()) popup.CloseImmediate();   // the one that celebrates the unlocked item
            Pass(1);
        }
        App.UIManager.OpenPopupPrefab<ShopController>(HudIconTemplates.Shop);
    }

    void Pass(double seconds)
    {
        for (var passed = 0d; passed < seconds; passed += .1) Frame(.1);
    }

    /// <summary>Presses the refresh button, and closes the ad, if there is one, after this many seconds. Returns whether the shelf was refreshed.</summary>
    bool Refresh(double seconds = 18)
    {
        var isRefreshed = false;
        void OnRefreshed(PlayerShopSystem.PlayerShelfData shelf) => isRefreshed = true;
        PlayerShop.PlayerShelfRefreshed += OnRefreshed;
        Shelf.OnRefreshClick();
        Pass(seconds);
        Scene.Find<AdView>()?.OnClosed();
        Pass(1);
        PlayerShop.PlayerShelfRefreshed -= OnRefreshed;
        return isRefreshed;
    }

    [Fact]
    public void A_shelf_can_be_refreshed_for_three_ads_a_day_and_then_for_coins()
    {
        Begin();
        Enter("town");
        var coins = Coins;
        Assert.Equal(("ad", true), (RefreshPrice, Refresh()));
        App.Restart();
        Enter("town");
        Assert.Equal(("ad", true), (RefreshPrice, Refresh()));
        Assert.Equal(("ad", false), (RefreshPrice, Refresh(seconds: 3)));   // closed too early for the reward, but counted
        Assert.Equal(("coins", coins), (RefreshPrice, Coins));
        Assert.True(Refresh(seconds: 1));
        Assert.Equal(coins - 30, Coins);
    }

    [Fact]
    public void If_no_ad_can_be_loaded_the_shelf_can_be_refreshed_for_coins()
    {
        Begin();
        Enter("town_nofill");
        var coins = Coins;
        Assert.Equal(("ad", false), (RefreshPrice, Refresh()));
        Assert.Equal(("coins", coins), (RefreshPrice, Coins));
        Assert.True(Refresh(seconds: 1));
        Assert.Equal(coins - 30, Coins);
    }

    [Fact]
    public void Pressing_the_ad_button_never_costs_coins()
    {
        Begin();
        Enter("town_nofill");
        var coins = Coins;
        App.AdManager.AttemptPrecacheAd(AdManager.AdType.REWARDED);
        Pass(5);   // loading fails before the player requests an ad
        Assert.Equal(("ad", false), (RefreshPrice, Refresh(seconds: 1)));
        Assert.Equal(("coins", coins), (RefreshPrice, Coins));
    }
}
