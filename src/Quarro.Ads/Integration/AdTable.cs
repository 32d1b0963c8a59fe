using System.Diagnostics.CodeAnalysis;

namespace Quarro.Ads.Engine.Integration;

/// <summary>The ads of one kind, at most one for each slot.</summary>
/// <param name="make">Creates the ad for a slot and subscribes to its events.</param>
/// <param name="missingSlot">The warning in the log when an ad is requested without a slot.</param>
sealed class AdTable<T>(Func<string, T> make, string missingSlot) where T : class, IDisposable
{
    readonly Dictionary<string, T> ads = [];

    public T? this[string? slot] => slot is null ? null : ads.GetValueOrDefault(slot);

    public bool Has(string? slot) => this[slot] is not null;

    /// <summary>Creates the ad for a slot that has none.</summary>
    public void Create(string slot, Func<string, T>? otherwise = null)
    {
        if (!ads.ContainsKey(slot)) ads.Add(slot, (otherwise ?? make)(slot));
    }

    /// <summary>Gets the ad for a slot, and creates it if needed. Returns false when no slot is given.</summary>
    public bool TryTake(string? slot, [NotNullWhen(true)] out T? ad)
    {
        ad = null;
        if (string.IsNullOrEmpty(slot)) Logger.LogWarning(missingSlot);
        else
        {
            Create(slot);
            ad = ads[slot];
        }
        return ad is not null;
    }

    public void Destroy(string? slot)
    {
        if (slot is not null && ads.Remove(slot, out var ad)) ad.Dispose();
    }

    public void Clear()
    {
        foreach (var slot in ads.Keys.ToArray()) Destroy(slot);
    }
}
