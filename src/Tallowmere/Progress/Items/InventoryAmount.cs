using Newtonsoft.Json;

namespace Tallowmere.Progress.Items;

/// <summary>The amount of an item that the player owns, split into a free part and a part that was bought for real money.</summary>
[JsonObject(MemberSerialization.OptIn)]
public readonly record struct InventoryAmount(
    [property: JsonProperty("freeAmount")] int FreeAmount,
    [property: JsonProperty("paidAmount")] int PaidAmount)
{
    public int TotalAmount => FreeAmount + PaidAmount;

    public static InventoryAmount operator +(InventoryAmount a, InventoryAmount b) => new(a.FreeAmount + b.FreeAmount, a.PaidAmount + b.PaidAmount);

    public override string ToString() => PaidAmount < 1 ? $"Amount:{FreeAmount}" : $"Amount:{FreeAmount}(Paid:{PaidAmount})";
}
