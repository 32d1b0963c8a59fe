using System.Runtime.CompilerServices;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.Analytics;

/// <summary>Analytics, with those who listen to it and decide what it sends.</summary>
public abstract class AnalyticsPackageBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    // Null after disposal.
    public abstract AnalyticsServiceBase? AnalyticsService { get; }
    public abstract AnalyticsHooksBase? AnalyticsHooks { get; }
    public abstract AnalyticsSamplerBase? AnalyticsSampler { get; }
    public abstract AnalyticsTelemetryBase? AnalyticsTelemetry { get; }

    protected abstract void Dispose(bool disposing);
}

/// <inheritdoc/>
public sealed class AnalyticsPackage : AnalyticsPackageBase
{
    readonly SharedState? sharedState;
    readonly AnalyticsService? service;
    readonly AnalyticsHooks? hooks;
    readonly AnalyticsSampler? sampler;
    readonly AnalyticsTelemetry? telemetry;
    bool disposed;

    /// <summary>Gives nothing, after logged lines, when an argument is missing.</summary>
    public AnalyticsPackage(AnalyticsSettings settings, TrackPackageBase trackPackage, PreferencesBase preferences, ServicesCommonPackageBase servicesCommon)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(settings, "settings");
        checks.NotNull(trackPackage, "trackPackage");
        checks.NotNull(preferences, "preferences");
        checks.NotNull(servicesCommon, "servicesCommon");
        if (!checks.IsSuccessful) return;

        sharedState = new(settings, trackPackage.Service!, preferences);
        hooks = new();
        sampler = new(settings.TrackNonCritical);
        telemetry = new(sharedState, hooks);
        service = new(sharedState, hooks, sampler, telemetry, servicesCommon.Client!, null);
    }

    public override AnalyticsServiceBase? AnalyticsService => WhileAlive(service);
    public override AnalyticsHooksBase? AnalyticsHooks => WhileAlive(hooks);
    public override AnalyticsSamplerBase? AnalyticsSampler => WhileAlive(sampler);
    public override AnalyticsTelemetryBase? AnalyticsTelemetry => WhileAlive(telemetry);

    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        disposed = true;
        if (!disposing) return;

        service?.Dispose();
        telemetry?.Dispose();
        sampler?.Dispose();
        hooks?.Dispose();
        sharedState?.Dispose();
    }

    T? WhileAlive<T>(T? part, [CallerMemberName] string name = "") where T : class =>
        Preconditions.False(disposed, "AnalyticsPackage was already disposed when getting {0}", name) ? part : null;
}
