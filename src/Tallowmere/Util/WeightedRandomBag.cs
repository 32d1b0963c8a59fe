using Vessel;

namespace Tallowmere.Util;

/// <summary>A bag from which items are drawn by chance, the heavier the likelier. What weighs nothing is never drawn.</summary>
public sealed class WeightedRandomBag<T>
{
    readonly List<(T Item, double Weight)> entries = [];

    public void AddEntry(T item, double weight) => entries.Add((item, weight));

    /// <summary>Draws one, which stays in the bag; nothing from an empty bag.</summary>
    public T? GetRandom() => Draw() is var drawn and >= 0 ? entries[drawn].Item : default;

    /// <summary>Draws one and takes it out, so that it does not come again.</summary>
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
        var place = Chance.Generator.NextDouble() * entries.Sum(static entry => entry.Weight);
        var sum = 0d;
        return entries.FindIndex(entry => (sum += entry.Weight) > place);
    }
}
