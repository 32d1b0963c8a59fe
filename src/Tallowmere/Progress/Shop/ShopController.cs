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

/// <summary>The shop: a shelf below the other, with goods for what the player has earned. Fresh ones are to be had for an ad, or for coins.</summary>
public sealed class ShopController : Popup
{
    const string PurchaseSound = "e_sfx_shop_purchase";
    const float SecondsOfTalk = 1.4f;

    [Cloned] internal PrefabListController _shelfListController = null!;

    /// <summary>Has a word for those who come, and for those who buy.</summary>
    [Cloned] internal Speaker? _keeper;

    readonly List<ShopShelfController> shopShelves = [];
    PlayerState? player;
    (bool ForAds, bool ForCoins) shown;   // the ways to fresh goods that the shelves offer

    /// <summary>Whether ads can be asked for.</summary>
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

    /// <summary>Leads back to the screen that was there before the present one, which is not how a popup is left: its arrow closes it.</summary>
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

    /// <summary>Without ads, or without an offer for them, fresh goods cost coins.</summary>
    (bool ForAds, bool ForCoins) WaysToRefresh()
    {
        var ads = _appManager.AdManager;
        if (!AdsValid || !ads.TryGetRewardedAdConfig(QadeRewardedAdConfig.SHOP_REFRESH, out var offer)) return (false, true);
        return (offer!.Enabled && ads.ValidateUserEligibleForAds(AdManager.AdType.REWARDED), !offer.TryGetValueAs(QadeRewardedAdConfig.ALLOW_COINS, out bool allowed) || allowed);
    }

    /// <summary>An ad may be gone by now. Then the shelves say so, before anybody pays for what they did not press.</summary>
    void Refresh(PlayerShelfData shelf, SceneObject at)
    {
        if (Rests) return;   // nobody throws away goods that they have not seen
        if (WaysToRefresh() != shown) Setup();
        else if (shown.ForAds)
        {
            _appManager.AdManager.CreateNewRewardedAdContext(QadeRewardedAdConfig.SHOP_REFRESH, shelf);
            _appManager.AdManager.AttemptShowAd(AdManager.AdType.REWARDED);
        }
        else if (shown.ForCoins)
        {
            var result = player!.Shop.PurchaseRefresh(shelf.ShelfId!);
            if (result.IsSuccessful) Rest();
            UI.OnPurchaseResponse(result, at);
        }
    }

    /// <summary>It may have been the last of the day, or none has come.</summary>
    void OnAdOver(AdManager.RewardedAdContext ad)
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

    // ---- What the shop tells ----

    void Listen()
    {
        StopListening();
        _appManager.AdManager.RewardedAdComplete += OnAdOver;
        if (_appManager.Context.Player?.Shop is not { } shop) return;
        shop.PlayerShelfRefreshed += OnPlayerShelfRefreshed;
        shop.PlayerShelfItemPurchased += OnPlayerShelfPurchase;
    }

    void StopListening()
    {
        _appManager.AdManager.RewardedAdComplete -= OnAdOver;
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

    /// <summary>Reports what lies on the shelves.</summary>
    public void InventoryTaxonomyCall(string classType)
    {
        foreach (var shelf in player?.Shop.Shelves ?? [])
            AppManager.data.countCall(StatsCommon.Shop, "shop_inventory_call", (int)shelf.GetTimeUntilRefreshInSeconds(), shelf.ShelfId, classType, ShopDataId, shelf.GetReadableItemList());
    }
}
