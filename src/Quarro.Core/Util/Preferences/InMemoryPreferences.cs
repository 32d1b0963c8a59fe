using System.Collections;

namespace Quarro.Core.Util;

/// <summary>Preferences in memory, which are lost at the end of the program. A key has one value; getters of other types return their defaults.</summary>
public class InMemoryPreferences : PreferencesBase
{
    protected Dictionary<string, int> ints { get; } = [];
    protected Dictionary<string, long> longs { get; } = [];
    protected Dictionary<string, float> floats { get; } = [];
    protected Dictionary<string, double> doubles { get; } = [];
    protected Dictionary<string, string> strings { get; } = [];
    protected Dictionary<string, bool> bools { get; } = [];
    protected bool isChanged { get; set; }

    IDictionary[] Maps => field ??= [ints, longs, floats, doubles, strings, bools];

    public override bool IsChanged => isChanged;

    public override int GetInt(string key, int defaultVal) => ints.GetValueOrDefault(key, defaultVal);
    public override long GetLong(string key, long defaultVal) => longs.GetValueOrDefault(key, defaultVal);
    public override float GetFloat(string key, float defaultVal) => floats.GetValueOrDefault(key, defaultVal);
    public override double GetDouble(string key, double defaultVal) => doubles.GetValueOrDefault(key, defaultVal);
    public override string GetString(string key, string defaultVal) => strings.GetValueOrDefault(key, defaultVal);
    public override bool GetBool(string key, bool defaultVal = false) => bools.GetValueOrDefault(key, defaultVal);

    public override void SetInt(string key, int val) => Set(ints, key, val);
    public override void SetLong(string key, long val) => Set(longs, key, val);
    public override void SetFloat(string key, float val) => Set(floats, key, val);
    public override void SetDouble(string key, double val) => Set(doubles, key, val);
    public override void SetString(string key, string val) => Set(strings, key, val);
    public override void SetBool(string key, bool val) => Set(bools, key, val);

    public override bool HasKey(string key) => Maps.Any(map => map.Contains(key));

    public override void DeleteKey(string key)
    {
        foreach (var map in Maps) map.Remove(key);
        isChanged = true;
    }

    public override void DeleteAll()
    {
        foreach (var map in Maps) map.Clear();
        isChanged = true;
    }

    public override void Save() => isChanged = false;

    void Set<T>(Dictionary<string, T> map, string key, T val)
    {
        DeleteKey(key);
        map.Add(key, val);
    }
}
