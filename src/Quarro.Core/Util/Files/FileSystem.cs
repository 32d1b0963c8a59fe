namespace Quarro.Core.Util;

/// <summary>The file system of the device.</summary>
public sealed class FileSystem : IFileSystem
{
    public IFileSystemDirectory Directory { get; } = new FileSystemDirectory();

    public IFileSystemFile File { get; } = new FileSystemFile();

    sealed class FileSystemDirectory : IFileSystemDirectory
    {
        public string[] GetDirectories(string path) => System.IO.Directory.GetDirectories(path);
        public string[] GetFiles(string path) => System.IO.Directory.GetFiles(path);
        public void CreateDirectory(string path) => System.IO.Directory.CreateDirectory(path);
        public bool Exists(string path) => System.IO.Directory.Exists(path);
        public void Delete(string path) => System.IO.Directory.Delete(path);
        public void Delete(string path, bool recursive) => System.IO.Directory.Delete(path, recursive);
        public void Move(string sourceDirName, string destDirName) => System.IO.Directory.Move(sourceDirName, destDirName);
    }

    sealed class FileSystemFile : IFileSystemFile
    {
        public void WriteAllText(string path, string contents) => System.IO.File.WriteAllText(path, contents);
        public void WriteAllBytes(string path, byte[] bytes) => System.IO.File.WriteAllBytes(path, bytes);
        public string ReadAllText(string path) => System.IO.File.ReadAllText(path);
        public byte[] ReadAllBytes(string path) => System.IO.File.ReadAllBytes(path);
        public bool Exists(string path) => System.IO.File.Exists(path);
        public void Move(string sourceFileName, string destFileName) => System.IO.File.Move(sourceFileName, destFileName);
        public void Delete(string path) => System.IO.File.Delete(path);
        public Stream FileStream(string path, FileMode mode) => new FileStream(path, mode);
    }
}
