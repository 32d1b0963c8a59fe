namespace Quarro.Qdk.Services.Common;

enum BatchFileState
{
    /// <summary>Takes no jobs: it was not opened, or could not be written to.</summary>
    Closed,

    /// <summary>Takes jobs.</summary>
    Filling,

    /// <summary>Its jobs are being sent, or stored again in other files.</summary>
    Leaving,
}

/// <summary>A file of jobs, a line each. It goes only when none of them can depend on it any more.</summary>
sealed class BatchFile(string path = "")
{
    static int failures;   // of writing jobs that stand in a file already, to whatever other file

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

    /// <summary>The lines are in the hands of the system when it returns. The first failure is thrown, and ends the filling.</summary>
    /// <param name="lines">A line each.</param>
    /// <param name="areMoved">Whether they stand in another file, which will go.</param>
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

    /// <summary>Takes no more jobs. Those that it has are sent from now on, or stored again.</summary>
    public void Leave()
    {
        (State, failuresBefore) = (BatchFileState.Leaving, Volatile.Read(ref failures));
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
    /// Deletes the file, whose jobs are done with or stand elsewhere. Refuses when a job could not be moved since it was left: that
    /// may have been one of its own, so the next start has to read it.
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
