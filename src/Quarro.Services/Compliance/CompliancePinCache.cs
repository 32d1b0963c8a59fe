using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance;

public abstract class CompliancePinCacheBase
{
    /// <summary>Gives a PIN that signs a player in to the privacy portal: the last one while it is good, or a new one.</summary>
    /// <inheritdoc cref="ComplianceServiceBase.PlayerGeneratePin"/>
    public abstract Task<Result<string, ComplianceErrorData>> Get(Pid? appAuthPlayerId = null);
}

/// <inheritdoc/>
public sealed class CompliancePinCache(PreferencesBase preferences, ComplianceServiceBase complianceService, ServiceClientBase serviceClient) : CompliancePinCacheBase
{
    static readonly TimeSpan CacheTimeSpanMax = TimeSpan.FromDays(7);

    readonly PreferencesBase preferences = ProtectedPreferences.Protect(preferences);

    public override Task<Result<string, ComplianceErrorData>> Get(Pid? appAuthPlayerId)
    {
        if (ComplianceServiceUtils.CheckAuth(serviceClient, appAuthPlayerId) is { } refusal) return Task.FromResult(Result<string, ComplianceErrorData>.Error(refusal));

        var pinKey = $"compliance_pin_{serviceClient.Settings?.QuarroAppId}_{appAuthPlayerId ?? serviceClient.Session?.PlayerId}";
        var timeKey = pinKey + "_timestamp";
        if (Read(pinKey, timeKey) is { } kept) return Task.FromResult(Result<string, ComplianceErrorData>.Success(kept));

        Log<CompliancePinCache>.Trace("expired or missing cached pin, fetching fresh");
        return complianceService.PlayerGeneratePin(appAuthPlayerId).CallbackOrForwardErrors(answered =>
        {
            if (!answered.Result.IsSuccessful) return Result<string, ComplianceErrorData>.Error(answered.Result.ErrorInfo);

            Log<CompliancePinCache>.Trace("successful pin generation, caching");
            var pin = answered.Result.SuccessValue.Pin!;
            Store(pinKey, timeKey, pin);
            return Result<string, ComplianceErrorData>.Success(pin);
        });
    }

    /// <summary>Null when there is no PIN that is still good and can be read.</summary>
    string? Read(string pinKey, string timeKey)
    {
        if (!preferences.HasKey(pinKey) || !preferences.HasKey(timeKey)) return null;

        Log<CompliancePinCache>.Trace("cached pin found, checking if expired");
        var age = TimeUtil.CurrentDateTime() - TimeUtil.TimestampToDateTime(preferences.GetLong(timeKey, 0));
        if (age < TimeSpan.Zero || age >= CacheTimeSpanMax) return null;   // a PIN of the future would never grow old
        if (preferences.GetString(pinKey, "") is not { Length: > 0 } pin || ProtectedPreferences.IsSealed(pin)) return null;

        Log<CompliancePinCache>.Trace("non-expired pin, recovering");
        return pin;
    }

    /// <summary>Preferences that cannot encrypt keep the PIN before this one, which must not become fresh again.</summary>
    void Store(string pinKey, string timeKey, string pin)
    {
        preferences.SetString(pinKey, pin);
        if (preferences.GetString(pinKey, "") != pin) return;

        preferences.SetLong(timeKey, TimeUtil.CurrentTimestamp());
        preferences.Save();
    }
}
