/*
 * Keeps jobs in the preferences so that a later run can load them again. Init reads and deletes
 * the stored batches, then raises OnJobLoaded for their jobs, so that listeners can store them
 * anew; storing, beginning and ending batches are refused before it. New jobs go to the batch that
 * BatchNumbers gives as the current one, while StoreForNextStart uses a batch of its own. A batch
 * is a text and a counter under two keys, and a further key holds the highest batch number, which
 * tells Init how far to look.
 */
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>Stores each batch as a text in the preferences, one job per line. In a full batch, a new job replaces the oldest one.</summary>
public class PreferencesJobStorage<T> : IBatchedJobStorage<T>, IDisposable
{
    /// <summary>
    /// Init starts its loop at this number, so these jobs are the first to be loaded at the next
    /// start.
    /// </summary>
    const int batchForNextStart = -1;

    readonly PreferencesBase prefs = null!;
    readonly BatcherSettings batcherSettings = null!;
    readonly IJobSerializer<T> serializer = null!;
    readonly BatchNumbers numbers;
    readonly string prefsPrefix = "";
    bool initialized;
    bool isLoading;
    bool disposed;

    public PreferencesJobStorage(PreferencesBase prefs, BatcherSettings batcherSettings, string prefsPrefix, IJobSerializer<T> serializer)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(prefs, "prefs");
        checks.NotNull(batcherSettings, "batcherSettings");
        checks.NotNull(prefsPrefix, "prefsPrefix");
        checks.NotNull(serializer, "serializer");
        // Dispose returns early in this state, too, and so does not touch the unset prefs.
        disposed = !checks.IsSuccessful;   // all later calls are refused
        if (!disposed) (this.prefs, this.batcherSettings, this.prefsPrefix, this.serializer) = (prefs, batcherSettings, prefsPrefix, serializer);
        numbers = new(batcherSettings);
    }

    public event EventHandler<JobEventArgs<T>>? OnJobLoaded;

    /// <summary>Never raised: the preferences have no size limit of their own.</summary>
    public event EventHandler<InsufficientJobStorageArgs<T>>? OnInsufficientJobStorage { add { } remove { } }

    public virtual bool IsDisposed => disposed;

    public int MaxCallsPerBatch { get; set; } = 100;

    /// <summary>Whether the preferences are saved to the disk after each change.</summary>
    public bool SavePreferences { get; set; } = true;

    string PrefsMaxBatchIdKey => prefsPrefix + "MaxBatchId";

    /// <summary>Refused unless <see cref="OnJobLoaded"/> has a listener, which would store the jobs of earlier runs again.</summary>
    public virtual void Init()
    {
        var checks = new MultiPreconditions();
        checks.True(!initialized && !disposed, "!initialized && !disposed");
        checks.NotNull(OnJobLoaded, "OnJobLoaded");
        if (!checks.IsSuccessful) return;

        // Set before the events are raised, since Store refuses the jobs that listeners hand back
        // until this is true.
        initialized = true;
        var lines = new List<string>();
        // Store writes this key only for numbers above 0, so it can be missing although batch 0
        // has jobs. The loop then runs up to MaxConcurrentBatches: with 3, it visits -1, 0, 1, 2
        // and 3.
        var last = prefs.GetInt(PrefsMaxBatchIdKey, batcherSettings.MaxConcurrentBatches);
        for (var id = batchForNextStart; id <= last; id++)
        {
            lines.AddRange(LinesOf(id));
            Delete(id);
        }

        // Listeners store each job again, so the old batches are deleted first. The disk keeps them until all jobs have been stored.
        isLoading = true;
        foreach (var line in lines) RaiseJobLoaded(line);
        isLoading = false;
        SaveIfWanted();
    }

    public virtual void Store(T job)
    {
        if (CanStore(job)) Store(numbers.Current, job);
    }

    public virtual void Store(IEnumerable<T> jobs)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(jobs, "jobs");
        checks.True(initialized && !disposed, "Store: initialized && !disposed");
        // The sequence is copied outside the try block of the private Store, so an exception from
        // enumerating it reaches the caller.
        if (checks.IsSuccessful) Store(numbers.Current, [.. jobs]);
    }

    public virtual void StoreForNextStart(T job)
    {
        if (CanStore(job)) Store(batchForNextStart, job);
    }

    public virtual int BeginBatch()
    {
        if (!Preconditions.True(initialized && !disposed, "BeginBatch: initialized && !disposed")) return 0;

        var closed = numbers.Begin();
        // Without its counter the batch counts as empty, so the next Store overwrites any old text
        // under this number instead of adding to it.
        prefs.DeleteKey(GetBatchCountKey(numbers.Current));
        return closed;
    }

    public virtual void EndBatch(int batchId)
    {
        if (!Preconditions.True(initialized && !disposed, "EndBatch: initialized && !disposed")) return;

        numbers.End(batchId);
        try
        {
            // Once deleted, the jobs of this batch are not loaded by the next Init. A failure is
            // logged and not thrown, and the number has been ended by then.
            Delete(batchId);
            SaveIfWanted();
        }
        catch (Exception e) { Log<PreferencesJobStorageLog>.Error(e, "Error deleting batch ID {0}.", batchId); }
    }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing)
    {
        if (disposed) return;
        // Stored batches are not deleted here, so a later run can still load them.
        disposed = true;
        if (disposing) SaveIfWanted();
    }

    bool CanStore(T job)
    {
        var checks = new MultiPreconditions();
        // Refuses null and, for a value type, its default, such as 0 for an int.
        checks.True(!EqualityComparer<T>.Default.Equals(job, default), "!job.Equals(default(TJob))");
        checks.True(initialized && !disposed, "Store: initialized && !disposed");
        return checks.IsSuccessful;
    }

    void Store(int batchId, params T[] jobs)
    {
        try
        {
            var countKey = GetBatchCountKey(batchId);
            var count = prefs.GetInt(countKey, 0);
            string[] lines = [.. count == 0 ? [] : LinesOf(batchId), .. jobs.Select(serializer.Serialize)];
            // With a limit of 100, 100 stored lines and 3 new jobs, the last 100 of 103 lines are
            // kept and the 3 oldest are lost.
            prefs.SetString(GetBatchKey(batchId), string.Join('\n', lines.TakeLast(MaxCallsPerBatch)));
            // Dropped jobs are counted as well, so this can exceed the number of lines. Store only
            // tests whether it is 0.
            prefs.SetInt(countKey, count + jobs.Length);
            if (prefs.GetInt(PrefsMaxBatchIdKey, 0) < batchId) prefs.SetInt(PrefsMaxBatchIdKey, batchId);
            SaveIfWanted();
        }
        catch (Exception e) { Log<PreferencesJobStorageLog>.Error(e, "Error saving job to preferences: {0}", string.Join(", ", jobs)); }
    }

    void SaveIfWanted()
    {
        // While Init loads, a save would replace the old batches on the disk with a partly
        // restored state, so Init saves once at the end.
        if (SavePreferences && !isLoading) prefs.Save();
    }

    void RaiseJobLoaded(string line)
    {
        // Each line has its own try block, so a damaged line or a throwing listener does not keep
        // the remaining jobs from loading.
        try
        {
            if (serializer.ToJob(line) is { } job) OnJobLoaded?.Invoke(this, new(job));
        }
        catch (Exception e) { Log<PreferencesJobStorageLog>.Error(e, "Error deserializing job from preferences.  String: {0}", LogText.Body(line)); }
    }

    /// <summary>
    /// The text of a job must not contain a line break, or it would be read back as several jobs.
    /// </summary>
    string[] LinesOf(int batchId) => prefs.GetString(GetBatchKey(batchId), "").Split('\n', StringSplitOptions.RemoveEmptyEntries);

    void Delete(int batchId)
    {
        prefs.DeleteKey(GetBatchKey(batchId));
        prefs.DeleteKey(GetBatchCountKey(batchId));
    }

    /// <summary>
    /// With the prefix "jobs", batch 2 uses "jobs2" and "jobs2-cnt". The invariant culture keeps
    /// the minus sign of batch -1 the same when the user's language changes.
    /// </summary>
    string GetBatchKey(int batchId) => prefsPrefix + batchId.ToString(CultureInfo.InvariantCulture);

    string GetBatchCountKey(int batchId) => GetBatchKey(batchId) + "-cnt";
}

/// <summary>The type under whose name all preferences storages log, whatever their jobs.</summary>
public sealed class PreferencesJobStorageLog;
