using Tallowmere.App;
using Tallowmere.App.Tutorial;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using static Tallowmere.Progress.Shop.PlayerShopSystem;

namespace Tallowmere.Progress.Shop;

/// <summary>A shelf: its name, its goods, and when there are fresh ones.</summary>
public sealed class ShopShelfController : Component
{
    [Cloned] internal PrefabListController _cardPrefabListController = null!;
    [Cloned] internal Text _titleText = null!, _noItemsText = null!;

    /// <summary>What fresh goods cost.</summary>
    [Cloned] internal ItemIconLabel _refreshItemIconLabel = null!;

    /// <summary>The bar is there while goods can be exchanged at all, what it contains while these can be.</summary>
    [Cloned] internal SceneObject _refreshBar = null!, _refreshContainer = null!;
    [Cloned] internal CountdownTimerController _refershCountdownTimerController = null!;
    [Cloned] internal SceneObject _refreshButtonCoinsContainer = null!, _refreshButtonAdsContainer = null!;
    [Cloned] internal List<FocusElement> _focusElements = [];

    PlayerShelfData? shelfData;
    Action<ShopShelfController, SceneObject>? refreshCallback;
    Action<PlayerShelfItemData, SceneObject>? purchaseCallback;
    bool allowRefreshAds, allowRefreshCoins;

    public bool RefreshBarAllowed => allowRefreshAds || allowRefreshCoins;

    /// <param name="shelfData">What lies on it.</param>
    /// <param name="allowRefreshAds">Whether an ad brings fresh goods.</param>
    /// <param name="allowRefreshCoins">Whether they can be paid for.</param>
    /// <param name="refreshCallback">Told when the player wants them, and where their price stands.</param>
    /// <param name="purchaseCallback">Told what the player wants to buy, and where its button is.</param>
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
        _refreshItemIconLabel.Setup(cost);
        _refershCountdownTimerController.Setup(shelf.RefreshAt, null);
    }

    public void OnRefreshClick() => refreshCallback?.Invoke(this, _refreshItemIconLabel.Object);

    // ---- What the tutorial can point at ----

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
