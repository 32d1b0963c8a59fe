/*
 * Shows one offer on a card and passes the player's clicks on. Setup has to come first: it keeps
 * the offer and the purchase callback that the two click handlers use, and both handlers do
 * nothing until then. Buying only invokes the callback, so the seal appears when Setup runs again
 * with an offer that is no longer available.
 */
using System.Globalization;
using Tallowmere.App;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Tooltips;
using Vessel;
using Vessel.Drawing;
using static Tallowmere.Progress.Shop.PlayerShopSystem;

namespace Tallowmere.Progress.Shop;

/// <summary>The card of an offer: the item, its amount, and its price, or a seal once it was bought.</summary>
public sealed class ShopItemCardController : Component
{
    const float Rounding = .0001f;   // a stored .25 may be slightly less than a quarter

    [Cloned] internal ItemIconLabel _itemIconLabel = null!, _costIconLabel = null!;
    [Cloned] internal SceneObject _buyButtonContainer = null!, _checkmarkContainer = null!, _discountContainer = null!;
    [Cloned] internal Text _discountText = null!;

    /// <summary>The picture of the price button. Its colour depends on the currency.</summary>
    [Cloned] internal Picture? _priceFace;

    Action? clickAction;
    PlayerShelfItemData? itemData;

    public SceneObject BuyButtonContainer => _buyButtonContainer;

    public void Setup(PlayerShelfItemData itemData, Action purchaseCallback)
    {
        (this.itemData, clickAction) = (itemData, purchaseCallback);
        var offer = itemData.ItemAmount;
        _itemIconLabel.SetupHeap(offer, offer.Amount > 1 ? FormattableString.Invariant($"x{offer.Amount}") : null);

        _checkmarkContainer.SetActive(!itemData.IsAvailable);
        _buyButtonContainer.SetActive(itemData.IsAvailable);
        // A bought offer keeps whatever price text the label had, because its button is hidden.
        if (itemData.IsAvailable) ShowPrice(itemData);

        // The cast cuts off decimals, so a rate of .2499999 would give 24 on its own; 24.99999 +
        // .0001 is 25.00009, which becomes 25.
        var discount = (int)(itemData.DiscountRate * 100 + Rounding);
        _discountContainer.SetActive(itemData.DiscountRate > 0);
        _discountText.Content = FormattableString.Invariant($"-{discount}%");
    }

    void ShowPrice(PlayerShelfItemData itemData)
    {
        // A premium price is a plain text without an icon, made of currency and number, with a
        // point as the decimal separator whatever the player's language.
        if (itemData.IsPremium) _costIconLabel.Setup((string?)null, itemData.CostCurrency + itemData.CostAmount.ToString(CultureInfo.InvariantCulture));
        else _costIconLabel.Setup(itemData.CostItemAmount);

        // Premium prices and prices in coins get the paper face with dark text; other currencies,
        // and a price without an item, get the violet face with light text.
        var isPaper = itemData.IsPremium || itemData.CostItemAmount.Item?.Icon == "Things/Coin";
        if (_priceFace.Exists()) _priceFace.Sprite = isPaper ? Art.PaperButton : Art.VioletButton;
        if (_costIconLabel._amount is { } price) (price.Tint, price.Relief) = isPaper ? (Theme.InkBrown, Color.White.WithAlpha(.35f)) : (Theme.Cream, Theme.Shadow.WithAlpha(.3f));
    }

    public void OnClickBuy() => clickAction?.Invoke();

    /// <summary>Opens a tooltip that describes the item.</summary>
    public void OnClick()
    {
        if (itemData?.ItemAmount.Item is { } item)
            AppManager.singleton.TooltipManager.OpenTooltip(TooltipType.ItemTooltip, new() { HeaderText = item.GetFriendlyName(), BodyText = item.GetFriendlyDescription(), Anchor = Object });
    }
}
