using System.Globalization;
using Quarro.Core.QLogger;
using Quarro.Metrics.Analytics;
using Tallowmere.Ads;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Vessel;
using Vessel.Motion;
using static Tallowmere.Progress.Shop.PlayerShopSystem;

namespace Tallowmere.Progress.Shop;

/// <summary>The shop popup: a list of shelves, whose offers cost in-game money. Players can get new offers for an ad or for coins.</summary>
public sealed class ShopController : Popup
{
    const string PurchaseSound = "e_sfx_shop_purchase";
    const float SecondsOfTalk = 1.4f;

    [Cloned] internal PrefabListController _shelfListController = null!;

    /// <summary>The shopkeeper, who talks when the shop opens and after a purchase.</summary>
    [Cloned] internal Speaker? _keeper;

    readonly List<ShopShelfController> shopShelves = [];
    PlayerState? player;
    (bool ForAds, bool ForCoins) shown;   // whether the shelves offer new goods for ads and for coins

    /// <summary>Whether the ad manager is ready.</summary>
    public bool AdsValid => _appManager.AdManager.IsValid;

    protected override bool OnInit() => true;

    protected override void OnBeforeOpen()
    {
        Listen();
        shopShelves.Clear();
        player = _appManager.Context.Player;
        CountVisit("open");
        _appManager.SocialEngine?.SetGamePhase(GamePhase.InStoreDialog);
        Setup();
        InventoryTaxonomyCall("shop_open");
        Talk();
    }

