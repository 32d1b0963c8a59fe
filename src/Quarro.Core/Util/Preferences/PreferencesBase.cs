using Quarro.Core.QLogger;

namespace Quarro.Core.Util;

/// <summary>The preferences that the kit needs. Stores without doubles or booleans keep them as floats and integers, and log a warning.</summary>
public abstract class PreferencesBase : IPreferences
{
    /// <summary>Whether anything was written or deleted since the last <see cref="Save"/>.</summary>
    public abstract bool IsChanged { get; }

    /// <summary>Whether the store cannot be read at present. It may contain values, and may be readable later.</summary>
    public virtual bool IsLocked => false;

    public int GetInt(string key) => GetInt(key, 0);

    public long GetLong(string key) => GetLong(key, 0);

    public float GetFloat(string key) => GetFloat(key, 0);

    public string GetString(string key) => GetString(key, "");

    public abstract int GetInt(string key, int defaultVal);

    public abstract float GetFloat(string key, float defaultVal);

    public virtual double GetDouble(string key) => GetDouble(key, 0);

    public virtual double GetDouble(string key, double defaultVal)
    {
        WarnNotImplemented("GetDouble(string key, double defaultVal)");
        return GetFloat(key, (float)defaultVal);
    }

    public abstract string GetString(string key, string defaultVal);

    public abstract long GetLong(string key, long defaultVal);

    public abstract void SetInt(string key, int val);

    public abstract void SetFloat(string key, float val);

    public virtual void SetDouble(string key, double val)
    {
        WarnNotImplemented("SetDouble(string key, double val)");
        SetFloat(key, (float)val);
    }

    public abstract void SetString(string key, string val);

    public abstract void SetLong(string key, long val);

    public virtual bool GetBool(string key, bool defaultVal = false)
    {
        WarnNotImplemented("GetBool(string key, bool defaultVal = false)");
        return GetInt(key, defaultVal ? 1 : 0) != 0;
    }

    public virtual void SetBool(string key, bool val)
    {
        WarnNotImplemented("SetBool(string key, bool val)");
        SetInt(key, val ? 1 : 0);
    }

    public abstract bool HasKey(string key);

    public abstract void DeleteKey(string key);

    public abstract void DeleteAll();

    public abstract void Save();

    /// <summary>
    /// Saves, and returns whether all values set before are stored now. <see cref="IsChanged"/> does not show that, because other threads
    /// may have set values meanwhile.
    /// </summary>
    public virtual bool TrySave()
    {
        Save();
        return !IsChanged;
    }

    void WarnNotImplemented(string method) => Log<PreferencesBase>.Warn("{0}: please implement " + method + " method.", GetType().FullName);
}
