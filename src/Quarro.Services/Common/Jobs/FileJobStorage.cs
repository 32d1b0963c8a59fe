using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>Keeps each batch in a file, a job a line. All work on files is done in the background, in order.</summary>
public class FileJobStorage<T> : IBatchedJobStorage<T>, IDisposable
{
    const int checkedLength = 32;

    static readonly Lock lockObj = new();
    static readonly Dictionary<string, FileJobStorage<T>> instances = [];

    readonly ThreadDispatcherBase mainThreadDispatcher = null!;
    readonly SingleThreadDispatcher fileIODispatcher = null!;
    readonly BatcherSettings batcherSettings = null!;
    readonly IJobSerializer<T> serializer = null!;
    readonly string path = "", fileName = "";
    int currentBatchId, queued;
    bool initialized, disposed;

    // Of the background alone, until it has ended.
    StreamWriter? currentStreamWriter;
    int openBatchId;
    bool openBatchIsEmpty = true;

    /// <param name="jobPath">The folder of the batches, below <paramref name="path"/>.</param>
    /// <param name="fileName">What the names of the files begin with.</param>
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
            disposed = true;   // refuses everything
            return;
        }

        (this.mainThreadDispatcher, this.fileName, this.batcherSettings, this.serializer) = (mainThreadDispatcher, fileName, batcherSettings, serializer);
        this.path = Path.Combine(path, jobPath);
        fileIODispatcher = new(batcherSettings.MaxQueuedJobs);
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

    /// <summary>How many jobs wait to be written.</summary>
    public int QueuedCount => Volatile.Read(ref queued);

    public virtual void Init()
    {
        if (!Preconditions.True(!initialized && !disposed, "!initialized && !disposed")) return;

        Log<FileJobStorageLog>.Trace("Initialized called.");
        initialized = true;
        fileIODispatcher.Invoke(LoadJobs);
        fileIODispatcher.Invoke(() => OpenStream(0));
    }

    public virtual void Store(T jobCall)
    {
        var checks = new MultiPreconditions();
        checks.True(!EqualityComparer<T>.Default.Equals(jobCall, default), "!jobCall.Equals(default(TJob))");
        checks.True(initialized && !disposed, "initialized && !disposed");
        if (!checks.IsSuccessful) return;

        Log<FileJobStorageLog>.Trace("Storing job call: {0}", jobCall);
        Interlocked.Increment(ref queued);
        fileIODispatcher.Invoke(() => WriteCall(jobCall));
    }

    public virtual int BeginBatch()
    {
        if (!Preconditions.True(initialized && !disposed, "initialized && !disposed")) return 0;

        var closed = currentBatchId;
        Log<FileJobStorageLog>.Trace("Beginning batch #{0}", closed);
        var next = currentBatchId = closed < batcherSettings.MaxConcurrentBatches ? closed + 1 : 0;
        fileIODispatcher.Invoke(() => SwitchToNewBatch(next));
        Log<FileJobStorageLog>.Trace("Current batch switched to #{0}", next);
        return closed;
    }

    public virtual void EndBatch(int batchId)
    {
        if (!Preconditions.True(initialized && !disposed, "initialized && !disposed")) return;

        Log<FileJobStorageLog>.Trace("Ending batch #{0}", batchId);
        fileIODispatcher.Invoke(() => DeleteBatch(batchId));
    }

    /// <summary>Takes no more jobs, and returns when those that it has are written.</summary>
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

        try
        {
            fileIODispatcher.Dispose();
            Log<FileJobStorageLog>.Trace("File I/O thread jobs finished.");
            CloseStream();
            if (openBatchIsEmpty) DeleteEmptyBatch();
        }
        catch (Exception e) { Log<FileJobStorageLog>.Error(e, "Error while closing stream."); }

        lock (lockObj)
            if (instances.GetValueOrDefault(path) == this) instances.Remove(path);
    }

    // ---- In the background ----

    void LoadJobs()
    {
        Log<FileJobStorageLog>.Trace("Loading track calls from file storage.");
        if (!Directory.Exists(path)) return;

        string[] files;
        try { files = Directory.GetFiles(path, fileName + "*"); }
        catch (Exception e) when (IsInaccessible(e))
        {
            Log<FileJobStorageLog>.Info(e, "Directory {0} is inaccessible to get a file list", path);
            return;
        }
        catch (Exception e)
        {
            Log<FileJobStorageLog>.Error(e, "Error while getting a file list from the directory {0}", path);
            return;
        }
        foreach (var file in files) LoadJobs(file);
    }

    void LoadJobs(string file)
    {
        Log<FileJobStorageLog>.Info("Loading jobs from file {0}.", file);
        var read = 0;
        try
        {
            var lines = new Queue<string>();
            using (var reader = new StreamReader(new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.None)))
                for (; reader.ReadLine() is { } line; read++)
                {
                    if (lines.Count >= batcherSettings.MaxQueuedJobs) lines.Dequeue();
                    lines.Enqueue(line);
                }
            if (read > lines.Count) Log<FileJobStorageLog>.Info("Dropped {0} calls from {1} due to queue size limits.", read - lines.Count, file);

            // The file stays until its jobs have been stored again, under a name that no new batch will take.
            var aside = $"-{Guid.NewGuid():N}";
            File.Move(file, FileOf(aside));
            var sound = lines.Where(line => IsSound(line, file)).ToList();
            var jobs = sound.Select(line => Deserialize(line, file)).Where(static job => job.IsSet).ToList();
            Log<FileJobStorageLog>.Info("Loaded {0} calls from {1}.", sound.Count, file);
            mainThreadDispatcher.Invoke(() =>
            {
                if (disposed) return;
                foreach (var job in jobs) OnJobLoaded.SafeInvoke(Log<FileJobStorageLog>.Instance, this, new(job.Value));
                fileIODispatcher.Invoke(() => DeleteBatch(aside));
            });
        }
        catch (Exception e)
        {
            Log<FileJobStorageLog>.Error(e, "Error while loading track calls from file: {0} -- skipping remainder of file after line #{1}", file, read);
        }
    }

    static bool IsSound(string line, string file)
    {
        if (ValidateSerializedJobTextLine(line, out var error)) return true;
        Log<FileJobStorageLog>.Info("Corrupted data while validate saved call from line: {0} in file {1}. Reason: {2} -- skipping line.", LogText.Body(line), file, error);
        return false;
    }

    (bool IsSet, T Value) Deserialize(string line, string file)
    {
        try { return (true, serializer.ToJob(line)); }
        catch (Exception e)
        {
            Log<FileJobStorageLog>.Error(e, "Error while deserializing saved call from line: {0} in file {1} -- skipping line.", LogText.Body(line), file);
            return default;
        }
    }

    void OpenStream(int batchId)
    {
        (openBatchId, openBatchIsEmpty) = (batchId, true);
        try
        {
            Log<FileJobStorageLog>.Trace("Open file {0}", FileOf(batchId));
            Directory.CreateDirectory(path);
            currentStreamWriter = new(new FileStream(FileOf(batchId), FileMode.Create, FileAccess.Write, FileShare.None)) { AutoFlush = true, NewLine = "\n" };
        }
        catch (Exception e) { OnOutputException(e, $"Error while opening stream for new batch: {batchId}", default); }
    }

    void WriteCall(T jobCall)
    {
        try
        {
            if (currentStreamWriter is null) return;   // this batch had to be given up

            var line = serializer.Serialize(jobCall);
            if (ValidateSerializedJobTextLine(line, out var error))
            {
                currentStreamWriter.WriteLine(line);
                openBatchIsEmpty = false;
            }
            else Log<FileJobStorageLog>.Error("Validation error while serialize job call from line: {0} for batch {1}. Reason: {2}", LogText.Body(line), openBatchId, error);
        }
        catch (Exception e)
        {
            AbandonStream();
            OnOutputException(e, "Could not write job to a file for backup, disabling future writes for the remainder of the batch.", jobCall);
        }
        finally { Interlocked.Decrement(ref queued); }
    }

    void SwitchToNewBatch(int newBatchId)
    {
        try { CloseStream(); }
        catch (Exception e) { OnOutputException(e, $"Error closing current stream while switching to new batch: {newBatchId}", default); }
        OpenStream(newBatchId);
    }

    /// <param name="batchId">Its number, or the name under which it was put aside.</param>
    void DeleteBatch(object batchId)
    {
        var file = FileOf(batchId);
        Log<FileJobStorageLog>.Trace("Deleting file {0}", file);
        try
        {
            if (!File.Exists(file)) return;
            File.SetAttributes(file, FileAttributes.Normal);
            File.Delete(file);
        }
        catch (Exception e) when (IsInaccessible(e)) { Log<FileJobStorageLog>.Info(e, "Could not delete batchId {0}", batchId); }
        catch (Exception e) { Log<FileJobStorageLog>.Error(e, "Could not delete batchId {0}", batchId); }
    }

    void DeleteEmptyBatch()
    {
        Log<FileJobStorageLog>.Trace("Deleting empty file {0}", FileOf(openBatchId));
        if (!initialized || !Directory.Exists(path)) return;
        File.Delete(FileOf(openBatchId));
        if (!Directory.EnumerateFileSystemEntries(path).Any()) Directory.Delete(path);
    }

    void CloseStream()
    {
        if (currentStreamWriter is not { } writer) return;
        Log<FileJobStorageLog>.Trace("Closing stream {0}", FileOf(openBatchId));
        currentStreamWriter = null;
        using (writer) ((FileStream)writer.BaseStream).Flush(flushToDisk: true);
    }

    void AbandonStream()
    {
        try { currentStreamWriter?.Dispose(); }
        catch (IOException) { }   // the same failure again
        currentStreamWriter = null;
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

    string FileOf(object batchId) => Path.Combine(path, $"{fileName}{batchId}.txt");

    static bool IsInaccessible(Exception e) => e is DirectoryNotFoundException or UnauthorizedAccessException;

    /// <summary>Windows says 112 or 39, the others 28.</summary>
    static bool IsDiskFull(Exception e) => e is IOException && (e.HResult & 0xFFFF) is 112 or 39 or 28;

    static bool ValidateSerializedJobTextLine(string serializedString, out string error)
    {
        error = "";
        if (string.IsNullOrEmpty(serializedString)) error = "Serialized string is null or empty";
        else if (serializedString.Length < 3) error = "Serialized string is too short";
        else if (serializedString.AsSpan(0, Math.Min(checkedLength, serializedString.Length)) is var start && LastControlCharacter(start) is >= 0 and var position)
            error = $"Serialized string contains wrong char with code {(int)start[position]} at position {position}";
        else if (!serializedString.Contains(',')) error = "Serialized string does not contain 'comma' as separator";
        return error == "";
    }

    static int LastControlCharacter(ReadOnlySpan<char> text)
    {
        var position = text.Length - 1;
        while (position >= 0 && (!char.IsControl(text[position]) || char.IsWhiteSpace(text[position]))) position--;
        return position;
    }
}

/// <summary>Names the logger of all file storages, whatever their jobs.</summary>
public sealed class FileJobStorageLog;
