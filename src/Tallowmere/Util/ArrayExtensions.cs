using System.Runtime.InteropServices;
using Tallowmere.Util.Pools;

namespace Tallowmere.Util;

/// <summary>Extension methods for lists, sets, dictionaries and sequences.</summary>
public static class ArrayExtensions
{
    // ---- Circular access ----

    /// <summary>Returns the element after the first occurrence of an item; the first element after the last one. Throws if the item is not in the list.</summary>
    public static T NextElementAfter<T>(this IList<T> list, T item) => list[list.NextIndexAfter(item)];

    public static int NextIndexAfter<T>(this IList<T> list, T item)
    {
        ThrowIfEmpty(list);
        var index = list.IndexOf(item);
        return index < 0 ? throw new ArgumentException("Item not found.") : (index + 1) % list.Count;
    }

    public static int NextIndex<T>(this IList<T> list, int index)
    {
        ThrowIfEmpty(list);
        return index < 0 ? throw new ArgumentException("Index not found.") : (int)((index + 1L) % list.Count);
    }

    public static int PreviousIndex<T>(this IList<T> list, int index)
    {
        ThrowIfEmpty(list);
        if (index < 0) throw new ArgumentException("Index not found.");
        return index == 0 ? list.Count - 1 : (index - 1) % list.Count;
    }

    static void ThrowIfEmpty<T>(IList<T> list)
    {
        if (list.Count == 0) throw new ArgumentException("List is empty.");
    }

    // ---- Reading ----

    public static bool IsNullOrEmpty<T>(this IReadOnlyList<T>? list) => list is null || list.Count == 0;

    public static bool IsNotNullOrEmpty<T>(this IReadOnlyList<T>? list) => !list.IsNullOrEmpty();

    public static int IndexOf<T>(this IReadOnlyList<T> list, T item)
    {
        for (var i = 0; i < list.Count; i++)
            if (EqualityComparer<T>.Default.Equals(list[i], item)) return i;
        return -1;
    }

    public static int IndexOf<T>(this IReadOnlyList<T> list, Predicate<T> predicate)
    {
        for (var i = 0; i < list.Count; i++)
            if (predicate(list[i])) return i;
        return -1;
    }

    public static T ElementAtOrFirst<T>(this IReadOnlyList<T> list, int index) =>
        index >= 0 && index < list.Count ? list[index] : list[0];

    public static bool TryGetFirst<T>(this IList<T> list, out T? first)
    {
        var found = list.Count > 0;
        first = found ? list[0] : default;
        return found;
    }

    public static bool TryGetLast<T>(this IList<T> list, out T? last)
    {
        var found = list.Count > 0;
        last = found ? list[^1] : default;
        return found;
    }

    /// <summary>Returns a random item. For an empty list it returns the default value and does not advance the generator.</summary>
    public static T? Random<T>(this IList<T> list, QRandom random) => list.Count == 0 ? default : list[random.Next(list.Count)];

    public static bool ContainsKeys<TKey, TValue>(this IDictionary<TKey, TValue> dict, IEnumerable<TKey> keys) => keys.All(dict.ContainsKey);

    public static string ToPrettyString<TKey, TValue>(this IEnumerable<KeyValuePair<TKey, TValue>> list, string separator) =>
        string.Join(separator, list.Select(static pair => $"{pair.Key}:{pair.Value}"));

    // ---- Changing a list ----

    public static bool TryPop<T>(this IList<T> list, out T? item)
    {
        if (!list.TryGetFirst(out item)) return false;
        list.RemoveAt(0);
        return true;
    }

    public static bool TryPopLast<T>(this IList<T> list, out T? item)
    {
        if (!list.TryGetLast(out item)) return false;
        list.RemoveAt(list.Count - 1);
        return true;
    }

    public static bool AddUnique<T>(this IList<T> list, T item)
    {
        if (list.Contains(item)) return false;
        list.Add(item);
        return true;
    }

    public static void AddCount<T>(this List<T> list, T item, int count)
    {
        if (count < 0) throw new ArgumentException("Count must be positive.");
        if (list.Capacity < list.Count + count) list.Capacity = list.Count + count;
        for (var i = 0; i < count; i++) list.Add(item);
    }

    /// <summary>Removes the first occurrence of an item by moving the last element into its place, which is faster but changes the order.</summary>
    public static bool RemoveBySwap<T>(this IList<T> list, T item)
    {
        var index = list.IndexOf(item);
        if (index < 0) return false;
        list[index] = list[^1];
        list.RemoveAt(list.Count - 1);
        return true;
    }