    protected override void OnAfterOpen() => _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnShopOpened);

    protected override void OnBeforeClose()
    {
        if (AdsValid) _appManager.AdManager.AttemptPrecacheAd(AdManager.AdType.REWARDED);
        foreach (var shelf in shopShelves) shelf.CleanupFocusElements();
        shopShelves.Clear();
        CountVisit("close");
        InventoryTaxonomyCall("shop_close");
        StopListening();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        StopListening();
    }

    /// <summary>Returns to the previous main screen. The shop's back button does not use this: it closes the popup.</summary>
    public void OnBackNavigationPressed()
    {
        if (IsValid && IsOpen) UI.TransitionBothScreens(UI.GetPreviousBaseScreenSafe() as Dialog, UIManager.AnchorPositions.LEFT);
    }

    // ---- The shelves ----

    public void Setup()
    {
        if (_appManager.Context.Player?.Shop is not { } shop)
        {
            Log<ShopController>.Error("Player not loaded when opening the shop");
            return;
        }
        _shelfListController.ClearList();
        shopShelves.Clear();
        shown = WaysToRefresh();
        for (var i = 0; i < shop.Shelves.Count; i++)
        {
            var data = shop.Shelves[i];
            var shelf = _shelfListController.GetOrMake<ShopShelfController>(i);
            shopShelves.Add(shelf);
            shelf.Object.SetActive(true);
            shelf.Setup(data, shown.ForAds, shown.ForCoins, (_, at) => Refresh(data, at), (item, at) => Buy(data, item, at));
        }
    }

    /// <summary>Returns whether players can get new offers for an ad and for coins. Coins are always possible if ads are not.</summary>
    (bool ForAds, bool ForCoins) WaysToRefresh()
    {
        var ads = _appManager.AdManager;
        if (!AdsValid || !ads.TryGetRewardedAdConfig(QadeRewardedAdConfig.SHOP_REFRESH, out var offer)) return (false, true);
        return (offer!.Enabled && ads.ValidateUserEligibleForAds(AdManager.AdType.REWARDED), !offer.TryGetValueAs(QadeRewardedAdConfig.ALLOW_COINS, out bool allowed) || allowed);
    }

    /// <summary>
    /// Gets new offers for a shelf, for an ad or for coins. If the possible ways have changed since they were shown, only
    /// updates the shelves, so that nobody pays with coins after pressing the button for an ad.
    /// </summary>
    void Refresh(PlayerShelfData shelf, SceneObject at)
    {
        if (IgnoresPresses) return;   // ignores a double click, which would replace offers that the player has not seen
        if (WaysToRefresh() != shown) Setup();
        else if (shown.ForAds)
        {
            _appManager.AdManager.CreateNewRewardedAdContext(QadeRewardedAdConfig.SHOP_REFRESH, shelf);
            _appManager.AdManager.AttemptShowAd(AdManager.AdType.REWARDED);
        }
        else if (shown.ForCoins)
        {
            var result = player!.Shop.PurchaseRefresh(shelf.ShelfId!);
            if (result.IsSuccessful) IgnorePressesBriefly();
            UI.OnPurchaseResponse(result, at);
        }
    }

    /// <summary>Updates the shelves if ads are no longer possible after this one.</summary>
    void OnAdEnded(AdManager.RewardedAdContext ad)
    {
        if (WaysToRefresh() != shown) Setup();
    }

    void Buy(PlayerShelfData shelf, PlayerShelfItemData item, SceneObject at)
    {
        var result = player!.Shop.Purchase(shelf, item);
        if (result.IsSuccessful) _appManager.AudioManager.PlaySFX(PurchaseSound, 1);
        UI.OnPurchaseResponse(result, at);
    }

    void Talk()
    {
        if (!_keeper.Exists()) return;
        _keeper.Speaks = true;
        Tweens.Later(_keeper, SecondsOfTalk, () => _keeper.Speaks = false);
    }

    // ---- Events ----

    void Listen()
    {
        StopListening();
        _appManager.AdManager.RewardedAdComplete += OnAdEnded;
        if (_appManager.Context.Player?.Shop is not { } shop) return;
        shop.PlayerShelfRefreshed += OnPlayerShelfRefreshed;
        shop.PlayerShelfItemPurchased += OnPlayerShelfPurchase;
    }

    void StopListening()
    {
        _appManager.AdManager.RewardedAdComplete -= OnAdEnded;
        if ((player ?? _appManager.Context.Player)?.Shop is not { } shop) return;
        shop.PlayerShelfRefreshed -= OnPlayerShelfRefreshed;
        shop.PlayerShelfItemPurchased -= OnPlayerShelfPurchase;
    }

    public void OnPlayerShelfRefreshed(PlayerShelfData shelf)
    {
        var random = shelf.Config?.Random;
        AppManager.data.countCall(StatsCommon.Shop, "post_shelf_refresh", random?.RefreshCostAmount ?? 0,
            random?.RefreshCostCurrency, shelf.GetTimeUntilRefreshInSeconds().ToString(CultureInfo.InvariantCulture), shelf.ShelfId, shelf.GetReadableItemList());
        Setup();
    }

    public void OnPlayerShelfPurchase(PlayerShelfData shelf, PlayerShelfItemData item)
    {
        AppManager.data.countCall(StatsCommon.Shop, "item_purchased", (int)item.CostAmount, item.CostCurrency, item.ItemName, item.Amount.ToString(CultureInfo.InvariantCulture), item.DiscountRate.ToString(CultureInfo.InvariantCulture));
        AppManager.data.countCall(StatsCommon.Shop, "item_purchased_context", "", "", EventId);
        Setup();
        Talk();
    }

    // ---- Counts ----

    string? EventId => _appManager.CurrentGameEvent?.eTID;

    string? ShopDataId => player?.Config?.ShopDataId?.eTID;

    void CountVisit(string what) => AppManager.data.countCall(StatsCommon.Shop, what, ShopDataId, "", EventId);

    /// <summary>Reports the offers on all shelves to analytics.</summary>
    public void InventoryTaxonomyCall(string classType)
    {
        foreach (var shelf in player?.Shop.Shelves ?? [])
            AppManager.data.countCall(StatsCommon.Shop, "shop_inventory_call", (int)shelf.GetTimeUntilRefreshInSeconds(), shelf.ShelfId, classType, ShopDataId, shelf.GetReadableItemList());
    }
}
