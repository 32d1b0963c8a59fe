using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Qdk.Services.Common;

/// <summary>
/// Stores each batch in a file, one job per line. All file operations run in order on a background thread. Each running copy of the game
/// has a folder of its own; at the start, the files of copies that have ended are read, too.
/// </summary>
public class FileJobStorage<T> : IBatchedJobStorage<T>, IDisposable
{
    static readonly Lock lockObj = new();
    static readonly Dictionary<string, FileJobStorage<T>> instances = [];

    // Shared by all storages of one job type, since a job that one storage loads may be stored by another. The queue has no limit:
    // dropping work would lose jobs.
    static readonly SingleThreadDispatcher fileIODispatcher = new(int.MaxValue);

    /// <summary>
    /// The line from which a job was read, while <see cref="OnJobLoaded"/> is raised for that job on this thread; otherwise null. If a handler
    /// stores the job again, the receiving storage thereby recognises that the job comes from an old file.
    /// </summary>
    [ThreadStatic]
    static string? loadedLine;

    readonly ThreadDispatcherBase mainThreadDispatcher = null!;
    readonly BatcherSettings batcherSettings = null!;
    readonly BatchNumbers numbers = null!;
    readonly string path = "";
    readonly string fileName = "";
    int queued;
    bool initialized;
    bool disposed;

    // Used only on the background thread.
    readonly JobLines<T> lines = null!;
    readonly Dictionary<int, BatchFile> sentFiles = [];
    JobFolder? folder;
    BatchFile currentFile = new();
    BatchFile fileForNextStart = new();

    /// <param name="jobPath">The folder of the batch files, relative to <paramref name="path"/>.</param>
    /// <param name="fileName">The prefix of the names of the batch files.</param>
    public FileJobStorage(ThreadDispatcherBase mainThreadDispatcher, string jobPath, string path, string fileName, BatcherSettings batcherSettings, IJobSerializer<T> serializer)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(mainThreadDispatcher, "mainThreadDispatcher");
        checks.True(!string.IsNullOrEmpty(path), "!string.IsNullOrEmpty(path)");
        checks.True(!string.IsNullOrEmpty(fileName), "!string.IsNullOrEmpty(fileName)");
        checks.NotNull(batcherSettings, "batcherSettings");
        checks.NotNull(serializer, "serializer");
        if (!checks.IsSuccessful)
        {
            disposed = true;   // all later calls are refused
            return;
        }

