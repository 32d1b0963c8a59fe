/*
 * Checks that the file system in memory can stand in for the one on disk, which exceptions it
 * throws for invalid calls, and how FileUtil walks a folder. xUnit builds a new instance of the
 * class for each test, so each gets its own temporary folder and its own empty file system, and
 * Dispose removes the folder from the disk.
 */
using System.Text.RegularExpressions;
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Util;

public sealed class FileSystemTests : IDisposable
{
    readonly DirectoryInfo folder = Directory.CreateTempSubdirectory();
    readonly FileSystemInMemory memory = new();

    public void Dispose() => folder.Delete(recursive: true);

    /// <summary>Returns a path with the separators of this platform, which the file system in memory needs.</summary>
    static string Native(string path) => path.Replace('/', Path.DirectorySeparatorChar);

    [Theory, InlineData(true), InlineData(false)]
    public void The_file_systems_on_disk_and_in_memory_behave_alike(bool inMemory)
    {
        IFileSystem system = inMemory ? memory : new FileSystem();
        var root = inMemory ? Native("/") : folder.FullName;
        // Makes absolute paths for either system, so the steps below are the same for both.
        string At(string path) => Path.Combine(root, Native(path));

        // Also creates the missing parent "a".
        system.Directory.CreateDirectory(At("a/b"));
        system.File.WriteAllText(At("a/x.txt"), "é");
        Assert.Equal([At("a/b")], system.Directory.GetDirectories(At("a")));
        Assert.Equal([At("a/x.txt")], system.Directory.GetFiles(At("a")));
        // The letter é takes two bytes in UTF-8, and there is no byte order mark before them.
        Assert.Equal([0xC3, 0xA9], system.File.ReadAllBytes(At("a/x.txt")));

        system.File.Move(At("a/x.txt"), At("a/b/y.txt"));
        // Moving a folder takes its contents along: x.txt has become a/b/y.txt and is now c/y.txt.
        system.Directory.Move(At("a/b"), At("c"));
        Assert.Equal((false, true), (system.Directory.Exists(At("a/b")), system.File.Exists(At("c/y.txt"))));
        // ThrowsAny also accepts derived types. The two systems agree on IOException but not
        // always on the exact type: for a missing source file the one in memory throws a
        // FileLoadException, the one on disk a FileNotFoundException.
        Assert.ThrowsAny<IOException>(() => system.Directory.Delete(At("c")));
        Assert.ThrowsAny<IOException>(() => system.Directory.Move(At("c"), At("c/d")));
        Assert.ThrowsAny<IOException>(() => system.File.Move(At("none"), At("d")));
        // The refused calls above must have left the file where it was.
        Assert.True(system.File.Exists(At("c/y.txt")));

        // The stream has to be closed before the file is opened again, so that the byte has been
        // written and the file is free.
        using (var stream = system.File.FileStream(At("z"), FileMode.Create)) stream.WriteByte(7);
        using (var stream = system.File.FileStream(At("z"), FileMode.Open)) Assert.Equal(7, stream.ReadByte());
        system.File.Delete(At("z"));
        // Deleting a file that is already gone is no error.
        system.File.Delete(At("z"));
        system.Directory.Delete(At("c"), recursive: true);
        // The folder "a" still exists, but GetFiles does not list folders.
        Assert.Empty(system.Directory.GetFiles(root));
    }

