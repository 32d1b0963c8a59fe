using System.IO.Pipes;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using System.Text;

namespace Vessel;

/// <summary>
/// Reserves the folder in which a program keeps its files for one process. The reservation ends with the process, also when that is killed.
/// A second process can ask the first one to show its window.
/// </summary>
public sealed partial class DataFolder : IDisposable
{
    const string lockFile = "program.lock";
    const byte shown = 1, notShown = 0;

    /// <summary>Windows' constant for all processes, in place of a process id.</summary>
    const uint anyProcess = uint.MaxValue;

    const UnixFileMode userOnly = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute;

    /// <summary>How long to wait for another process that is closing. It may have to finish an upload and stop its services.</summary>
    static readonly TimeSpan longestWait = TimeSpan.FromSeconds(15);

    /// <summary>The time between two attempts to reserve the folder.</summary>
    static readonly TimeSpan retryInterval = TimeSpan.FromMilliseconds(100);

    /// <summary>How long the other process may take to answer.</summary>
    static readonly TimeSpan answerTime = TimeSpan.FromSeconds(3);

    readonly string path;
    FileStream? held;   // the open lock file; null where the file system does not support locks
    readonly CancellationTokenSource disposal = new();
    Task answering = Task.CompletedTask;
    volatile bool isListening;

    DataFolder(string path, FileStream? held)
    {
        (this.path, this.held) = (path, held);
        Made += ReserveAgain;
    }

    /// <summary>Whether a second process can reach this one.</summary>
    internal bool IsListening => isListening;

    /// <summary>
    /// Reserves a folder for this process. Creates it if necessary, makes it private and deletes temporary files. If another process has reserved it,
    /// asks that process to show its window, and returns null when it has done so. Waits for a process that is closing.
    /// </summary>
    /// <param name="wait">Waits for a time between two attempts. Null to block the thread; tests pass a method that does not wait.</param>
    /// <exception cref="UnauthorizedAccessException">The user may not read or write the folder or a file in it.</exception>
    /// <exception cref="TimeoutException">Another process has reserved the folder, but does not respond.</exception>
    public static DataFolder? Reserve(string path, Action<TimeSpan>? wait = null)
    {
        try
        {
            Make(path);
            MakePrivate(path);
        }
        catch (IOException failure)
        {
            EngineLog.Error($"The data folder cannot be created: {failure.Message}");   // the disk is full, for example
            return new(path, null);
        }

        for (var waited = TimeSpan.Zero; waited < longestWait; waited += retryInterval)
        {
            if (TryReserve(path) is { } reserved)
            {
                Check(path);
                return reserved;
            }
            var isShown = AskToShow(path);
            if (isShown == true) return null;
            if (isShown is null) waited += answerTime;
            (wait ?? Thread.Sleep)(retryInterval);
        }
        throw new TimeoutException("The program is open already, but does not respond.");
    }

    /// <summary>
    /// Starts to accept requests to show the window from processes that are started later. These wait until then, so call it soon, but after the
    /// first frame is shown: opening a pipe would delay that.
    /// </summary>
    /// <param name="show">Shows the window. Called on any thread; returns false while closing.</param>
    public void Listen(Func<bool> show) => answering = Task.Run(() => Answer(show));

    /// <summary>Raised with the path of each folder that <see cref="Make"/> has created. Folders can vanish while the program runs.</summary>
    public static event Action<string>? Made;

    /// <summary>Creates a folder and those above it, where they are missing. Only the user can read them; on Windows, the user's profile is private already.</summary>
    public static void Make(string path)
    {
        path = Path.TrimEndingDirectorySeparator(Path.GetFullPath(path));
        if (Directory.Exists(path)) return;
        if (Path.GetDirectoryName(path) is { } parent) Make(parent);
        if (OperatingSystem.IsWindows()) Directory.CreateDirectory(path);
        else Directory.CreateDirectory(path, userOnly);
        Made?.Invoke(path);
    }

    public void Dispose()
    {
        Made -= ReserveAgain;
        disposal.Cancel();
        answering.Wait(answerTime);   // the next process opens a pipe with the same name
        held?.Dispose();
    }

    /// <summary>Removes other users' access to the folder, which earlier versions allowed.</summary>
    static void MakePrivate(string path)
    {
        if (OperatingSystem.IsWindows() || File.GetUnixFileMode(path) == userOnly) return;
        try { File.SetUnixFileMode(path, userOnly); }
        catch (UnauthorizedAccessException failure) { EngineLog.Warning($"Other users' access to the data folder cannot be removed: {failure.Message}"); }   // its owner shares it
    }

