namespace Quarro.Qdk.Services.Common;

enum BatchFileState
{
    /// <summary>Accepts no jobs: the file is not open yet, or a write failed.</summary>
    Closed,

    /// <summary>Accepts jobs.</summary>
    Filling,

    /// <summary>Accepts no more jobs. Those in the file are being sent, or copied to other files.</summary>
    Finished,
}

/// <summary>A file of jobs, one per line. It is deleted only when every job in it was sent or is stored in another file.</summary>
sealed class BatchFile(string path = "")
{
    static int failures;   // counts the failed attempts, in all files, to write a job that another file already holds

    StreamWriter? writer;
    int failuresBefore;

    public string Path { get; private set; } = path;

    public BatchFileState State { get; private set; }

    public bool IsEmpty { get; private set; } = true;

    public void Open(string newPath)
    {
        Path = newPath;
        writer = new(new FileStream(newPath, FileMode.CreateNew, FileAccess.Write, FileShare.None)) { NewLine = "\n" };
        State = BatchFileState.Filling;
    }

    /// <summary>Writes jobs and flushes them to the operating system. The first failure closes the file and is thrown; later calls write nothing.</summary>
    /// <param name="lines">The serialised jobs.</param>
    /// <param name="areMoved">Whether another file already holds these jobs and will be deleted afterwards.</param>
    public void Write(IEnumerable<string> lines, bool areMoved)
    {
        if (State != BatchFileState.Filling)
        {
            if (areMoved) Interlocked.Increment(ref failures);
            return;
        }
        try
        {
            foreach (var line in lines)
            {
                IsEmpty = false;
                writer!.WriteLine(line);
            }
            writer!.Flush();
        }
        catch
        {
            if (areMoved) Interlocked.Increment(ref failures);
            State = BatchFileState.Closed;
            try { writer!.Dispose(); }
            catch (IOException) { }   // the same failure again
            writer = null;
            throw;
        }
    }

    /// <summary>Stops accepting jobs, and flushes the file to the disk.</summary>
    public void Finish()
    {
        (State, failuresBefore) = (BatchFileState.Finished, Volatile.Read(ref failures));
        if (writer is not { } open) return;
        writer = null;
        using (open) ((FileStream)open.BaseStream).Flush(flushToDisk: true);
    }

    public void MoveTo(string newPath)
    {
        File.Move(Path, newPath);
        Path = newPath;
    }

    /// <summary>
    /// Deletes the file and returns true. Returns false if any job could not be moved since <see cref="Finish"/>: this file may hold the
    /// only copy, so the next start has to read it.
    /// </summary>
    public bool TryDelete()
    {
        if (failuresBefore != Volatile.Read(ref failures)) return false;
        if (!File.Exists(Path)) return true;
        File.SetAttributes(Path, FileAttributes.Normal);
        File.Delete(Path);
        return true;
    }
}
