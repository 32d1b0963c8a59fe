using static Quarro.Ads.Engine.NativeInterface;

namespace Quarro.Ads.Engine;

/// <summary>The reward for watching an ad. Each property is read from the native library.</summary>
public sealed class Reward : IDisposable
{
    static readonly WeakReferenceMap<Reward> existingRewards = new();

    /// <summary>Returned in place of a reward when the library provides no object for it. Its properties are null.</summary>
    public static readonly Reward NoReward = new(default);

    bool disposed;

    Reward(NativeHandle handle) => Handle = handle;

    public NativeHandle Handle { get; }

    public string? Type => RewardType(Handle);
    public string? Value => RewardValue(Handle);
    public string? Validity => RewardValidity(Handle);
    public string? ValiditySignature => RewardValiditySignature(Handle);

    public static Reward FindOrCreateReward(NativeHandle handle) =>
        handle == default ? NoReward : existingRewards.FindOrCreate(handle, static handle => new(handle));

    public void Dispose()
    {
        if (disposed || Handle == default) return;
        disposed = true;
        DestroyReward(Handle);
        existingRewards.Remove(Handle);
    }
}
