using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance;

/// <summary>A PIN for the privacy portal that is cached on this device until it expires.</summary>
/// <typeparam name="TOwner">The class under whose name this one logs.</typeparam>
/// <param name="preferences">The preferences that store the PIN; they have to encrypt their texts.</param>
/// <param name="key">The name of the preference. The time of the PIN is stored under this name with the suffix "_timestamp".</param>
public sealed class CachedPin<TOwner>(PreferencesBase preferences, string key)
{
    readonly string timeKey = key + "_timestamp";

    /// <summary>Returns the PIN, or null if there is none, or if it has expired or cannot be decrypted.</summary>
    public string? Read()
    {
        if (!preferences.HasKey(key) || !preferences.HasKey(timeKey)) return null;

        Log<TOwner>.Trace("cached pin found, checking if expired");
        var age = TimeUtil.CurrentDateTime() - TimeUtil.TimestampToDateTime(preferences.GetLong(timeKey, 0));
        if (age < TimeSpan.Zero || age >= CompliancePinCache.CacheTimeSpanMax) return null;   // with a time in the future, a PIN would never expire
        if (preferences.GetString(key, "") is not { Length: > 0 } pin || ProtectedPreferences.IsSealed(pin)) return null;

        Log<TOwner>.Trace("non-expired pin, recovering");
        return pin;
    }

    /// <summary>Stores a new PIN and its time. Preferences that cannot encrypt keep the old PIN; its time is then kept, too, so that it still expires.</summary>
    public void Keep(string pin)
    {
        preferences.SetString(key, pin);
        if (preferences.GetString(key, "") != pin) return;

        preferences.SetLong(timeKey, TimeUtil.CurrentTimestamp());
        preferences.Save();
    }
}
