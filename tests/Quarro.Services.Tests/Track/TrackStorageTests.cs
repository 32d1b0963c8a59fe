/*
 * Checks the text in which track events are stored, how stored events are loaded and sent after a
 * restart, and which settings are accepted. The serializer tests need no game: they go through
 * Read, which splits a line the way Deserialize expects it. The restart test puts files below
 * StoragePath before Begin starts the game, and then waits for the back end to receive their
 * counts. The preferences test uses two storages in turn on the same preferences, the second
 * loading what the first has left.
 */
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Track;

namespace Quarro.Services.Tests.Track;

public sealed class TrackStorageTests : TrackTest
{
    static readonly JsonTrackCallFactory calls = new();
    static readonly TrackJobSerializer serializer = new(calls);

    [Fact]
    public void Each_event_is_stored_in_one_line_and_read_back_unchanged()
    {
        var call = calls.CreateLevelTrack(3, DateTime.UnixEpoch)!;
        // A wrapped call is stored as JSON, a comma, its type, a bar and the version. The data of
        // the call has no outer braces and is escaped as one string. The Unix epoch makes the time
        // stamp 0, so the text is fixed.
        Assert.Equal("""{"trackCall":"\"level\":3,\"clientDeviceTs\":0"},level|v1""", serializer.Serialize(new TrackEvent(call)));

        call.Tag = TrackCallTag.ProcessedThroughBatchedTrackService;
        var wrapped = new TrackEvent(call);
        // The payload contains a comma, a bar and an escaped line break, the characters that could
        // be mistaken for the separators of a stored line.
        var typed = new TrackEvent("e", "1", """{"a":"x,|\n"}""", true);
        foreach (var item in new[] { wrapped, typed })
        {
            item.BatchUuidAndIndex("U", 7);
            var back = Read(serializer.Serialize(item))!;
            Assert.Equal(item, back);
            // These values are compared one by one, so the test does not rely on Equals to take
            // them into account.
            Assert.Equal(("U", 7, item.HighPriority, item.TrackCall?.Tag), (back.BatchUuid, back.BatchIndex, back.HighPriority, back.TrackCall?.Tag));
        }
        // A typed event has nothing between the comma and the bar, because its name, version and
        // priority are in the JSON. The backslash of \n is doubled, so the event stays on one
        // line.
        Assert.Equal("""{"eventName":"e","eventVersion":"1","isHPEvent":true,"trackEvent":"\"a\":\"x,|\\n\"","bUuid":"U","bIndex":7},|v2""", serializer.Serialize(typed));
    }

    /// <summary>
    /// A line without a version is still read, but v3 or a further bar gives null. Broken call data
    /// such as "level": is accepted under v1, while a call without a colon, or a typed event
    /// without a version, is not.
    /// </summary>
    [Theory]
    [InlineData("\"level\":3,level", "level")]   // the oldest format
    [InlineData("{\"trackCall\":\"\\\"level\\\":3\"},level|v3", null)]
    [InlineData("{\"trackCall\":\"\\\"level\\\":3\"},level|v1|", null)]
    [InlineData("{\"trackCall\":\"\\\"level\\\":\"},level|v1", "level")]
    [InlineData("{\"trackCall\":\"level\"},level|v1", null)]
    [InlineData("[],level|v1", null)]
    [InlineData("[],|v2", null)]
    [InlineData("{\"eventName\":\"e\",\"trackEvent\":\"\"},|v2", null)]
    [InlineData("{\"eventName\":\"e\",\"eventVersion\":\"1\",\"trackEvent\":\"x\"},|v2", null)]
    public void A_line_is_read_as_a_complete_event_or_as_null(string line, string? name) => Assert.Equal(name, Read(line)?.EventName);

