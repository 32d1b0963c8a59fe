using System.Numerics;

namespace Quarro.Qdk.Services.Common;

/// <summary>Helper methods for data classes that are compared by their content.</summary>
public abstract class DataObject
{
    protected static int RotateBits(int val, int count) => (int)BitOperations.RotateLeft((uint)val, count);

    /// <param name="compare">Compares two elements; null means their default equality.</param>
    protected static bool SequenceEqual<T>(IEnumerable<T> a, IEnumerable<T> b, Func<T, T, bool>? compare = null) =>
        a.Count() == b.Count() && a.Zip(b, compare ?? EqualityComparer<T>.Default.Equals).All(static isEqual => isEqual);

    protected static bool DictionaryEqual<TKey, TValue>(IDictionary<TKey, TValue>? a, IDictionary<TKey, TValue>? b) =>
        ReferenceEquals(a, b)
        || a is not null && b is not null && a.Count == b.Count
        && a.All(entry => b.TryGetValue(entry.Key, out var value) && EqualityComparer<TValue>.Default.Equals(entry.Value, value));
}
