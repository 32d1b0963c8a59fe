using static Quarro.Ads.Engine.NativeInterface;

namespace Quarro.Ads.Engine;

/// <summary>Finds the kit's object for a native object. Does not protect its entries from garbage collection.</summary>
public sealed class WeakReferenceMap<T> where T : class
{
    readonly Dictionary<NativeHandle, WeakReference<T>> dictionary = [];

    /// <summary>Adds an object. Does nothing for one without a native object, because no message can be about it.</summary>
    /// <exception cref="ArgumentException">There already is an entry with the same hash code.</exception>
    public void Add(NativeHandle key, T reference)
    {
        if (key != NativeHandle.Zero) dictionary.Add(key, new(reference));
    }

    public T? Get(NativeHandle key) => dictionary.GetValueOrDefault(key)?.TryGetTarget(out var live) == true ? live : null;

    public void Remove(NativeHandle key) => dictionary.Remove(key);

    /// <summary>Whether there is an entry, even if its object no longer exists.</summary>
    public bool ContainsKey(NativeHandle key) => dictionary.ContainsKey(key);

    /// <summary>Returns the object for a native object. Creates it if there is none, or if it no longer exists.</summary>
    internal T FindOrCreate(NativeHandle key, Func<NativeHandle, T> create)
    {
        if (Get(key) is { } known) return known;
        var made = create(key);
        Remove(key);
        Add(key, made);
        return made;
    }
}
