/*
 * Offers a tracker as a service package, either by building a UATracker with the update check
 * switched on or by taking a finished one. Both ways hand the tracker to Own, and Tracker gives it
 * out through UnlessDisposed.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Metrics.UserAcquisition;

public abstract class UserAcquisitionPackageBase : ServicePackage
{
    public abstract UATrackerBase Tracker { get; }
}

/// <inheritdoc/>
public sealed class UserAcquisitionPackage : UserAcquisitionPackageBase
{
    readonly UATrackerBase tracker = null!;

    /// <param name="skAdConversionValueAdapter">Provides conversion values; null for none.</param>
    public UserAcquisitionPackage(
        PreferencesBase preferences, SKAdConversionValueAdapterBase? skAdConversionValueAdapter, params TrackerStrategyBase?[] strategyArray)
    {
        // Joined with & so that both arguments are checked. Only when both pass is a tracker built
        // and owned; otherwise the field stays null.
        if (Preconditions.NotNull(preferences, "preferences") & Preconditions.NotNull(strategyArray, "strategyArray"))
            Own(tracker = new UATracker(preferences, true, skAdConversionValueAdapter, strategyArray));
    }

    public UserAcquisitionPackage(PreferencesBase preferences, params TrackerStrategyBase?[] strategyArray) : this(preferences, null, strategyArray) { }

    public UserAcquisitionPackage(UATrackerBase tracker)
    {
        if (Preconditions.NotNull(tracker, "tracker")) Own(this.tracker = tracker);
    }

    public override UATrackerBase Tracker => UnlessDisposed(tracker);
}
