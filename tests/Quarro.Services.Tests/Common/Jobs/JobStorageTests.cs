/*
 * Runs job storages through stops and restarts to check that unsent jobs come back and sent ones
 * do not. A typical test stores words, takes them into a batch with BeginBatch, may end it with
 * EndBatch, and disposes the storage; LeftBehind then starts a new one on the same folder and
 * returns what it loads. Some tests first plant files, or directories that block a file name. The
 * last test checks the storage that keeps its jobs in preferences. Words and Things turn jobs into
 * lines of text and back.
 */
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Common;
using Vessel;

namespace Quarro.Services.Tests.Jobs;

public sealed class JobStorageTests : EngineTest
{
    /// <summary>
    /// Two tests depend on these numbers: of a file with 25 jobs only the last 20 are loaded, and
    /// with two concurrent batches the ids run 0, 1, 2 and then begin at 0 again.
    /// </summary>
    static readonly BatcherSettings settings = new(maxQueuedJobs: 20, maxConcurrentBatches: 2, maxBatchSize: 5, interval: 1, maxRetries: 1);

    readonly string folder = Directory.CreateTempSubdirectory("jobs").FullName;

    /// <summary>
    /// Must stay in step with the "calls" and folder arguments in Start, because tests plant and
    /// look for files here.
    /// </summary>
    string Batches => Path.Combine(folder, "calls");