    [Fact]
    public void Calls_left_by_an_older_version_or_a_killed_game_are_sent_once()
    {
        var normal = Directory.CreateDirectory(Path.Combine(StoragePath, "trackCallsNormal", "trackCalls")).FullName;
        string[] lines = [.. new[] { 1, 2 }.Select(static i => $$"""{"trackCall":"\"counter\":\"n\",\"value\":{{i}},\"playerId\":\"5\"","bUuid":"U","bIndex":{{i}}},count|v1""")];
        File.WriteAllLines(Path.Combine(normal, "TrackCalls0.txt"), lines);
        // The two files hold five lines. The repeated one has the same batch id and index as in
        // the first file and counts once, and "garbage" is skipped, which leaves the values 1, 2
        // and 3.
        File.WriteAllLines(Path.Combine(normal, "TrackCalls1.txt"), [lines[1], "garbage", "\"counter\":\"n\",\"value\":3,count"]);

        var game = Begin();
        var loaded = 0;
        // Attached before signing in: the total of three is only right if no call was loaded
        // earlier.
        game.Track.BatchedService.OnTrackCallLoaded += (_, _) => loaded++;
        SignIn(game);
        Until(() => Arrived.Count() == 3);
        Assert.Equal(3, loaded);
        Assert.Equal("5", (string?)Events.First(static item => (string?)item["counter"] == "n" && (int)item["value"]! == 1)["playerId"]);   // the player at that time
    }

    [Fact]
    public void Events_can_also_be_stored_in_the_preferences()
    {
        var preferences = new InMemoryPreferences();
        var queue = Queue();
        using (var storage = new PreferencesTrackStorage(preferences, calls, "x-", queue))
        {
            storage.OnTrackEventsLoaded += static (_, _) => { };
            storage.Init();
            storage.Store(new TrackEvent(calls.CreateLevelTrack(3)!));
        }
        Assert.True(preferences.HasKey("x-PreferencesTrackStorage-0"));

        var loaded = new List<string?>();
        using var next = new PreferencesTrackStorage(preferences, calls, "x-", queue);
        // Attached before Init, because the list is checked as soon as Init returns.
        next.OnTrackEventsLoaded += (_, args) => loaded.Add(args.TrackEvent!.EventName);
        next.Init();
        Assert.Equal(["level"], loaded);
    }

    [Theory]
    [InlineData("session", true)]
    [InlineData("Session", false)]
    [InlineData("count", false)]
    public void Some_kinds_of_calls_have_high_priority(string type, bool isHigh) =>
        Assert.Equal(isHigh, TrackPackage.IsHighPriorityTrackCall(calls.FromString("", type, TrackCallTag.None)));

    [Fact]
    public void Settings_are_checked_and_copied()
    {
        using var log = new CapturedLog();
        // Invalid settings give null instead of an exception. The two failed attempts together log
        // three messages.
        Assert.Null(new TrackSettings.Builder().Build());
        Assert.Null(new BatchedTrackSettings.Builder(null, Queue(), 0, 0, -1, default).Build());
        Assert.Equal(3, log.Messages.Count());

        var settings = new TrackSettings.Builder(new TrackSettings.Builder { StoragePath = "x", TrackHeartbeatIntervalSecs = 7 }.Build()!).Build()!;
        var batched = settings.BatchedTrackSettings!;
        Assert.Equal(("x", 7, 2000, 10000, 100, 60000), (settings.StoragePath, settings.TrackHeartbeatIntervalSecs,
            batched.NormalPrioritySettings!.MaxQueuedJobs, batched.HighPrioritySettings!.MaxQueuedJobs, batched.MaxBatchesSentBeforeFlood, batched.FloodTimeInMilliseconds));

        var changes = 0;
        batched.SettingsChanged += (_, _) => changes++;
        // The value is already 100, so this raises no event. Only the next line, from 60000 to 5,
        // does.
        batched.MaxBatchesSentBeforeFlood = 100;
        batched.FloodTimeInMilliseconds = 5;
        Assert.Equal(1, changes);
    }

    /// <summary>
    /// Splits at the last comma, since the JSON has commas of its own: "level":3,level becomes
    /// "level":3 and level. A line without a comma would throw.
    /// </summary>
    static TrackEvent? Read(string line) => (TrackEvent?)serializer.Deserialize(line[..line.LastIndexOf(',')], line[(line.LastIndexOf(',') + 1)..]);
}
