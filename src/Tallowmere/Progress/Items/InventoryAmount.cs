using Newtonsoft.Json;

namespace Tallowmere.Progress.Items;

/// <summary>How much of an item the player got for nothing, and how much for money.</summary>
[JsonObject(MemberSerialization.OptIn)]
public readonly record struct InventoryAmount(
    [property: JsonProperty("freeAmount")] int FreeAmount,
    [property: JsonProperty("paidAmount")] int PaidAmount)
{
    public int TotalAmount => FreeAmount + PaidAmount;

    public static InventoryAmount operator +(InventoryAmount a, InventoryAmount b) => new(a.FreeAmount + b.FreeAmount, a.PaidAmount + b.PaidAmount);

    public override string ToString() => PaidAmount < 1 ? $"Amount:{FreeAmount}" : $"Amount:{FreeAmount}(Paid:{PaidAmount})";
}
