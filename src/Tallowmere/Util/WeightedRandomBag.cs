using Vessel;

namespace Tallowmere.Util;

/// <summary>A collection with random selection, in which items with a higher weight are more likely. Items with a weight of 0 are never selected.</summary>
public sealed class WeightedRandomBag<T>
{
    readonly List<(T Item, double Weight)> entries = [];

    public void AddEntry(T item, double weight) => entries.Add((item, weight));

    /// <summary>Returns a random item, which stays in the collection; the default value if there is none.</summary>
    public T? GetRandom() => Draw() is var drawn and >= 0 ? entries[drawn].Item : default;

    /// <summary>Removes a random item and returns it; the default value if there is none.</summary>
    public T? TakeRandom()
    {
        var drawn = Draw();
        if (drawn < 0) return default;

        var item = entries[drawn].Item;
        entries.RemoveAt(drawn);
        return item;
    }

    int Draw()
    {
        var place = SharedRandom.Generator.NextDouble() * entries.Sum(static entry => entry.Weight);
        var sum = 0d;
        return entries.FindIndex(entry => (sum += entry.Weight) > place);
    }
}
