/*
 * Saves preferences to a real file in a temporary folder and reads them back with new Preferences
 * objects, as at the next start. In between, tests damage, delete or lock the files. The second
 * argument of the constructor takes the place of waiting, so a test can count the waits or release
 * a lock during one. Each test has its own folder, which Dispose deletes.
 */
using System.Globalization;

namespace Vessel.Tests;

public sealed class PreferencesTests : IDisposable
{
    readonly DirectoryInfo folder = Directory.CreateTempSubdirectory();

    /// <summary>
    /// The folder "new" does not exist at first, so saving has to create it. The property hides the
    /// class of the same name, which is therefore written with its namespace.
    /// </summary>
    string File => Path.Combine(folder.FullName, "new", "preferences.json");

    public void Dispose() => folder.Delete(recursive: true);

    [Fact]
    public void Saved_values_are_available_at_the_next_start()
    {
        var store = new Preferences(File);
        store.SetInt("int", int.MinValue);
        store.SetFloat("float", 0.1f);
        store.SetFloat("whole", 1);
        store.SetString("text", "ünlü \"kelime\"\n");
        // Half of a surrogate pair has no form in UTF-8, so it comes back as the replacement
        // character U+FFFD.
        store.SetString("half an emoji", "a\ud83d");
        store.SetString("gone", "");
        store.DeleteKey("gone");
        store.Save();
        // Comes after Save, so the next start must not see it.
        store.SetInt("int", 0);

        var next = new Preferences(File);
        Assert.Equal((int.MinValue, 0.1f, 1f, "ünlü \"kelime\"\n"), (next.GetInt("int"), next.GetFloat("float"), next.GetFloat("whole"), next.GetString("text")));
        Assert.Equal("a\ufffd", next.GetString("half an emoji"));
        Assert.False(next.HasKey("gone"));
        Assert.Equal((7, "other"), (next.GetInt("text", 7), next.GetString("int", "other")));
        if (!OperatingSystem.IsWindows()) Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, System.IO.File.GetUnixFileMode(File));
    }

    [Theory, InlineData("{\"ints\":{\"a\":"), InlineData("{\"ints\":{\"a\":\"x\"}}"), InlineData("{\"floats\":{\"a\":null}}"), InlineData("[]"), InlineData("")]
    public void An_unreadable_file_is_set_aside(string content)
    {
        CultureInfo.CurrentCulture = new("ar-SA");   // has another calendar
        Directory.CreateDirectory(Path.GetDirectoryName(File)!);
        System.IO.File.WriteAllText(File, content);
        var store = new Preferences(File);
        Assert.False(store.HasKey("a"));
        store.Save();
        // The file name has to contain a Gregorian year. The calendar of the culture set above
        // would give one that begins with 14.
        Assert.Contains(folder.GetFiles("*.unreadable-20*", SearchOption.AllDirectories), aside => System.IO.File.ReadAllText(aside.FullName) == content);
    }

    [Theory, InlineData(null), InlineData("{\"ints\":{\"a\":")]
    public void The_second_file_is_read_when_the_first_one_is_missing_or_damaged(string? damage)
    {
        SaveValue(5);
        if (damage is null) System.IO.File.Delete(File);
        else System.IO.File.WriteAllText(File, damage);
        var store = new Preferences(File);
        Assert.Equal(5, store.GetInt("a"));

        store.DeleteAll();
        store.Save();
        // With the first file gone, the second one is read, which shows whether Save has emptied
        // that too.
        System.IO.File.Delete(File);
        Assert.False(new Preferences(File).HasKey("a"));
    }

    [Fact]
    public void A_file_that_another_program_locks_briefly_is_read_and_written_after_a_wait()
    {
        SaveValue(1);
        var scanner = LockFile(File);
        var store = new Preferences(File, _ => scanner.Dispose());
        Assert.Equal(1, store.GetInt("a"));

        // The lambda above captures the variable and not its value, so the next wait releases this
        // new lock.
        scanner = LockFile(WholeFile.TemporaryName(File));
        store.SetInt("a", 2);
        Assert.True(store.Save());
        Assert.Equal(2, new Preferences(File).GetInt("a"));
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_file_that_could_not_be_opened_is_not_overwritten_before_it_has_been_read(bool opensBySaving)
    {
        SaveValue(1);
        var waited = TimeSpan.Zero;
        Preferences store;
        using (LockFile(File))
        {
            store = new(File, time => waited += time);
            Assert.InRange(waited.TotalSeconds, 1, 10);
            store.SetInt("a", 2);
            store.SetInt("b", 2);
            // The values in the file are still unknown, and writing now would lose them.
            Assert.False(store.Save());
        }
        Assert.Equal(1, new Preferences(File).GetInt("a"));

        Assert.True(opensBySaving ? store.Save() : store.TryOpen());
        // The file's value wins over one that was set before it could be read, hence 1 for "a".
        // The file has no "b", so that keeps its 2.
        Assert.Equal((1, 2), (store.GetInt("a"), store.GetInt("b")));
        Assert.True(store.Save());
        Assert.Equal(2, new Preferences(File).GetInt("b"));
    }

    [Fact]
    public void A_path_where_no_file_can_exist_fails_without_a_wait()
    {
        System.IO.File.WriteAllText(folder.FullName + "/wall", "");
        // "wall" is a file, so no path can lead through it, and waiting could not change that.
        var store = new Preferences(folder.FullName + "/wall/preferences.json", _ => Assert.Fail("It waits."));
        Assert.False(store.Save());
    }

    [Fact]
    public void A_failed_save_returns_false_and_only_the_first_one_waits()
    {
        SaveValue(1);
        var waits = 0;
        var store = new Preferences(File, _ => waits++);
        store.SetInt("a", 2);
        using (LockFile(WholeFile.TemporaryName(File)))
        {
            Assert.False(store.Save());
            var first = waits;
            Assert.False(store.Save());
            Assert.Equal((true, first), (first > 0, waits));
        }
        Assert.True(store.Save());
        Assert.Equal(2, new Preferences(File).GetInt("a"));
    }

    [Fact]
    public void If_only_the_second_file_cannot_be_written_the_values_are_saved()
    {
        SaveValue(1);
        var copy = Path.Combine(Path.GetDirectoryName(File)!, "preferences-copy.json");
        System.IO.File.Delete(copy);
        // A folder with the name of the second file keeps that file from being written.
        Directory.CreateDirectory(copy);
        var store = new Preferences(File);
        store.SetInt("a", 2);
        Assert.Equal((true, null), (store.Save(), store.SaveFailure));
        Assert.Equal(2, new Preferences(File).GetInt("a"));

        Directory.Delete(copy);
        // Has to write the second file although no value has changed since the last save.
        Assert.True(store.Save());
        System.IO.File.Delete(File);
        Assert.Equal(2, new Preferences(File).GetInt("a"));
    }

    [Fact]
    public void Threads_may_write_and_save_at_the_same_time()
    {
        var store = new Preferences(File);
        Parallel.For(0, 200, i =>
        {
            store.SetInt($"key {i}", i);
            if (i % 20 == 0) store.Save();
        });
        // Keys may still be set after the last of the ten saves in the loop.
        store.Save();
        var next = new Preferences(File);
        Assert.All(Enumerable.Range(0, 200), i => Assert.Equal(i, next.GetInt($"key {i}")));
    }

    void SaveValue(int value)
    {
        var store = new Preferences(File);
        store.SetInt("a", value);
        Assert.True(store.Save());
    }

    /// <summary>
    /// FileShare.None shuts out other openings until the stream is disposed. The file is created if
    /// it is missing, as a temporary one may not exist yet.
    /// </summary>
    static FileStream LockFile(string file) => new(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
}