    /// <summary>
    /// Each row holds the exact exception type, the start of its message and the call that must
    /// fail. The calls rely on the folders "full" and "empty" and on the file "full/file", which
    /// the test creates first.
    /// </summary>
    public static TheoryData<Type, string, Action<IFileSystem>> Refusals => new()
    {
        { typeof(DirectoryNotFoundException), "", files => files.File.ReadAllText("none") },
        { typeof(DirectoryNotFoundException), "", files => files.File.WriteAllText(Native("none/file"), "") },
        { typeof(DirectoryNotFoundException), "", files => files.Directory.Delete("none") },
        { typeof(DirectoryNotFoundException), "The specified path is not found or is invalid", files => files.Directory.GetFiles("none") },
        { typeof(DirectoryNotFoundException), "The path specified by sourceDirName is invalid", files => files.Directory.Move("none", "new") },
        { typeof(DirectoryNotFoundException), "The path specified by sourceDirName is invalid", files => files.Directory.Move("full", Native("none/new")) },
        { typeof(IOException), "destDirName already exists.", files => files.Directory.Move("full", "empty") },
        { typeof(IOException), "The directory specified by path is a file", files => files.Directory.Exists(Native("full/file")) },
        { typeof(IOException), "The directory specified by path is not empty.", files => files.Directory.Delete("full") },
        { typeof(IOException), "A file with the same name and location", files => files.Directory.Delete(Native("full/file")) },
        { typeof(IOException), "destFileName already exists.", files => files.File.Move(Native("full/file"), Native("full/file")) },
        { typeof(FileLoadException), "sourceFileName was not found.", files => files.File.Move("none", "new") },
        { typeof(UnauthorizedAccessException), "path specified a directory.", files => files.File.ReadAllBytes("full") },
        { typeof(UnauthorizedAccessException), "path specified a directory.", files => files.File.Delete("full") },
        { typeof(UnauthorizedAccessException), "", files => files.File.Move(Native("full/file"), "empty") },
        { typeof(NotImplementedException), "", files => files.File.FileStream(Native("full/file"), FileMode.Append) },
    };

    /// <summary>
    /// The rows contain delegates, which xUnit cannot store as text when it lists the tests, so
    /// they are read when the test runs.
    /// </summary>
    [Theory, MemberData(nameof(Refusals), DisableDiscoveryEnumeration = true)]
    public void Invalid_operations_on_the_in_memory_file_system_throw_and_change_nothing(Type kind, string message, Action<IFileSystem> act)
    {
        memory.Directory.CreateDirectory("full");
        memory.Directory.CreateDirectory("empty");
        memory.File.WriteAllText(Native("full/file"), "text");
        // Assert.Throws wants exactly this type. A DirectoryNotFoundException would fail a row
        // that names IOException, although it is derived from it.
        Assert.StartsWith(message, Assert.Throws(kind, () => act(memory)).Message);
        Assert.Equal("text", memory.File.ReadAllText(Native("full/file")));
        // A folder does not count as an existing file.
        Assert.False(memory.File.Exists("full"));
    }

    [Fact]
    public void Two_in_memory_file_systems_can_share_files_and_have_different_current_directories()
    {
        // Holds the shared tree of files. Each system adds only its own current directory, so "a"
        // in one is "/home/a" in the other.
        var root = new Dictionary<string, object>();
        new FileSystemInMemory(root).Directory.CreateDirectory("home");
        var home = new FileSystemInMemory(root, Native("/home"));
        home.File.WriteAllText("a", "text");
        // An empty path means the current directory, and the results are absolute paths.
        Assert.Equal([Native("/home/a")], home.Directory.GetFiles(""));
        Assert.Equal("text", new FileSystemInMemory(root).File.ReadAllText(Native("/home/a")));
    }

    [Fact]
    public void RecurseFiles_visits_the_matching_files_until_the_action_throws()
    {
        // Must exist before the loop, which writes a file into it.
        folder.CreateSubdirectory("sub");
        foreach (var name in new[] { "a.txt", "b.log", "sub/c.txt" }) File.WriteAllText(Path.Combine(folder.FullName, name), "");

        var seen = new List<string>();
        FileUtil.RecurseFiles(folder.FullName, new Regex(@"\.txt$"), file => seen.Add(Path.GetFileName(file))).AssertSuccess();
        // b.log does not match the pattern, and the files of a folder come before those of its
        // subfolders.
        Assert.Equal(["a.txt", "c.txt"], seen);

        var calls = 0;
        // Without a pattern all three files would match, but the first exception ends the walk
        // after one call. It comes back inside the result instead of being thrown.
        var failed = FileUtil.RecurseFiles(folder.FullName, null, _ => { calls++; throw new InvalidOperationException(); });
        Assert.Equal((1, "Could not recurse files."), (calls, failed.ErrorValue));
        Assert.IsType<InvalidOperationException>(failed.ErrorInfo!.Exception);
    }
}
