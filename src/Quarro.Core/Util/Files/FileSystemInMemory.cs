using System.Text;
using Entries = System.Collections.Generic.Dictionary<string, object>;

namespace Quarro.Core.Util;

/// <summary>
/// A file system in memory. A directory is a dictionary from names to entries, which are directories or the byte arrays of files. Arrays
/// are not copied when a file is written or read.
/// </summary>
public sealed class FileSystemInMemory : IFileSystem
{
    public static readonly string Separator = Path.DirectorySeparatorChar.ToString();

    /// <param name="root">The root directory, which the caller may keep and change; null for a new one.</param>
    /// <param name="cwd">The directory to which paths are relative; null for the root.</param>
    public FileSystemInMemory(Entries? root = null, string? cwd = null)
    {
        var state = new State(root ?? [], cwd ?? Separator);
        Directory = new FileSystemDirectoryInMemory(state);
        File = new FileSystemFileInMemory(state);
    }

    public IFileSystemDirectory Directory { get; }

    public IFileSystemFile File { get; }

    sealed class State(Entries root, string cwd)
    {
        public string Absolute(string path) => Path.Combine(cwd, path);

        public string[] Split(string path) => Absolute(path).Split(Separator, StringSplitOptions.RemoveEmptyEntries);

        public Entries? Find(string path) => Walk(Split(path), create: false);

        public Entries? Walk(ReadOnlySpan<string> names, bool create)
        {
            var directory = root;
            foreach (var name in names)
            {
                if (!directory.TryGetValue(name, out var entry))
                {
                    if (!create) return null;
                    directory.Add(name, entry = new Entries());
                }
                directory = entry as Entries ?? throw new IOException("The directory specified by path is a file");
            }
            return directory;
        }

        /// <summary>Returns the directory that contains an entry, or would contain it, and the name of the entry.</summary>
        public (Entries Parent, string Name) Locate(string path, string error = "A part of the path does not exist.") =>
            Split(path) is [.. var parents, var name] && Walk(parents, create: false) is { } parent
                ? (parent, name)
                : throw new DirectoryNotFoundException(error);
    }

    sealed class FileSystemDirectoryInMemory(State state) : IFileSystemDirectory
    {
        public string[] GetDirectories(string path) => List<Entries>(path, path);

        public string[] GetFiles(string path) => List<byte[]>(path, state.Absolute(path));

        public void CreateDirectory(string path) => state.Walk(state.Split(path), create: true);

        public bool Exists(string path) => state.Find(path) is not null;

        public void Delete(string path) => Delete(path, false);

        public void Delete(string path, bool recursive)
        {
            var (parent, name) = state.Locate(path);
            switch (parent.GetValueOrDefault(name))
            {
                case null: throw new DirectoryNotFoundException();
                case byte[]: throw new IOException("A file with the same name and location specified by path exists.");
                case Entries { Count: > 0 } when !recursive: throw new IOException("The directory specified by path is not empty.");
                default: parent.Remove(name); break;
            }
        }

        public void Move(string sourceDirName, string destDirName)
        {
            const string invalidPath = "The path specified by sourceDirName is invalid (for example, it is on an unmapped drive)";
            if (state.Find(sourceDirName) is not { } directory) throw new DirectoryNotFoundException(invalidPath + ".");
            if (Exists(destDirName)) throw new IOException("destDirName already exists. See the Note in the Remarks section.");
            if (state.Split(destDirName).AsSpan().StartsWith(state.Split(sourceDirName)))
                throw new IOException("A directory cannot be moved into itself.");

            var (parent, name) = state.Locate(destDirName, invalidPath);
            parent.Add(name, directory);
            Delete(sourceDirName, true);
        }

        string[] List<T>(string path, string prefix)
        {
            var directory = state.Find(path)
                ?? throw new DirectoryNotFoundException("The specified path is not found or is invalid (for example, it is on an unmapped drive).");
            return [.. directory.Where(static entry => entry.Value is T).Select(entry => Path.Combine(prefix, entry.Key))];
        }
    }

    sealed class FileSystemFileInMemory(State state) : IFileSystemFile
    {
        public void WriteAllText(string path, string contents) => WriteAllBytes(path, Encoding.UTF8.GetBytes(contents));

        public void WriteAllBytes(string path, byte[] bytes)
        {
            var (parent, name) = state.Locate(path);
            if (parent.GetValueOrDefault(name) is Entries) throw new UnauthorizedAccessException();

            parent[name] = bytes;
        }

        public string ReadAllText(string path) => Encoding.UTF8.GetString(ReadAllBytes(path));

        public byte[] ReadAllBytes(string path)
        {
            var (parent, name) = state.Locate(path);
            return parent.GetValueOrDefault(name) switch
            {
                null => throw new DirectoryNotFoundException(),
                byte[] bytes => bytes,
                _ => throw new UnauthorizedAccessException("path specified a directory."),
            };
        }

        public bool Exists(string path)
        {
            try { return ReadAllBytes(path) is not null; }
            catch (Exception) { return false; }
        }

        public void Move(string sourceFileName, string destFileName)
        {
            if (!Exists(sourceFileName)) throw new FileLoadException("sourceFileName was not found.");
            if (Exists(destFileName)) throw new IOException("destFileName already exists.");

            WriteAllBytes(destFileName, ReadAllBytes(sourceFileName));   // first, so that the file survives when this fails
            Delete(sourceFileName);
        }

        public void Delete(string path)
        {
            var (parent, name) = state.Locate(path);
            if (parent.GetValueOrDefault(name) is Entries) throw new UnauthorizedAccessException("path specified a directory.");

            parent.Remove(name);
        }

        public Stream FileStream(string path, FileMode mode) => mode switch
        {
            FileMode.Open => new MemoryStream(ReadAllBytes(path), writable: false),
            FileMode.Create => new NewFile(bytes => WriteAllBytes(path, bytes)),
            _ => throw new NotImplementedException(),
        };
    }

    /// <summary>A stream whose content is stored as a file when it is disposed.</summary>
    sealed class NewFile(Action<byte[]> store) : MemoryStream
    {
        protected override void Dispose(bool disposing)
        {
            var isFirst = CanWrite;
            base.Dispose(disposing);
            if (disposing && isFirst) store(ToArray());
        }
    }
}