        (this.mainThreadDispatcher, this.fileName, this.batcherSettings, lines) = (mainThreadDispatcher, fileName, batcherSettings, new(serializer));
        numbers = new(batcherSettings);
        this.path = Path.TrimEndingDirectorySeparator(Path.GetFullPath(Path.Combine(path, jobPath)));
        lock (lockObj)
        {
            if (instances.TryGetValue(this.path, out var older))
            {
                Log<FileJobStorageLog>.Warn("Creating a file job storage for {0} that already exists in memory.  Make sure you are properly disposing the FileJobStorage (e.g., through TrackPackage.Dispose or BatchedTrackServiceBase.Dispose or BatchedLogService.Dispose) before creating another instance for the same path.", this.path);
                older.Dispose();
            }
            instances[this.path] = this;
        }
    }

    public event EventHandler<JobEventArgs<T>>? OnJobLoaded;
    public event EventHandler<InsufficientJobStorageArgs<T>>? OnInsufficientJobStorage;

    public virtual bool IsDisposed => disposed;

    /// <summary>The number of jobs that wait to be written to a file.</summary>
    public int QueuedCount => Volatile.Read(ref queued);

    public virtual void Init()
    {
        if (!Preconditions.True(!initialized && !disposed, "!initialized && !disposed")) return;

        Log<FileJobStorageLog>.Trace("Initialized called.");
        initialized = true;
        fileIODispatcher.Invoke(Begin);
    }

    public virtual void Store(T jobCall)
    {
        if (!CanStore(jobCall)) return;

        Log<FileJobStorageLog>.Trace("Storing job call: {0}", jobCall);
        Interlocked.Increment(ref queued);
        var line = loadedLine;
        fileIODispatcher.Invoke(() =>
        {
            if (line is not null) lines.Remember(jobCall, line);
            WriteCalls(currentFile, areMoved: line is not null, jobCall);
        });
    }

    public virtual void Store(IEnumerable<T> jobCalls)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(jobCalls, "jobCalls");
        checks.True(initialized && !disposed, "initialized && !disposed");
        if (!checks.IsSuccessful || jobCalls.ToArray() is not { Length: > 0 } calls) return;

        Log<FileJobStorageLog>.Trace("Storing {0} job calls.", calls.Length);
        Interlocked.Add(ref queued, calls.Length);
        fileIODispatcher.Invoke(() => WriteCalls(currentFile, areMoved: true, calls));
    }

    public virtual void StoreForNextStart(T jobCall)
    {
        if (!CanStore(jobCall)) return;

        Log<FileJobStorageLog>.Trace("Storing job call for the next start: {0}", jobCall);
        Interlocked.Increment(ref queued);
        fileIODispatcher.Invoke(() =>
        {
            if (fileForNextStart.State != BatchFileState.Filling) fileForNextStart = OpenFile(NewUniqueName());
            WriteCalls(fileForNextStart, areMoved: true, jobCall);
        });
    }

    public virtual int BeginBatch()
    {
        if (!Preconditions.True(initialized && !disposed, "initialized && !disposed")) return 0;

        Log<FileJobStorageLog>.Trace("Beginning batch #{0}", numbers.Current);
        var (closed, next) = (numbers.Begin(), numbers.Current);
        fileIODispatcher.Invoke(() => SwitchToNewBatch(closed, next));
        Log<FileJobStorageLog>.Trace("Current batch switched to #{0}", next);
        return closed;
    }

    public virtual void EndBatch(int batchId)
    {
        if (!Preconditions.True(initialized && !disposed, "initialized && !disposed")) return;

        Log<FileJobStorageLog>.Trace("Ending batch #{0}", batchId);
        numbers.End(batchId);
        fileIODispatcher.Invoke(() => DeleteBatch(batchId));
    }

    /// <summary>Stops accepting jobs, and blocks until all accepted jobs are written.</summary>
    public void Dispose()
    {
        Log<FileJobStorageLog>.Trace("Disposing FileJobStorage.");
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing)
    {
        if (disposed) return;
        disposed = true;
        if (!disposing) return;

        fileIODispatcher.Invoke(End);
        fileIODispatcher.WaitToFinish();
        Log<FileJobStorageLog>.Trace("File I/O thread jobs finished.");
        lock (lockObj)
            if (instances.GetValueOrDefault(path) == this) instances.Remove(path);
    }

    bool CanStore(T jobCall)
    {
        var checks = new MultiPreconditions();
        checks.True(!EqualityComparer<T>.Default.Equals(jobCall, default), "!jobCall.Equals(default(TJob))");
        checks.True(initialized && !disposed, "initialized && !disposed");
        return checks.IsSuccessful;
    }

    // ---- On the background thread ----

    void Begin()
    {
        var leftBehind = new List<BatchFile>();
        try
        {
            folder = JobFolder.Take(path);
            DataFolder.Make(folder.Path);
            MoveOldFiles(folder, leftBehind);
            foreach (var abandoned in JobFolder.TakeAbandoned(path))
            {
                MoveOldFiles(abandoned, leftBehind);
                abandoned.DeleteIfEmpty();
            }
        }
        catch (Exception e) { OnOutputException(e, $"Error while opening the folder {path}", default); }

        currentFile = OpenFile(0);   // before old jobs are loaded, since their receivers store them again
        foreach (var file in leftBehind.OrderBy(static file => File.GetLastWriteTimeUtc(file.Path))) LoadJobs(file);
    }

    /// <summary>
    /// Moves the files that earlier runs left in a folder to the folder of this storage, under names that no batch uses, and adds them to
    /// the list.
    /// </summary>
    void MoveOldFiles(JobFolder from, List<BatchFile> files)
    {
        foreach (var path in FilesIn(from.Path))
            try
            {
                var file = new BatchFile(path);
                file.MoveTo(FileOf(NewUniqueName()));
                files.Add(file);
            }
            catch (Exception e) { Log<FileJobStorageLog>.Error(e, "Error while loading track calls from file: {0} -- skipping the file", path); }
    }

    string[] FilesIn(string directory)
    {
        Log<FileJobStorageLog>.Trace("Loading track calls from file storage.");
        try { return Directory.Exists(directory) ? Directory.GetFiles(directory, fileName + "*") : []; }
        catch (Exception e) when (IsInaccessible(e)) { Log<FileJobStorageLog>.Info(e, "Directory {0} is inaccessible to get a file list", directory); }
        catch (Exception e) { Log<FileJobStorageLog>.Error(e, "Error while getting a file list from the directory {0}", directory); }
        return [];
    }

    /// <summary>Raises <see cref="OnJobLoaded"/> for each job of a file, then deletes the file, since the receivers have stored the jobs again.</summary>
    void LoadJobs(BatchFile file)
    {
        Log<FileJobStorageLog>.Info("Loading jobs from file {0}.", file.Path);
        var read = 0;
        try
        {
            var sound = ReadLatest(file.Path, ref read).Where(line => lines.IsSound(line, file.Path)).ToList();
            var jobs = new List<(string Line, T Job)>();
            foreach (var line in sound)
                if (lines.TryRead(line, file.Path, out var job)) jobs.Add((line, job));
            Log<FileJobStorageLog>.Info("Loaded {0} calls from {1}.", sound.Count, file.Path);
            file.Finish();
            mainThreadDispatcher.Invoke(() =>
            {
                if (disposed || OnJobLoaded is null) return;   // the next start reads the file
                foreach (var (line, job) in jobs)
                {
                    loadedLine = line;
                    OnJobLoaded.SafeInvoke(Log<FileJobStorageLog>.Instance, this, new(job));
                }
                loadedLine = null;
                fileIODispatcher.Invoke(() => Delete(file));
            });
        }
        catch (Exception e)
        {
            Log<FileJobStorageLog>.Error(e, "Error while loading track calls from file: {0} -- skipping remainder of file after line #{1}", file.Path, read);
        }
    }

    /// <summary>Returns the last lines of a file, at most as many as a queue may hold.</summary>
    Queue<string> ReadLatest(string file, ref int read)
    {
        var latest = new Queue<string>();
        using (var reader = new StreamReader(new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.None)))
            for (; reader.ReadLine() is { } line; read++)
            {
                if (latest.Count >= batcherSettings.MaxQueuedJobs) latest.Dequeue();
                latest.Enqueue(line);
            }
        if (read > latest.Count) Log<FileJobStorageLog>.Info("Dropped {0} calls from {1} due to queue size limits.", read - latest.Count, file);
        return latest;
    }

    /// <param name="batchId">The number of the batch, or a name from <see cref="NewUniqueName"/>.</param>
    BatchFile OpenFile(object batchId)
    {
        var file = new BatchFile();
        if (folder is null) return file;
        try
        {
            var path = FileOf(batchId);
            Log<FileJobStorageLog>.Trace("Open file {0}", path);
            DataFolder.Make(folder.Path);
            if (File.Exists(path)) MoveAside(path);
            file.Open(path);
        }
        catch (Exception e) { OnOutputException(e, $"Error while opening stream for new batch: {batchId}", default); }
        return file;
    }

    /// <summary>Renames a file whose number is needed again although its batch has not ended, so that its jobs are kept.</summary>
    void MoveAside(string path) =>
        (sentFiles.Values.FirstOrDefault(file => file.Path == path) ?? new(path)).MoveTo(FileOf(NewUniqueName()));

    void WriteCalls(BatchFile file, bool areMoved, params T[] jobCalls)
    {
        try { file.Write(jobCalls.Select(jobCall => lines.Write(jobCall, file.Path)).OfType<string>(), areMoved); }
        catch (Exception e)
        {
            OnOutputException(e, "Could not write job to a file for backup, disabling future writes for the remainder of the batch.",
                jobCalls is [var jobCall] ? jobCall : default);
        }
        finally { Interlocked.Add(ref queued, -jobCalls.Length); }
    }

    void SwitchToNewBatch(int closed, int next)
    {
        sentFiles[closed] = currentFile;
        try { currentFile.Finish(); }
        catch (Exception e) { OnOutputException(e, $"Error closing current stream while switching to new batch: {next}", default); }
        currentFile = OpenFile(next);
    }

    void DeleteBatch(int batchId)
    {
        if (sentFiles.Remove(batchId, out var file)) Delete(file);
    }

    void Delete(BatchFile file)
    {
        Log<FileJobStorageLog>.Trace("Deleting file {0}", file.Path);
        try
        {
            if (!file.TryDelete()) Log<FileJobStorageLog>.Info("The file {0} is kept for the next start, since a job could not be written to another file.", file.Path);
        }
        catch (Exception e) when (IsInaccessible(e)) { Log<FileJobStorageLog>.Info(e, "Could not delete {0}", file.Path); }
        catch (Exception e) { Log<FileJobStorageLog>.Error(e, "Could not delete {0}", file.Path); }
    }

    void End()
    {
        if (folder is null) return;
        try
        {
            Log<FileJobStorageLog>.Trace("Closing stream {0}", currentFile.Path);
            fileForNextStart.Finish();
            currentFile.Finish();
            if (currentFile.IsEmpty) Delete(currentFile);
            folder.DeleteIfEmpty();
        }
        catch (Exception e) { Log<FileJobStorageLog>.Error(e, "Error while closing stream."); }
        folder.Dispose();
        folder = null;
    }

    void OnOutputException(Exception e, string errorText, T? jobCall) => mainThreadDispatcher.Invoke(() =>
    {
        if (IsDiskFull(e))
        {
            Log<FileJobStorageLog>.Info(e, "Disk is full. {0}", errorText);
            OnInsufficientJobStorage?.Invoke(this, new(jobCall));
        }
        else Log<FileJobStorageLog>.Error(e, errorText);
    });

    string FileOf(object batchId) => Path.Combine(folder!.Path, $"{fileName}{batchId}.txt");

    static string NewUniqueName() => $"-{Guid.NewGuid():N}";

    static bool IsInaccessible(Exception e) => e is DirectoryNotFoundException or UnauthorizedAccessException;

    /// <summary>Checks for the error codes of a full disk: 112 and 39 on Windows, 28 on other systems.</summary>
    static bool IsDiskFull(Exception e) => e is IOException && (e.HResult & 0xFFFF) is 112 or 39 or 28;
}

/// <summary>The type under whose name all file storages log, whatever their jobs.</summary>
public sealed class FileJobStorageLog;
