/*
 * Checks two preference stores, one in memory and one backed by the engine's Preferences, against
 * the same rules for reading, overwriting, deleting and saving. Two theories take their stores
 * from Stores, while the facts cover logging of unreadable values, a failed save and a store that
 * lacks methods for doubles and booleans. VesselPreferences writes through to the static
 * Preferences.Current, so what one test stores there can be visible to another, and a test that
 * replaces Current has to put it back.
 */
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Vessel;

namespace Quarro.Core.Tests.Util;

public class PreferencesTests
{
    /// <summary>
    /// Builds new stores on every read, yet a new VesselPreferences still works on whatever
    /// Preferences.Current holds.
    /// </summary>
    public static TheoryData<PreferencesBase> Stores => [new InMemoryPreferences(), new VesselPreferences()];

    /// <summary>
    /// Discovery does not enumerate the data, so the stores are created when the theory runs and
    /// need not be serializable.
    /// </summary>
    [Theory, MemberData(nameof(Stores), DisableDiscoveryEnumeration = true)]
    public void Stored_values_are_read_back_unchanged(PreferencesBase store)
    {
        // A missing key gives "", 0 or false unless the caller passes a default, which then comes
        // back as it is.
        Assert.Equal(("", 0, false, true), (store.GetString("none"), store.GetInt("none"), store.GetBool("none"), store.GetBool("none", true)));
        Assert.Equal((5L, 0.5), (store.GetLong("none", 5), store.GetDouble("none", 0.5)));

        // long.MaxValue - 1 has no exact double, so a store that kept longs as doubles would fail
        // here. In the same way 0.1 and 1.0 / 3 would not survive being kept as floats.
        store.SetLong("long", long.MaxValue - 1);
        store.SetDouble("tenth", 0.1);
        store.SetDouble("third", 1.0 / 3);
        store.SetBool("truth", true);
        store.SetFloat("float", 0.1f);
        Assert.True(store.IsChanged);
        Assert.Equal((long.MaxValue - 1, 0.1, 1.0 / 3), (store.GetLong("long"), store.GetDouble("tenth", 5), store.GetDouble("third")));
        Assert.Equal((true, 0.1f), (store.GetBool("truth"), store.GetFloat("float")));

        store.Save();
        Assert.False(store.IsChanged);
        // Deleting counts as a change, so IsChanged turns true again right after the save had
        // cleared it.
        store.DeleteKey("long");
        Assert.True(store.IsChanged && !store.HasKey("long") && store.HasKey("tenth"));
        store.DeleteAll();
        Assert.False(store.HasKey("tenth"));
    }

    [Theory, MemberData(nameof(Stores), DisableDiscoveryEnumeration = true)]
    public void A_key_holds_one_value_whatever_its_type(PreferencesBase store)
    {
        store.SetInt("key", 1);
        store.SetInt("key", 2);
        Assert.Equal(2, store.GetInt("key"));
        // The string replaces the number under the same key, so reading an int now gives the
        // default 0 and not the earlier 2.
        store.SetString("key", "x");
        Assert.Equal(("x", 0), (store.GetString("key"), store.GetInt("key")));
    }

    [Fact]
    public void VesselPreferences_logs_values_that_it_cannot_read()
    {
        using var log = new CapturedLog();
        var store = new VesselPreferences();
        store.SetString("letters", "abc");
        // Twenty digits exceed long.MaxValue, which has 19, so this text is numeric but overflows
        // and the default 8 is returned.
        store.SetString("huge", "99999999999999999999");
        Assert.Equal((7, 8), (store.GetLong("letters", 7), store.GetLong("huge", 8)));
        Assert.StartsWith("FormatException: ", log.Messages.First());

        // An empty key is not stored, and the call does not throw. More than two log lines must
        // exist by then, so one line for each of the two failed reads would not be enough.
        store.SetInt("", 1);
        Assert.False(store.HasKey(""));
        Assert.True(log.Lines.Count > 2);
        // A boolean is kept as an int, so true can be read from the engine's preferences as 1.
        store.SetBool("truth", true);
        Assert.Equal(1, Preferences.Current.GetInt("truth"));
    }

    [Fact]
    public void IsChanged_stays_true_after_a_failed_save()
    {
        var (before, folder) = (Preferences.Current, Directory.CreateTempSubdirectory());
        try
        {
            var file = Path.Combine(folder.FullName, "preferences.json");
            Preferences.Current = new(file, static _ => { });
            // A folder that has the name of the preferences file makes the save fail. Save does
            // not throw, so IsChanged is how the caller learns that the data is still unsaved, and
            // a second Save succeeds once the folder is gone.
            Directory.CreateDirectory(file);
            var store = new VesselPreferences();
            store.SetInt("a", 1);
            store.Save();
            Assert.True(store.IsChanged);

            Directory.Delete(file);
            store.Save();
            Assert.False(store.IsChanged);
        }
        finally
        {
            // Current is static, so it is restored even if an assertion fails; otherwise later
            // tests would use a file in a deleted folder.
            Preferences.Current = before;
            folder.Delete(recursive: true);
        }
    }

    [Fact]
    public void A_store_without_methods_for_doubles_and_booleans_converts_them_and_logs_it()
    {
        using var log = new CapturedLog();
        PreferencesBase store = new Plain();
        // Two writes and two reads fall back to the base class and log one line apiece, which
        // makes the four lines expected below. The value 0.5 is exact as a float too, so a
        // narrower conversion would not change it.
        store.SetDouble("d", 0.5);
        store.SetBool("b", true);
        Assert.Equal((0.5, true), (store.GetDouble("d"), store.GetBool("b")));
        Assert.Equal(4, log.Lines.Count);
        Assert.Contains(log.Messages, message => message.EndsWith("Plain: please implement GetBool(string key, bool defaultVal = false) method.", StringComparison.Ordinal));
    }

    /// <summary>
    /// Passes its overrides on to an in-memory store and leaves out the double and boolean methods,
    /// so that calls to those run the versions in PreferencesBase.
    /// </summary>
    sealed class Plain : PreferencesBase
    {
        readonly InMemoryPreferences kept = new();

        public override bool IsChanged => kept.IsChanged;
        public override int GetInt(string key, int defaultVal) => kept.GetInt(key, defaultVal);
        public override float GetFloat(string key, float defaultVal) => kept.GetFloat(key, defaultVal);
        public override string GetString(string key, string defaultVal) => kept.GetString(key, defaultVal);
        public override long GetLong(string key, long defaultVal) => kept.GetLong(key, defaultVal);
        public override void SetInt(string key, int val) => kept.SetInt(key, val);
        public override void SetFloat(string key, float val) => kept.SetFloat(key, val);
        public override void SetString(string key, string val) => kept.SetString(key, val);
        public override void SetLong(string key, long val) => kept.SetLong(key, val);
        public override bool HasKey(string key) => kept.HasKey(key);
        public override void DeleteKey(string key) => kept.DeleteKey(key);
        public override void DeleteAll() => kept.DeleteAll();
        public override void Save() => kept.Save();
    }
}
