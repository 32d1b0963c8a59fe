using static Quarro.Ads.Engine.NativeInterface;

namespace Quarro.Ads.Engine;

/// <summary>Finds the live object of a native one. Being in here keeps nobody alive.</summary>
public sealed class WeakReferenceMap<T> where T : class
{
    readonly Dictionary<NativeHandle, WeakReference<T>> dictionary = [];

    /// <summary>Whoever has no native object is not taken in: no message can be about them.</summary>
    /// <exception cref="ArgumentException">There is one of that hash already.</exception>
    public void Add(NativeHandle key, T reference)
    {
        if (key != NativeHandle.Zero) dictionary.Add(key, new(reference));
    }

    public T? Get(NativeHandle key) => dictionary.GetValueOrDefault(key)?.TryGetTarget(out var live) == true ? live : null;

    public void Remove(NativeHandle key) => dictionary.Remove(key);

    /// <summary>Whether there is an entry, also of somebody who is gone.</summary>
    public bool ContainsKey(NativeHandle key) => dictionary.ContainsKey(key);

    /// <summary>The one of a native object. Who is gone makes room for a new one.</summary>
    internal T FindOrCreate(NativeHandle key, Func<NativeHandle, T> create)
    {
        if (Get(key) is { } known) return known;
        var made = create(key);
        Remove(key);
        Add(key, made);
        return made;
    }
}
