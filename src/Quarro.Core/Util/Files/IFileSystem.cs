namespace Quarro.Core.Util;

/// <summary>Access to files and directories, on the device or in memory. Errors throw exceptions like those of .NET's own file classes.</summary>
public interface IFileSystem
{
    IFileSystemDirectory Directory { get; }
    IFileSystemFile File { get; }
}

public interface IFileSystemDirectory
{
    string[] GetDirectories(string path);
    string[] GetFiles(string path);

    /// <summary>Creates the directory and all missing parents.</summary>
    void CreateDirectory(string path);
    bool Exists(string path);
    void Delete(string path);
    void Delete(string path, bool recursive);
    void Move(string sourceDirName, string destDirName);
}

public interface IFileSystemFile
{
    void WriteAllText(string path, string contents);
    void WriteAllBytes(string path, byte[] bytes);
    string ReadAllText(string path);
    byte[] ReadAllBytes(string path);
    bool Exists(string path);
    void Move(string sourceFileName, string destFileName);
    void Delete(string path);
    Stream FileStream(string path, FileMode mode);
}