    /// <summary>
    /// Deletes the temporary files that remained when a process was killed while writing. Throws an exception that names the first file or
    /// folder that the user may not open.
    /// </summary>
    static void Check(string path)
    {
        var all = new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = false, AttributesToSkip = FileAttributes.ReparsePoint };
        try
        {
            foreach (var file in Directory.GetFiles(path, "*", all))
                if (WholeFile.IsTemporary(file)) WholeFile.Delete(file);
                else if (!OperatingSystem.IsWindows()) CheckFile(file);   // on Windows, files that another program uses for a moment fail in the same way
        }
        catch (IOException failure) { EngineLog.Warning($"The data folder cannot be checked: {failure.Message}"); }
    }

    static void CheckFile(string file)
    {
        try { File.OpenHandle(file, FileMode.Open, FileAccess.ReadWrite, FileShare.ReadWrite | FileShare.Delete).Dispose(); }
        catch (IOException) { }   // in use or deleted
    }

    // ---- Reserving ----

    /// <summary>Locks the folder. Returns null if another process has locked it.</summary>
    static DataFolder? TryReserve(string path)
    {
        try { return new(path, Lock(path)); }
        catch (IOException failure) when (FileLocks.IsHeld(failure)) { return null; }
        catch (IOException failure)
        {
            EngineLog.Warning($"The data folder cannot be locked: {failure.Message}");
            return new(path, null);
        }
    }

    static FileStream Lock(string path) => new(Path.Combine(path, lockFile), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);

    /// <summary>Locks the folder again after it was deleted and created anew: the lock file was deleted with it.</summary>
    void ReserveAgain(string made)
    {
        if (made != Path.TrimEndingDirectorySeparator(Path.GetFullPath(path))) return;
        try { (held, var old) = (Lock(path), held); old?.Dispose(); }
        catch (IOException failure) { EngineLog.Warning($"The new data folder cannot be locked: {failure.Message}"); }
    }

    // ---- Between two processes ----

    /// <summary>Returns the name of the pipe on which the process that has reserved the folder answers.</summary>
    static string ChannelOf(string path) => "vessel-" + Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(Path.GetFullPath(path))))[..24];

    /// <summary>Answers each process that connects to the pipe with one byte, which says whether the window is shown.</summary>
    async Task Answer(Func<bool> show)
    {
        try
        {
            var channel = ChannelOf(path);
            while (true)
            {
                using var pipe = new NamedPipeServerStream(channel, PipeDirection.Out, 1, PipeTransmissionMode.Byte, PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly);
                isListening = true;
                await pipe.WaitForConnectionAsync(disposal.Token).ConfigureAwait(false);
                try { await pipe.WriteAsync(new[] { show() ? shown : notShown }, disposal.Token).ConfigureAwait(false); }
                catch (IOException) { }   // the other process has stopped waiting
            }
        }
        catch (OperationCanceledException) { }
        catch (Exception failure)   // the name of the pipe is in use, for example
        {
            EngineLog.Warning($"A second start of the program cannot contact this process: {failure.Message}");
        }
    }

    /// <summary>Asks the process that has reserved the folder to show its window. Returns whether it does; null if it has not answered in time.</summary>
    static bool? AskToShow(string path)
    {
        try
        {
            using var pipe = new NamedPipeClientStream(".", ChannelOf(path), PipeDirection.In, PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly);
            using var limit = new CancellationTokenSource(answerTime);
            if (OperatingSystem.IsWindows()) AllowSetForegroundWindow(anyProcess);   // Windows lets only the program that the player has just started come to the front
            Connect(pipe).WaitAsync(limit.Token).GetAwaiter().GetResult();
            var answer = new byte[1];
            return pipe.ReadAsync(answer, limit.Token).AsTask().GetAwaiter().GetResult() == 1 && answer[0] == shown;
        }
        catch (OperationCanceledException) { return null; }
        catch (Exception failure) when (failure is TimeoutException or IOException or SocketException or UnauthorizedAccessException) { return false; }   // the other process is about to end, or does not listen yet
    }

    /// <summary>
    /// Connects on a thread of its own. If another user has created a pipe with this name and accepts no connections, that blocks for ever: neither a
    /// time limit nor a cancellation ends it.
    /// </summary>
    static Task Connect(NamedPipeClientStream pipe) => Task.Factory.StartNew(() => pipe.Connect(TimeSpan.Zero), TaskCreationOptions.LongRunning);

    [LibraryImport("user32")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool AllowSetForegroundWindow(uint process);
}
