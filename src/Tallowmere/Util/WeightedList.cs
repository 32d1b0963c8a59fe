namespace Tallowmere.Util;

public interface IWeightedListItem
{
    int Weight { get; }
}

public sealed class WeightedItem<T> : IWeightedListItem
{
    public T? Value { get; set; }

    public int Weight { get; set; }
}

/// <summary>A list from which items are drawn by chance, the heavier the likelier.</summary>
public class WeightedList<T> : List<T> where T : IWeightedListItem
{
    public WeightedList() { }

    public WeightedList(WeightedList<T> other) : base(other) { }

    public int TotalWeight
    {
        get
        {
            var total = 0;
            foreach (var item in this) total += item.Weight;
            return total;
        }
    }

    public void Remove(Predicate<T> predicate) => RemoveAll(predicate);

    /// <summary>
    /// Draws one of total weight + 1 outcomes; the extra one goes to the first item, also when that weighs nothing.
    /// Gives nothing, and draws nothing, when the whole list weighs nothing.
    /// </summary>
    public T? GetRand(QRandom rand)
    {
        var total = TotalWeight;
        if (total == 0) return default;
        var drawn = rand.Next(total + 1);
        var sum = 0;
        foreach (var item in this)
            if ((sum += item.Weight) >= drawn) return item;
        return default;
    }
}
