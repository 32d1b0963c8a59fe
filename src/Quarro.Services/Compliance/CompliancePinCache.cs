/*
 * Spares the service a request while a stored PIN is valid. Get checks the authorization, then
 * looks in the preferences, and only then asks the compliance service, whose new PIN it stores
 * before returning it. Errors are passed on and not stored.
 */
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance;

public abstract class CompliancePinCacheBase
{
    /// <summary>Returns a PIN that signs a player in to the privacy portal: the cached one while it is valid, otherwise a new one.</summary>
    /// <inheritdoc cref="ComplianceServiceBase.PlayerGeneratePin"/>
    public abstract Task<Result<string, ComplianceErrorData>> Get(Pid? appAuthPlayerId = null);
}

/// <inheritdoc/>
public sealed class CompliancePinCache(PreferencesBase preferences, ComplianceServiceBase complianceService, ServiceClientBase serviceClient) : CompliancePinCacheBase
{
    /// <summary>
    /// CachedPin treats an age of exactly seven days as expired.
    /// </summary>
    internal static readonly TimeSpan CacheTimeSpanMax = TimeSpan.FromDays(7);

    /// <summary>
    /// The initializer reads the constructor parameter; the methods see this field of the same
    /// name, and so the protected preferences.
    /// </summary>
    readonly PreferencesBase preferences = ProtectedPreferences.Protect(preferences);

    public override Task<Result<string, ComplianceErrorData>> Get(Pid? appAuthPlayerId)
    {
        // Checked before the cache is read, so that a refused caller doesn't get a stored PIN
        // either.
        if (ComplianceServiceUtils.CheckAuth(serviceClient, appAuthPlayerId) is { } refusal) return Task.FromResult(Result<string, ComplianceErrorData>.Error(refusal));

        // The key is fixed before the request, so a change of session meanwhile can't store the
        // PIN under another player. App 12 and player 345 give "compliance_pin_12_345".
        var kept = new CachedPin<CompliancePinCache>(preferences, $"compliance_pin_{serviceClient.Settings?.QuarroAppId}_{appAuthPlayerId ?? serviceClient.Session?.PlayerId}");
        if (kept.Read() is { } last) return Task.FromResult(Result<string, ComplianceErrorData>.Success(last));

        Log<CompliancePinCache>.Trace("expired or missing cached pin, fetching fresh");
        return complianceService.PlayerGeneratePin(appAuthPlayerId).CallbackOrForwardErrors(answered =>
        {
            if (!answered.Result.IsSuccessful) return Result<string, ComplianceErrorData>.Error(answered.Result.ErrorInfo);

            Log<CompliancePinCache>.Trace("successful pin generation, caching");
            // Not null here, as ComplianceService reports success only for a PIN that isn't empty.
            var pin = answered.Result.SuccessValue.Pin!;
            kept.Keep(pin);
            return Result<string, ComplianceErrorData>.Success(pin);
        });
    }
}
