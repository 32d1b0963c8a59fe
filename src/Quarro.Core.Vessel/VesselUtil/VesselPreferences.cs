using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>Preferences in the engine's store. Longs and doubles are stored as text, booleans as 1 and 0.</summary>
public class VesselPreferences : PreferencesBase
{
    bool mIsChanged;

    static Preferences Store => Preferences.Current;

    public override bool IsChanged => mIsChanged;

    public override bool IsLocked => !Store.TryOpen();

    public override int GetInt(string key, int defaultVal) => IsKey(key) ? Store.GetInt(key, defaultVal) : defaultVal;

    public override float GetFloat(string key, float defaultVal) => IsKey(key) ? Store.GetFloat(key, defaultVal) : defaultVal;

    public override string GetString(string key, string defaultVal) => IsKey(key) ? Store.GetString(key, defaultVal) : defaultVal;

    public override bool GetBool(string key, bool defaultVal = false) => GetInt(key, defaultVal ? 1 : 0) != 0;

    public override double GetDouble(string key, double defaultVal) =>
        IsKey(key) && NumberText.TryParse(Store.GetString(key), NumberStyles.Float, out double value) ? value : defaultVal;

    public override long GetLong(string key, long defaultVal)
    {
        if (!IsKey(key)) return defaultVal;

        try { return NumberText.Parse<long>(Store.GetString(key, defaultVal.ToString(CultureInfo.InvariantCulture)), NumberStyles.Integer); }
        catch (Exception e) when (e is FormatException or OverflowException)
        {
            Log<VesselPreferences>.Error("{0}: {1}. Stack trace: {2}", e.GetType().Name, e.Message, e.StackTrace);
            return defaultVal;
        }
    }

    public override void SetInt(string key, int val) => Change(key, () => Store.SetInt(key, val));

    public override void SetFloat(string key, float val) => Change(key, () => Store.SetFloat(key, val));

    public override void SetString(string key, string val) => Change(key, () => Store.SetString(key, val));

    public override void SetBool(string key, bool val) => SetInt(key, val ? 1 : 0);

    public override void SetLong(string key, long val) => SetString(key, val.ToString(CultureInfo.InvariantCulture));

    // Uses the short format if that is exact, and else the long one, so that the same value is read again.
    public override void SetDouble(string key, double val)
    {
        var text = NumberText.Of(val);
        var isExact = NumberText.TryParse(text, NumberStyles.Float, out double read) && read.Equals(val);
        SetString(key, isExact ? text : val.ToString("G17", CultureInfo.InvariantCulture));
    }

    public override bool HasKey(string key) => IsKey(key) && Store.HasKey(key);

    public override void DeleteKey(string key) => Change(key, () => Store.DeleteKey(key));

    /// <summary>Clears the engine's whole store, including values that others have written.</summary>
    public override void DeleteAll()
    {
        Store.DeleteAll();
        mIsChanged = true;
    }

    /// <summary>Saves the store. If that fails, <see cref="IsChanged"/> stays true until a later save.</summary>
    public override void Save() => TrySave();

    public override bool TrySave()
    {
        mIsChanged = false;   // set before saving, because other threads may set values meanwhile
        var isSaved = Store.Save();
        if (!isSaved) mIsChanged = true;
        return isSaved;
    }

    void Change(string key, Action change)
    {
        if (!IsKey(key)) return;

        change();
        mIsChanged = true;
    }

    static bool IsKey(string key) => Preconditions.NotNullOrEmpty(key);
}
