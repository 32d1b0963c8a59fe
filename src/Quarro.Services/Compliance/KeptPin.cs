using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance;

/// <summary>A PIN for the privacy portal, kept on this device while it is good.</summary>
/// <typeparam name="TOwner">Whose log tells of it.</typeparam>
/// <param name="preferences">Where it lies; they have to encrypt it.</param>
/// <param name="key">Under which it lies, with its time beside it.</param>
public sealed class KeptPin<TOwner>(PreferencesBase preferences, string key)
{
    readonly string timeKey = key + "_timestamp";

    /// <summary>Null when there is no PIN that is still good and can be read.</summary>
    public string? Read()
    {
        if (!preferences.HasKey(key) || !preferences.HasKey(timeKey)) return null;

        Log<TOwner>.Trace("cached pin found, checking if expired");
        var age = TimeUtil.CurrentDateTime() - TimeUtil.TimestampToDateTime(preferences.GetLong(timeKey, 0));
        if (age < TimeSpan.Zero || age >= CompliancePinCache.CacheTimeSpanMax) return null;   // a PIN of the future would never grow old
        if (preferences.GetString(key, "") is not { Length: > 0 } pin || ProtectedPreferences.IsSealed(pin)) return null;

        Log<TOwner>.Trace("non-expired pin, recovering");
        return pin;
    }

    /// <summary>Preferences that cannot encrypt keep the PIN before this one, which must not become fresh again.</summary>
    public void Keep(string pin)
    {
        preferences.SetString(key, pin);
        if (preferences.GetString(key, "") != pin) return;

        preferences.SetLong(timeKey, TimeUtil.CurrentTimestamp());
        preferences.Save();
    }
}
