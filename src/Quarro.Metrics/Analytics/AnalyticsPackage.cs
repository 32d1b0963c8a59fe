/*
 * Builds the objects of analytics and hands them out until the package is disposed. One
 * SharedState, made from the settings, the track service and the preferences, goes to both the
 * telemetry and the service. Both also get the same hooks, so the telemetry is tied to the very
 * object on which the service raises its events.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.Analytics;

/// <summary>The analytics service, with the hooks that raise its events, the sampler that decides what is sent, and its telemetry.</summary>
public abstract class AnalyticsPackageBase : ServicePackage
{
    public abstract AnalyticsServiceBase AnalyticsService { get; }
    public abstract AnalyticsHooksBase AnalyticsHooks { get; }
    public abstract AnalyticsSamplerBase AnalyticsSampler { get; }
    public abstract AnalyticsTelemetryBase AnalyticsTelemetry { get; }
}

/// <inheritdoc/>
public sealed class AnalyticsPackage : AnalyticsPackageBase
{
    const string DisposedWhenGetting = "AnalyticsPackage was already disposed when getting ";

    /// <summary>
    /// These four stay null if an argument check in the constructor fails, since it then returns
    /// before creating anything.
    /// </summary>
    readonly AnalyticsService service = null!;
    readonly AnalyticsHooks hooks = null!;
    readonly AnalyticsSampler sampler = null!;
    readonly AnalyticsTelemetry telemetry = null!;

    public AnalyticsPackage(AnalyticsSettings settings, TrackPackageBase trackPackage, PreferencesBase preferences, ServicesCommonPackageBase servicesCommon)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(settings, "settings");
        checks.NotNull(trackPackage, "trackPackage");
        checks.NotNull(preferences, "preferences");
        checks.NotNull(servicesCommon, "servicesCommon");
        if (!checks.IsSuccessful) return;

        var sharedState = new SharedState(settings, trackPackage.Service, preferences);
        // Hooks and sampler come first, because the constructors below take them as arguments.
        hooks = new();
        sampler = new(settings.TrackNonCritical);
        telemetry = new(sharedState, hooks);
        service = new(sharedState, hooks, sampler, telemetry, servicesCommon.Client, null);
        // Listed in the reverse order of construction, so that each object comes before the ones
        // it was built from.
        Own(service, telemetry, sampler, hooks, sharedState);
    }

    public override AnalyticsServiceBase AnalyticsService => UnlessDisposed(service, DisposedWhenGetting + nameof(AnalyticsService));
    public override AnalyticsHooksBase AnalyticsHooks => UnlessDisposed(hooks, DisposedWhenGetting + nameof(AnalyticsHooks));
    public override AnalyticsSamplerBase AnalyticsSampler => UnlessDisposed(sampler, DisposedWhenGetting + nameof(AnalyticsSampler));
    public override AnalyticsTelemetryBase AnalyticsTelemetry => UnlessDisposed(telemetry, DisposedWhenGetting + nameof(AnalyticsTelemetry));
}