    /// <summary>Removes the elements at the end of the list that exceed <paramref name="size"/>.</summary>
    public static void Shrink<T>(this List<T> list, int size)
    {
        if (list.Count > size) list.RemoveRange(size, list.Count - size);
    }

    /// <summary>Sorts the list with an insertion sort, which keeps the order of equal elements. Only for short lists.</summary>
    public static void StableSort<T>(this IList<T> list, Comparison<T> comparison)
    {
        ArgumentNullException.ThrowIfNull(comparison);
        for (int i = 1, count = list.Count; i < count; i++)
        {
            var item = list[i];
            var place = i;
            for (; place > 0 && comparison(list[place - 1], item) > 0; place--) list[place] = list[place - 1];
            list[place] = item;
        }
    }

    // ---- Whole sequences ----

    public static void ForEach<T>(this IEnumerable<T> list, Action<T>? action)
    {
        if (action is null) return;
        foreach (var item in list) action(item);
    }

    public static void ForEach<T>(this IEnumerable<T> list, Action<int, T>? action)
    {
        if (action is null) return;
        var index = 0;
        foreach (var item in list) action(index++, item);
    }

    /// <summary>Calls a function with the index and the value of each item, until it returns false.</summary>
    public static void ForEach<T>(this IEnumerable<T> list, Func<int, T, bool>? action)
    {
        if (action is null) return;
        var index = 0;
        foreach (var item in list)
            if (!action(index++, item)) return;
    }

    public static void AddRange<T>(this HashSet<T> list, IEnumerable<T> items) => list.UnionWith(items);

    public static void RemoveRange<T>(this ICollection<T> list, IEnumerable<T> items)
    {
        foreach (var item in items) list.Remove(item);
    }

    public static void DisposeAll<T>(this IEnumerable<T?> enumerable) where T : IDisposable
    {
        foreach (var item in enumerable) item?.Dispose();
    }

    // ---- Counts and lists in dictionaries ----

    public static int IncrementOrAdd<T>(this Dictionary<T, int> dict, T key, int value) where T : notnull =>
        CollectionsMarshal.GetValueRefOrAddDefault(dict, key, out _) += value;

    public static long IncrementOrAdd<T>(this Dictionary<T, long> dict, T key, long value) where T : notnull =>
        CollectionsMarshal.GetValueRefOrAddDefault(dict, key, out _) += value;

    public static int DecrementOrAdd<T>(this Dictionary<T, int> dict, T key, int value) where T : notnull =>
        CollectionsMarshal.GetValueRefOrAddDefault(dict, key, out _) -= value;

    public static long DecrementOrAdd<T>(this Dictionary<T, long> dict, T key, long value) where T : notnull =>
        CollectionsMarshal.GetValueRefOrAddDefault(dict, key, out _) -= value;

    public static void AddOrIncrement<T>(this Dictionary<T, int>? dict, T key, int amount) where T : notnull => dict?.IncrementOrAdd(key, amount);

    public static void Add<T1, T2>(this Dictionary<T1, List<T2>>? dictionary, T1 key, T2 value) where T1 : notnull
    {
        if (dictionary is null) return;
        (CollectionsMarshal.GetValueRefOrAddDefault(dictionary, key, out _) ??= []).Add(value);
    }

    /// <summary>Removes a value from the list of a key. The key remains, even if its list becomes empty.</summary>
    public static void Remove<T1, T2>(this Dictionary<T1, List<T2>>? dictionary, T1 key, T2 value) where T1 : notnull =>
        dictionary?.GetValueOrDefault(key)?.Remove(value);

    // ---- Pooled copies ----

    /// <summary>Copies the items to a list from the pool. The caller has to dispose the scope, which returns the list.</summary>
    public static ScopedObject<List<T>> ToPooledList<T>(this IEnumerable<T> enumerable)
    {
        var scope = ListPool<T>.Shared.Scoped();
        scope.Value.AddRange(enumerable);
        return scope;
    }

    /// <summary>Copies the pairs to a dictionary from the pool. The caller has to dispose the scope, which returns the dictionary.</summary>
    public static ScopedObject<Dictionary<TKey, TValue>> ToPooledDictionary<TKey, TValue>(this IDictionary<TKey, TValue> dictionary) where TKey : notnull
    {
        var scope = DictionaryPool<TKey, TValue>.Shared.Scoped();
        foreach (var (key, value) in dictionary) scope.Value.Add(key, value);
        return scope;
    }
}
