using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Tallowmere.Progress.Items;

namespace Tallowmere.Progress.Shop;

/// <summary>What the shop offers to the player.</summary>
public abstract class PlayerShopSystem
{
    public enum PurchaseError { None, InternalError, NotEnoughCurrency, InventoryFull }

    /// <summary>What was bought, and for what; or why it was not.</summary>
    public sealed class PurchaseResult : Result<PurchaseError>
    {
        public PurchaseResult(string message) : this(new ErrorInfo<PurchaseError>(PurchaseError.InternalError, message)) { }

        public PurchaseResult(ErrorInfo<PurchaseError> error) : base(error) => Log<PlayerShopSystem>.Debug(error.Message ?? "");

        public PurchaseResult(ItemAmount? purchasedItem, ItemAmount? cost) => (PurchasedItem, Cost) = (purchasedItem, cost);

        /// <summary>None for what costs nothing.</summary>
        public ItemAmount? Cost { get; }

        /// <summary>None when the goods were exchanged.</summary>
        public ItemAmount? PurchasedItem { get; }
    }
}
