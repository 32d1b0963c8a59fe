/*
 * Drives the shop's refresh button through the running game, frame by frame. Enter loads the game,
 * picks the ad slot and opens the shop; Refresh then presses the button and reports whether the
 * shelf's event came. Way tells what the button offers, so the tests can follow it from an ad to a
 * price of 30 coins.
 */
using Quarro.Ads.Engine.Desktop;
using Tallowmere.Ads;
using Tallowmere.HUD;
using Tallowmere.Progress;
using Tallowmere.Progress.Shop;
using Tallowmere.Rules.Runtime;
using Tallowmere.Tests.App;
using Tallowmere.UI.Elements;

namespace Tallowmere.Tests.Progress.Shop;

/// <summary>Fresh goods for an ad, in the whole game.</summary>
public sealed class FreshGoodsTests : StartTest
{
    /// <summary>
    /// Looked up on each use, as are the members below, because a test may restart the app and load
    /// the player again.
    /// </summary>
    PlayerShopSystem Goods => App.Context.Player!.Shop;

    int Coins => App.Context.Player!.Inventory.GetAmount("e_item_coin");

    ShopShelfController Shelf => Scene.Find<ShopShelfController>()!;

    /// <summary>
    /// Both containers go into the text, so a result of "ad" also proves that the price is hidden.
    /// </summary>
    string Way => (Shelf._refreshButtonAdsContainer.IsActive ? "ad" : "") + (Shelf._refreshButtonCoinsContainer.IsActive ? "coins" : "");

    void Enter(string slot)
    {
        Assert.Equal("play", Load());
        var slots = ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.QadeAdsConfig!.AdSlots!;
        // Set after Load, and before the loaded ad is destroyed, so that the next ad is requested
        // from this slot.
        slots.AndroidPhone!.Rewarded = slots.AndroidTablet!.Rewarded = slot;
        App.AdManager.DestroyAd(AdManager.AdType.REWARDED);   // the one that the start has loaded
        GameState.GetGameState().setCounter("system.unlock_e_item_hint", 1);
        Pass(1);
        foreach (var popup in App.UIManager.ModalViewport!.Object.GetAllBelow<Popup>()) popup.CloseImmediate();   // celebrates that
        Pass(1);
        App.UIManager.OpenPopupPrefab<ShopController>(HudIconTemplates.Shop);
    }

    void Pass(double seconds)
    {
        // Small steps let the game run as in play. Ten times .1 adds up to slightly less than 1,
        // so Pass(1) makes eleven frames.
        for (var passed = 0d; passed < seconds; passed += .1) Frame(.1);
    }

    /// <summary>Presses the button, watches what comes, and tells whether there are fresh goods.</summary>
    bool Refresh(double seconds = 18)
    {
        var fresh = false;
        void Note(PlayerShopSystem.PlayerShelfData shelf) => fresh = true;
        Goods.PlayerShelfRefreshed += Note;
        Shelf.OnRefreshClick();
        Pass(seconds);
        // Closes the ad if one is showing. With fewer seconds this happens before the ad has run
        // its time, and no goods come.
        Scene.Find<AdView>()?.OnClosed();
        Pass(1);
        Goods.PlayerShelfRefreshed -= Note;
        return fresh;
    }

    [Fact]
    public void Three_ads_a_day_bring_fresh_goods_also_after_a_restart_and_then_they_cost_coins()
    {
        Begin();
        Enter("town");
        var coins = Coins;
        // Tuple parts are evaluated from left to right, so Way is read before the button is
        // pressed.
        Assert.Equal(("ad", true), (Way, Refresh()));
        App.Restart();
        Enter("town");
        Assert.Equal(("ad", true), (Way, Refresh()));
        Assert.Equal(("ad", false), (Way, Refresh(seconds: 3)));   // closed early, but seen
        // The third ad brought nothing but still used up the day's last one. No coins are gone, as
        // the price is only shown so far.
        Assert.Equal(("coins", coins), (Way, Coins));
        Assert.True(Refresh(seconds: 1));
        Assert.Equal(coins - 30, Coins);
    }

    [Fact]
    public void When_no_ad_comes_the_button_names_the_price()
    {
        Begin();
        Enter("town_nofill");
        var coins = Coins;
        // The first press finds no ad and only changes the button to the price; the second press
        // is the one that pays.
        Assert.Equal(("ad", false), (Way, Refresh()));
        Assert.Equal(("coins", coins), (Way, Coins));
        Assert.True(Refresh(seconds: 1));
        Assert.Equal(coins - 30, Coins);
    }

    [Fact]
    public void Nobody_pays_for_what_they_did_not_press()
    {
        Begin();
        Enter("town_nofill");
        var coins = Coins;
        App.AdManager.AttemptPrecacheAd(AdManager.AdType.REWARDED);
        Pass(5);   // there is none, and nobody has asked for it yet
        // The failed request came before the press, so the button still says "ad". This press must
        // reveal the price without charging it.
        Assert.Equal(("ad", false), (Way, Refresh(seconds: 1)));
        Assert.Equal(("coins", coins), (Way, Coins));
    }
}
