namespace Tallowmere.Progress.Items;

/// <summary>A list of item amounts; one item may stand in it several times.</summary>
public class ItemArray : List<ItemAmount>
{
    /// <summary>Adds to the first entry of the item, or makes one.</summary>
    public void Merge(Item item, int amount)
    {
        var index = FindIndex(entry => entry.Item == item);
        if (index < 0) Add(new(item, amount));
        else this[index] = new(item, this[index].Amount + amount);
    }
}
