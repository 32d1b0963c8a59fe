using Quarro.Core.QLogger;

namespace Quarro.Core.Util;

/// <summary>What the kit asks of a store. One that knows no doubles or booleans keeps them as floats and integers, and says so.</summary>
public abstract class PreferencesBase : IPreferences
{
    /// <summary>Whether anything was written or deleted since the last <see cref="Save"/>.</summary>
    public abstract bool IsChanged { get; }

    /// <summary>Whether what is kept is out of reach at this moment. That says nothing about what there is: it may be opened later.</summary>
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
        AskFor("GetDouble(string key, double defaultVal)");
        return GetFloat(key, (float)defaultVal);
    }

    public abstract string GetString(string key, string defaultVal);

    public abstract long GetLong(string key, long defaultVal);

    public abstract void SetInt(string key, int val);

    public abstract void SetFloat(string key, float val);

    public virtual void SetDouble(string key, double val)
    {
        AskFor("SetDouble(string key, double val)");
        SetFloat(key, (float)val);
    }

    public abstract void SetString(string key, string val);

    public abstract void SetLong(string key, long val);

    public virtual bool GetBool(string key, bool defaultVal = false)
    {
        AskFor("GetBool(string key, bool defaultVal = false)");
        return GetInt(key, defaultVal ? 1 : 0) != 0;
    }

    public virtual void SetBool(string key, bool val)
    {
        AskFor("SetBool(string key, bool val)");
        SetInt(key, val ? 1 : 0);
    }

    public abstract bool HasKey(string key);

    public abstract void DeleteKey(string key);

    public abstract void DeleteAll();

    public abstract void Save();

    /// <summary>Saves, and tells whether all that was set before is kept now. <see cref="IsChanged"/> does not tell: others may have set more meanwhile.</summary>
    public virtual bool TrySave()
    {
        Save();
        return !IsChanged;
    }

    void AskFor(string method) => Log<PreferencesBase>.Warn("{0}: please implement " + method + " method.", GetType().FullName);
}
