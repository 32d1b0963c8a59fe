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

/// <summary>A list with random selection, in which items with a higher weight are more likely.</summary>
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
    /// Returns a random item. There are total weight + 1 equally likely outcomes; the additional one selects the first item, even if its weight is 0.
    /// If the total weight is 0, returns the default value without advancing the generator.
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
