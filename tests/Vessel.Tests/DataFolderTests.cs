namespace Vessel.Tests;

public sealed class DataFolderTests : IDisposable
{
    readonly DirectoryInfo parent = Directory.CreateTempSubdirectory();

    string Folder => Path.Combine(parent.FullName, "game");

    public void Dispose() => parent.Delete(recursive: true);

    [Fact]
    public void A_second_start_shows_the_window_of_the_first()
    {
        var shows = 0;
        using (var first = DataFolder.Reserve(Folder)!)
        {
            first.Listen(() => ++shows > 0);
            SpinWait.SpinUntil(() => first.IsListening);
            Assert.Null(DataFolder.Reserve(Folder, static _ => { }));
            Assert.Equal(1, shows);
        }
        using var next = DataFolder.Reserve(Folder, static _ => Assert.Fail("It waits."));
        Assert.NotNull(next);
    }

    [Fact]
    public void A_second_start_waits_for_a_process_that_is_closing()
    {
        var first = DataFolder.Reserve(Folder)!;
        using var second = DataFolder.Reserve(Folder, _ => first.Dispose());
        Assert.NotNull(second);
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_second_start_gives_up_when_the_window_never_shows(bool fails)
    {
        using var first = DataFolder.Reserve(Folder)!;
        first.Listen(() => fails ? throw new InvalidOperationException("There is no window.") : false);
        SpinWait.SpinUntil(() => first.IsListening);
        Assert.Throws<TimeoutException>(() => DataFolder.Reserve(Folder, static _ => { }));
    }

    [Fact]
    public void A_start_makes_the_folder_private_and_deletes_temporary_files()
    {
        var files = Path.Combine(Directory.CreateDirectory(Path.Combine(Folder, "backend")).FullName);
        string[] temporary = [WholeFile.TemporaryName(Path.Combine(Folder, "preferences.json")), Path.Combine(Folder, "store.json.new"), Path.Combine(files, $"access.key.{Guid.NewGuid():N}")];
        string[] kept = [Path.Combine(Folder, "preferences.json"), Path.Combine(files, "access.key"), Path.Combine(Folder, "preferences.json.unreadable-20260101000000")];
        foreach (var file in temporary.Concat(kept)) File.WriteAllText(file, "");

        using var reserved = DataFolder.Reserve(Folder);
        Assert.DoesNotContain(temporary, File.Exists);
        Assert.All(kept, static file => Assert.True(File.Exists(file)));
        if (!OperatingSystem.IsWindows()) Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute, File.GetUnixFileMode(Folder));
    }

    [Fact]
    public void A_write_that_fails_leaves_the_old_file_and_nothing_beside_it()
    {
        var file = Path.Combine(Folder, "a");
        WholeFile.Replace(file, "old");
        Assert.Throws<IOException>(() => WholeFile.Replace(file, static _ => throw new IOException("The disk is full.")));
        WholeFile.Create(file, static _ => { });
        Assert.Equal("old", File.ReadAllText(file));
        Assert.Equal([file], Directory.GetFiles(Folder));
    }
}
