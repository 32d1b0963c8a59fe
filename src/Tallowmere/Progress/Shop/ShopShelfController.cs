using Tallowmere.App;
using Tallowmere.App.Tutorial;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using static Tallowmere.Progress.Shop.PlayerShopSystem;

namespace Tallowmere.Progress.Shop;

/// <summary>A shelf of the shop: its name, its offers, and the time until new ones.</summary>
public sealed class ShopShelfController : Component
{
    [Cloned] internal PrefabListController _cardPrefabListController = null!;
    [Cloned] internal Text _titleText = null!, _noItemsText = null!;

    /// <summary>The price for new offers.</summary>
    [Cloned] internal ItemIconLabel _refreshItemIconLabel = null!;

    /// <summary>The bar with the button for new offers. Visible if players can get new offers at all.</summary>
    [Cloned] internal SceneObject _refreshBar = null!;

    /// <summary>The content of the bar. Visible if players can get new offers for this shelf.</summary>
    [Cloned] internal SceneObject _refreshContainer = null!;
    [Cloned] internal CountdownTimerController _refershCountdownTimerController = null!;

    /// <summary>The button that gets new offers. Hidden while they would be the same item again.</summary>
    [Cloned] internal SceneObject _refreshButton = null!;

    [Cloned] internal SceneObject _refreshButtonCoinsContainer = null!, _refreshButtonAdsContainer = null!;
    [Cloned] internal List<FocusElement> _focusElements = [];

    PlayerShelfData? shelfData;
    Action<ShopShelfController, SceneObject>? refreshCallback;
    Action<PlayerShelfItemData, SceneObject>? purchaseCallback;
    bool allowRefreshAds, allowRefreshCoins;

    public bool RefreshBarAllowed => allowRefreshAds || allowRefreshCoins;

    /// <param name="shelfData">The shelf to show.</param>
    /// <param name="allowRefreshAds">Whether players can get new offers for an ad.</param>
    /// <param name="allowRefreshCoins">Whether players can get new offers for coins.</param>
    /// <param name="refreshCallback">Called when the player wants new offers, with the scene object of their price.</param>
    /// <param name="purchaseCallback">Called when the player buys an offer, with the scene object of its button.</param>
    public void Setup(PlayerShelfData shelfData, bool allowRefreshAds, bool allowRefreshCoins,
        Action<ShopShelfController, SceneObject> refreshCallback, Action<PlayerShelfItemData, SceneObject> purchaseCallback)
    {
        (this.shelfData, this.allowRefreshAds, this.allowRefreshCoins) = (shelfData, allowRefreshAds, allowRefreshCoins);
        (this.refreshCallback, this.purchaseCallback) = (refreshCallback, purchaseCallback);
        SetupFocusElements();
        RefreshExisting();
    }

    public void RefreshExisting()
    {
        if (shelfData is not { } shelf) return;
        var items = shelf.Items;
        _titleText.Content = shelf.Config?.FriendlyName ?? "";
        _cardPrefabListController.ClearList();
        _refreshBar.SetActive(items.Count > 0 && RefreshBarAllowed);
        _titleText.Object.SetActive(items.Count > 0);
        _noItemsText.Object.SetActive(items.Count == 0);
        _refreshButtonAdsContainer.SetActive(allowRefreshAds);
        _refreshButtonCoinsContainer.SetActive(allowRefreshCoins && !allowRefreshAds);
        if (items.Count == 0) return;

        for (var i = 0; i < items.Count; i++)
        {
            var item = items[i];
            var card = _cardPrefabListController.GetOrMake<ShopItemCardController>(i);
            card.Object.SetActive(true);
            card.Setup(item, () => purchaseCallback?.Invoke(item, card.BuyButtonContainer));
        }
        var cost = Items.ItemAmount.Empty;
        _refreshContainer.SetActive(shelf.Config?.TryGetRefreshCost(out cost) == true);
        if (!_refreshContainer.IsActive) return;
        _refreshButton.SetActive(shelf.CanOfferOtherItems);
        _refreshItemIconLabel.Setup(cost);
        _refershCountdownTimerController.Setup(shelf.RefreshAt, null);
    }

    public void OnRefreshClick() => refreshCallback?.Invoke(this, _refreshItemIconLabel.Object);

    // ---- Elements at which a tutorial can point ----

    public void SetupFocusElements()
    {
        foreach (var element in _focusElements)
        {
            if (element.IsOpen) continue;
            element.Init(AppManager.singleton);
            element.Open();
        }
    }

    public void CleanupFocusElements()
    {
        foreach (var element in _focusElements)
            if (!string.IsNullOrEmpty(element.ElementId)) AppManager.singleton.FocusElementManager.UnRegister(element.ElementId, element);
    }
}
