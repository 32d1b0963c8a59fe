using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Metrics.UserAcquisition;

public abstract class UserAcquisitionPackageBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Null after disposal.</summary>
    public abstract UATrackerBase? Tracker { get; }

    protected abstract void Dispose(bool disposing);
}

/// <inheritdoc/>
public sealed class UserAcquisitionPackage : UserAcquisitionPackageBase
{
    readonly UATrackerBase? tracker;
    bool disposed;

    /// <param name="skAdConversionValueAdapter">Null for none.</param>
    public UserAcquisitionPackage(
        PreferencesBase preferences, SKAdConversionValueAdapterBase? skAdConversionValueAdapter, params TrackerStrategyBase?[] strategyArray)
    {
        if (Preconditions.NotNull(preferences, "preferences") & Preconditions.NotNull(strategyArray, "strategyArray"))
            tracker = new UATracker(preferences, true, skAdConversionValueAdapter, strategyArray);
    }

    public UserAcquisitionPackage(PreferencesBase preferences, params TrackerStrategyBase?[] strategyArray) : this(preferences, null, strategyArray) { }

    public UserAcquisitionPackage(UATrackerBase tracker)
    {
        if (Preconditions.NotNull(tracker, "tracker")) this.tracker = tracker;
    }

    public override UATrackerBase? Tracker => Preconditions.False(disposed, "disposed") ? tracker : null;

    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        if (disposing) tracker?.Dispose();
        disposed = true;
    }
}
