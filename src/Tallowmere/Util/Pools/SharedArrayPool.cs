using System.Collections.Concurrent;

namespace Tallowmere.Util.Pools;

public interface IArrayPool<T>
{
    T[] Rent(int minimumLength);

    void Return(T[] array, bool clearArray);
}

/// <summary>A thread-safe pool of arrays of one length. Requests for longer arrays get a new one, which the pool does not keep.</summary>
/// <param name="length">The length of the pooled arrays.</param>
/// <param name="counter">The name of the pool, which <see cref="ToString"/> returns.</param>
public sealed class SharedArrayPool<T>(int length, string counter) : IArrayPool<T>
{
    readonly ConcurrentQueue<T[]> arrays = new();

    public T[] Rent(int minimumLength)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(minimumLength);
        if (minimumLength == 0) return [];
        if (minimumLength > length) return new T[minimumLength];
        return arrays.TryDequeue(out var array) ? array : new T[length];
    }

    public void Return(T[] array, bool clearArray)
    {
        ArgumentNullException.ThrowIfNull(array);
        if (clearArray) Array.Clear(array);
        if (array.Length == length && length > 0) arrays.Enqueue(array);
    }

    public override string ToString() => counter;
}