    public override void Dispose()
    {
        base.Dispose();
        // Tests leave files and directories behind, and without recursive the deletion of a folder
        // that is not empty throws.
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Starts a storage, and adds the jobs that an earlier one has left to a list. Stores them again, as the game does.</summary>
    FileJobStorage<string> Start(List<string> loaded) => Start(loaded, new Words());

    /// <summary>
    /// Starts a storage as in a second running copy of the game. Its jobs have another type, since a storage disposes others of its type for
    /// the same folder.
    /// </summary>
    FileJobStorage<object> StartCopy(List<object> loaded) => Start(loaded, new Things());

    FileJobStorage<T> Start<T>(List<T> loaded, IJobSerializer<T> serializer)
    {
        var storage = new FileJobStorage<T>(Dispatcher, "calls", folder, "Calls", settings, serializer);
        // Subscribed before Init, so that no job reported from then on is missed. Storing the job
        // again is what lets a later start find it.
        storage.OnJobLoaded += (_, args) =>
        {
            loaded.Add(args.Job);
            storage.Store(args.Job);
        };
        storage.Init();
        return storage;
    }

    /// <summary>Starts a storage, waits until it has loaded a number of jobs, and returns them.</summary>
    List<string> LeftBehind(int count)
    {
        var loaded = new List<string>();
        using var storage = Start(loaded);
        // Loading goes on after Init returns, so the list is polled. It may hold more than count
        // jobs, which makes the callers' comparisons fail as they should.
        Until(() => loaded.Count >= count);
        return loaded;
    }

    [Fact]
    public void Unsent_jobs_are_loaded_once_at_the_next_start()
    {
        // "one" is in batch 0, "two" in batch 1 and "three" in none. Ending batch 0 drops "one"
        // alone; a batch that was begun but not ended counts as unsent. The second LeftBehind
        // shows that the first one stored the jobs again without doubling them.
        using (var storage = Start([]))
        {
            storage.Store("one");
            Assert.Equal(0, storage.BeginBatch());
            storage.Store("two");
            Assert.Equal(1, storage.BeginBatch());
            storage.Store("three");
            storage.EndBatch(0);
        }   // Dispose first completes the pending file operations
        Assert.Equal(["three", "two"], LeftBehind(2).Order());
        Assert.Equal(["three", "two"], LeftBehind(2).Order());
    }

    [Fact]
    public void No_job_is_lost_when_the_game_ends_before_its_first_frame()
    {
        using (var storage = Start([])) storage.Store("one");
        // Disposed straight after Init, without waiting for any job to arrive, so "one" must
        // survive a start that had no time to handle it.
        Start([]).Dispose();
        Assert.Equal(["one"], LeftBehind(1));
    }

    [Fact]
    public void Of_many_batches_at_once_those_that_were_ended_are_deleted_and_the_others_kept()
    {
        using (var storage = Start([]))
            for (var i = 0; i < 200; i++)
            {
                storage.Store($"{i}");
                var batch = storage.BeginBatch();
                if (i % 50 != 7) storage.EndBatch(batch);   // the others are never ended, although their ids are used again
            }
        // The numbers below 200 that leave 7 when divided by 50. They are compared unsorted, so
        // older batches must also be loaded before newer ones.
        Assert.Equal(["7", "57", "107", "157"], LeftBehind(4));
    }

    [Fact]
    public void Ending_an_old_batch_does_not_delete_a_newer_one_with_the_same_id()
    {
        using (var storage = Start([]))
        {
            // The slow batch gets id 0 and the loop uses up 1 and 2, so the batch with "late" gets
            // 0 again. EndBatch(slow) must then remove the older batch of that id: only "late" is
            // left.
            storage.Store("slow");
            var slow = storage.BeginBatch();
            for (var i = 0; i < 2; i++) storage.EndBatch(storage.BeginBatch());
            storage.Store("late");
            storage.BeginBatch();
            storage.EndBatch(slow);
        }
        Assert.Equal(["late"], LeftBehind(1));
    }

    [Fact]
    public void Jobs_that_were_stored_again_are_kept_after_their_first_batch_has_ended()
    {
        using (var storage = Start([]))
        {
            storage.Store(["sent", "given up", "waiting"]);
            // "given up" is set aside for the next start, so ending its batch does not delete it.
            // "waiting" is stored again after each BeginBatch and so belongs to the following
            // batch, while "sent" is only in the first. Four rounds go through the ids 0, 1, 2, 0,
            // so a reused id is covered too.
            storage.StoreForNextStart("given up");
            for (var i = 0; i < 4; i++)
            {
                var batch = storage.BeginBatch();
                storage.Store(["waiting"]);
                storage.EndBatch(batch);
            }
        }
        Assert.Equal(["given up", "waiting"], LeftBehind(2).Order());
    }

    [Fact]
    public void A_loaded_file_is_kept_until_its_jobs_are_written_to_another_one()
    {
        Directory.CreateDirectory(Batches);
        File.WriteAllText(Path.Combine(Batches, "Calls7.txt"), "one,1\n");
        var obstacle = Directory.CreateDirectory(Path.Combine(Batches, "Calls0.txt"));   // no file can be made of that name
        // The job is loaded from Calls7.txt and stored again, but its new file cannot be written
        // while the directory has that name. Calls7.txt must therefore outlive this start, or the
        // second LeftBehind would find nothing.
        Assert.Equal(["one"], LeftBehind(1));
        obstacle.Delete();
        Assert.Equal(["one"], LeftBehind(1));
    }

    [Fact]
    public void A_loaded_file_is_kept_if_another_storage_takes_its_jobs_but_cannot_write_them()
    {
        Directory.CreateDirectory(Batches);
        File.WriteAllText(Path.Combine(Batches, "Calls7.txt"), "one,1\n");
        Directory.CreateDirectory(Path.Combine(folder, "others", "calls", "Calls0.txt"));   // no file can be made of that name
        var loaded = new List<string>();
        // The two storages need different folders, since the second would otherwise dispose the
        // first. The job moves from one to the other, whose file name is blocked, so the source
        // file remains the only copy on disk.
        using (var other = new FileJobStorage<string>(Dispatcher, "calls", Path.Combine(folder, "others"), "Calls", settings, new Words()))
        using (var storage = new FileJobStorage<string>(Dispatcher, "calls", folder, "Calls", settings, new Words()))
        {
            other.Init();
            storage.OnJobLoaded += (_, args) =>
            {
                loaded.Add(args.Job);
                other.Store(args.Job);
            };
            storage.Init();
            Until(() => loaded.Count == 1);
        }
        Assert.Equal(["one"], LeftBehind(1));
    }

    [Fact]
    public void A_job_that_cannot_be_serialised_again_stays_in_its_file()
    {
        Directory.CreateDirectory(Batches);
        File.WriteAllText(Path.Combine(Batches, "Calls7.txt"), "old,1\none,1\n");
        var loaded = new List<string>();
        using (var storage = Start(loaded))
        {
            // Words can read "old" but throws when it writes it, so Calls7.txt is the only place
            // that can hold this job. Ending a batch that contained it must not delete that file.
            Until(() => loaded.Count == 2);
            var batch = storage.BeginBatch();
            storage.Store(loaded);
            storage.EndBatch(batch);
        }
        Assert.Equal(["old", "one"], LeftBehind(2));
    }

    [Fact]
    public void Sent_jobs_are_deleted_even_if_no_new_file_can_be_written()
    {
        Directory.CreateDirectory(Batches);
        using var storage = Start([]);
        storage.Store("sent");
        // Blocks the file after that of batch 0, so "too much" cannot be written. That failure
        // must not stop the deletion of "sent".
        Directory.CreateDirectory(Path.Combine(Batches, "Calls1.txt"));
        var batch = storage.BeginBatch();
        storage.Store("too much");
        storage.EndBatch(batch);
        // Completes the pending file operations before the folder is checked. The using disposes
        // the storage again, so a second Dispose must do no harm. GetFiles does not list the
        // blocking directory.
        storage.Dispose();
        Assert.Empty(Directory.GetFiles(Batches));
    }

    [Fact]
    public void Each_running_copy_has_its_own_folder_and_the_jobs_left_in_it_are_loaded_later()
    {
        using (var first = Start([]))
        {
            first.Store("one");
            var loaded = new List<object>();
            // While the first storage runs, the copy must not see "one", hence the empty list.
            // Later a single start collects "one" from the first and "three" from the copy, and
            // the copy's own folder is gone.
            using (var second = StartCopy(loaded))
            {
                second.Store("two");
                second.EndBatch(second.BeginBatch());
                second.Store("three");
            }
            Assert.Empty(loaded);
        }
        Assert.Equal(["one", "three"], LeftBehind(2).Order());   // files with the same time are loaded in any order
        Assert.Equal([Batches], Directory.GetDirectories(folder));
    }

    [Fact]
    public void A_corrupt_line_is_skipped_and_the_others_are_loaded()
    {
        Directory.CreateDirectory(Batches);
        // Lines two to six fail in different ways: a control character, no comma, an empty line, a
        // second part that makes Words throw, and one for which it returns null. Other.txt does
        // not have the prefix "Calls", so it is neither loaded nor deleted.
        File.WriteAllText(Path.Combine(Batches, "Calls7.txt"), "one,1\n\u0001two,1\nthree\n\nbad,word\nnothing,\nfour,1\n");
        File.WriteAllText(Path.Combine(Batches, "Other.txt"), "five,1\n");
        Assert.Equal(["one", "four"], LeftBehind(2));
        Assert.True(File.Exists(Path.Combine(Batches, "Other.txt")));
    }

    [Fact]
    public void Only_the_latest_jobs_of_a_long_file_are_loaded()
    {
        Directory.CreateDirectory(Batches);
        File.WriteAllLines(Path.Combine(Batches, "Calls0.txt"), Enumerable.Range(0, 25).Select(static i => $"{i},1"));
        Assert.Equal(Enumerable.Range(5, 20).Select(static i => $"{i}"), LeftBehind(20));
    }

    [Fact]
    public void Ids_of_batches_are_reused_and_no_file_is_left_when_all_were_sent()
    {
        using (var storage = Start([]))
        {
            var ids = Enumerable.Range(0, 5).Select(_ =>
            {
                storage.Store("word");
                var id = storage.BeginBatch();
                storage.EndBatch(id);
                return id;
            }).ToList();
            // The third id is new although no batch is open, so ids go round and are not simply
            // the lowest free one.
            Assert.Equal([0, 1, 2, 0, 1], ids);
        }
        Assert.False(Directory.Exists(Batches));
    }

    [Fact]
    public void A_second_storage_for_the_same_folder_disposes_the_first()
    {
        using var log = new CapturedLog();
        using var first = Start([]);
        using var second = Start([]);
        Assert.Equal((true, false), (first.IsDisposed, second.IsDisposed));
        Assert.Contains(log.Messages, line => line.StartsWith($"Creating a file job storage for {Batches} that already exists", StringComparison.Ordinal));
    }

    [Fact]
    public void Preferences_keep_the_latest_jobs_of_each_batch()
    {
        var preferences = Preferences.Current;
        // Preferences.Current is static, so the finally block puts the old object back even if an
        // assertion fails.
        Preferences.Current = new();
        try
        {
            using (var storage = InPreferences([]))
            {
                foreach (var word in new[] { "one", "two", "three", "four" }) storage.Store(word);
                // With three jobs per batch, the fourth word pushes out "one". Adding 7 gives an
                // id that no batch has, so nothing is deleted and "two", "three" and "four" stay.
                // Further down, EndBatch(1) deletes "five" only.
                storage.EndBatch(storage.BeginBatch() + 7);
                storage.Store("five");
                storage.BeginBatch();
                storage.Store("six");
                storage.EndBatch(1);
                storage.StoreForNextStart("zero");
            }

            // Each start stores the loaded jobs again, so the next one must find them.
            Assert.Equal(["zero", "two", "three", "four", "six"], Loaded());
            // The first Loaded put its five jobs back into a single batch, which keeps the last
            // three.
            Assert.Equal(["three", "four", "six"], Loaded());
        }
        finally { Preferences.Current = preferences; }

        static List<string> Loaded()
        {
            var loaded = new List<string>();
            // There is no wait as in LeftBehind: these jobs are reported before Init returns.
            InPreferences(loaded).Dispose();
            return loaded;
        }

        static PreferencesJobStorage<string> InPreferences(List<string> loaded)
        {
            var storage = new PreferencesJobStorage<string>(new VesselPreferences(), settings, "words-", new Words()) { MaxCallsPerBatch = 3 };
            storage.OnJobLoaded += (_, args) =>
            {
                loaded.Add(args.Job);
                storage.Store(args.Job);
            };
            storage.Init();
            return storage;
        }
    }

    /// <summary>
    /// A line is the job, a comma and "1". Deserialize gets the two parts and has three outcomes, a
    /// job, null or an exception, so that tests can plant lines of each kind.
    /// </summary>
    sealed class Words : IJobSerializer<string>
    {
        public string Serialize(string job) => job == "old" ? throw new NotSupportedException(job) : job + ",1";

        public string? Deserialize(string data, string additional) => additional switch
        {
            "1" => data,
            "" => null,
            _ => throw new FormatException(additional),
        };
    }

    sealed class Things : IJobSerializer<object>
    {
        public string Serialize(object job) => job + ",1";

        public object Deserialize(string data, string additional) => data;
    }
}
