/*
 * Tests how the asset manager turns JSON records into models, rulesets, events, settings and
 * pooled objects. Each test passes its records to Load, which writes them into a temporary content
 * folder, steps the loading routine by hand and, for a live update, plays the part of the
 * download. The results are then read from shared places such as ModelDatabase and
 * GameEventManager, or from the captured log. The content folder is static state, so the
 * constructor redirects it and Dispose puts it back.
 */
using Tallowmere.App;
using Tallowmere.App.Assets;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Rules.Language;
using Tallowmere.UI.Localization;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.App;

public sealed class AssetManagerTests : GameTest
{
    /// <summary>
    /// Field initializers run before the constructor body, so this holds the folder as it was
    /// before the redirect.
    /// </summary>
    readonly string shipped = Vessel.Content.Folder;
    readonly AssetManager assets;
    readonly CapturedEngineLog log;

    public AssetManagerTests()
    {
        Vessel.Content.Folder = Directory.CreateTempSubdirectory("records").FullName;
        // The pool has to exist, with this tag, before Initialize looks for it.
        Scene.Create("Pool").Tag = "ObjectPool";
        assets = App.AssetManager;
        assets.Initialize(App);   // finds the object pool
        // Capturing starts only after the setup, so messages logged by Initialize do not count as
        // problems.
        log = new();
    }

    /// <summary>
    /// The order matters: the folder is deleted while Content.Folder still names the temporary one.
    /// Restoring the path first would make the recursive delete hit the shipped content.
    /// </summary>
    public override void Dispose()
    {
        log.Dispose();
        Directory.Delete(Vessel.Content.Folder, recursive: true);
        Vessel.Content.Folder = shipped;
        base.Dispose();
    }

    /// <summary>
    /// The query runs anew at each enumeration, so it reflects what has been logged up to then.
    /// </summary>
    IEnumerable<string> Problems => from entry in log.Entries where entry.Kind != LogKind.Log select entry.Text;

    /// <summary>Loads installed records and, unless null, downloaded ones, whose download then breaks off.</summary>
    void Load(string[] records, Dictionary<string, object?>[]? downloaded = null)
    {
        // Files are named by their position in the array, which is why the complaint about a
        // record without an eTID can name it as Entities/0.
        var folder = Directory.CreateDirectory(Path.Combine(Vessel.Content.Folder, "Entities"));
        for (var i = 0; i < records.Length; i++) File.WriteAllText(Path.Combine(folder.FullName, $"{i}.json"), records[i]);
        var delivery = Manager<Delivery>();
        App.ContentDeliveryManager = delivery;

        // The body runs only when the routine yields. Without downloads it must finish in the
        // first MoveNext, because the loop over a null list would throw. With downloads it may
        // wait just once, because a second SetException on the same task throws.
        for (var loading = assets.loadAssets("somewhere", liveUpdate: downloaded is not null); loading.MoveNext();)
        {
            var waiting = (IRoutineCondition)loading.Current;
            Assert.True(waiting.KeepsWaiting);
            foreach (var record in downloaded!) delivery.Receiver!.AddAsset(record);
            delivery.Download.SetException(new IOException("cut off"));   // the records that have arrived are used anyway
            Assert.False(waiting.KeepsWaiting);
        }
    }

    /// <summary>
    /// Gives one line per table, with each text in the form of a key-value pair: a table "a" with x
    /// set to "new" reads "a: [x, new]". A table without texts ends after the colon and a space.
    /// </summary>
    static string[] Texts => [.. ModelDatabase.GetAllOfType<LocData>().Select(static table => $"{table.ModelId}: {string.Join(' ', table.Loc ?? [])}")];

    [Fact]
    public void Downloaded_records_replace_installed_ones_or_are_added()
    {
        Load(
            ["""{"eTID": "a", "modelClass": "Model.LocData", "loc": {"x": "old"}}""", """{"eTID": "b", "modelClass": "Model.LocData"}"""],
            [
                new() { ["eTID"] = "c", ["modelClass"] = "Model.LocData" },
                new() { ["eTID"] = "a", ["modelClass"] = "Model.LocData", ["loc"] = new Dictionary<string, object?> { ["x"] = "new" } },
            ]);
        Assert.Equal(["a: [x, new]", "b: ", "c: "], Texts);
    }

    /// <summary>
    /// The child takes its class and x = 1 from the base record but keeps its own y = 2. The
    /// grandchild sees only what the child's record states itself, and that has no modelClass. The
    /// records "one" and "other" name each other as parent, so neither can be resolved. The
    /// repeated base record is reported, and the child still gets x from the one that has texts.
    /// </summary>
    [Fact]
    public void Records_inherit_the_fields_of_their_parent_but_not_of_their_grandparent()
    {
        Load(
        [
            """{"eTID": "grandchild", "inherits": "child", "loc": {"z": "3"}}""",
            """{"eTID": "child", "inherits": "e_base_texts", "loc": {"y": "2"}}""",
            """{"eTID": "e_base_texts", "modelClass": "Model.LocData", "loc": {"x": "1", "y": "1"}}""",
            """{"eTID": "one", "inherits": "other"}""",
            """{"eTID": "other", "inherits": "one"}""",
            """{"eTID": "e_base_texts", "modelClass": "Model.LocData"}""",
        ]);
        Assert.Equal(["child: [x, 1] [y, 2]"], Texts);   // the grandchild inherits no class, and base records are not added themselves
        Assert.Equal(["Likely duplicate etid: e_base_texts", "One or more entities do not have valid inheritance"], Problems);
    }

    /// <summary>
    /// Messages are compared by their beginning, since some go on with the detail of the underlying
    /// error, and any exception type is accepted. In the e_player row a single record collides, so
    /// that id is already taken before the record's model is added.
    /// </summary>
    [Theory]
    [InlineData("""{"eTID": "a", "inherits": "b"}""", "eTID a claims to inherit from a parent that is not defined: b")]
    [InlineData("""{"eTID": "a", "components": {"level": 3}}""", "Exception while parsing components of asset a ")]
    [InlineData("""{"eTID": "a", "components": {"event": {"levels": [{}]}}}""", "Exception while parsing components of asset a A level of an event needs an eTID.")]
    [InlineData("""{"eTID": "a", "prefab": "Prefabs/Nowhere"}""", "a has no template Prefabs/Nowhere")]
    [InlineData("""{"eTID": "a", "playerSettings": []}""", "Exception while parsing playerSettings of asset a ")]
    [InlineData("""{"eTID": "a", "notifications": {}}""", "Exception while parsing notifications of asset a ")]
    [InlineData("""{"eTID": "e_player", "modelClass": "Model.LocData"}""", "Exception while parsing model data of asset e_player: e_player already exists in the db")]
    [InlineData("""{"modelClass": "Model.LocData"}""", "Entities/0 is no record: it has no eTID.")]
    public void The_exception_for_a_broken_record_names_it(string record, string complaint) =>
        Assert.StartsWith(complaint, Assert.ThrowsAny<Exception>(() => Load([record])).Message);

    /// <summary>
    /// StringBuilder is a real .NET class, so the name could be resolved in general but is still
    /// refused. The refusal is logged and not thrown, so loading runs to its end.
    /// </summary>
    [Fact]
    public void A_record_can_only_name_the_class_of_a_model()
    {
        Load(["""{"eTID": "a", "modelClass": "System.Text.StringBuilder", "analyticsSettings": {"transmit": ["ui.open"]}}"""]);
        Assert.Equal(["Model Class doesn't exist: System.Text.StringBuilder!"], Problems);
    }

    [Fact]
    public void Each_part_of_a_record_is_passed_to_the_class_that_uses_it()
    {
        // The data object must be in place before Load, because the transmit keys end up in it:
        // "ui.open" is looked up as the pair "ui" and "open".
        AppManager.data = new(null);
        TimeStamp.Clock = new WallClock();
        Load(
        [
            """{"eTID": "settings", "analyticsSettings": {"transmit": ["ui.open"]}, "notifications": [{"Title": "Soot", "DateTime": "2027-10-31 18:30"}]}""",
            """{"eTID": "rules", "components": {"ruleset": {"tileSettings": {}, "rules": []}}}""",
            """{"eTID": "event", "components": {"event": {"json": "x", "sortIndex": 2, "levels": [{"eTID": "level", "requirements": [{}, {"counterCheck": {"counterName": "stars", "check": ">=", "value": 3}}]}]}}}""",
        ]);
        Assert.True(AppManager.data.checkTransmitCounterKey("ui", "open"));
        Assert.False(AppManager.data.checkTransmitCounterKey("ui", "close"));
        var reminder = Assert.Single(App.NotificationManager.Waiting);
        Assert.Equal(("2027-10-31 18:30::Soot:", new DateTime(2027, 10, 31, 18, 30, 0)), (reminder.ToString(), reminder.DateTimeVal));

        Assert.NotNull(Ruleset.GetRulesetByETID("rules"));
        // The ruleset's object is looked for only after a frame has run, which leaves room for a
        // deferred removal. The event's object must survive the same frame.
        Frames(1);
        Assert.False(assets.TryGetOriginalPrefab("rules", out _));   // a ruleset needs no object once its rules are read
        var gameEvent = Assert.Single(GameEventManager.GetEventList());
        // The event has one level, so index 1 is out of range and must give null, not an
        // exception.
        Assert.Equal(("event", 2, "level", null), (gameEvent.eTID, gameEvent.sortIndex, gameEvent.GetLevelAtIndex(0), gameEvent.GetLevelAtIndex(1)));
        // Two requirements are listed, but the empty one yields no check, which leaves the one
        // with the value 3.
        Assert.Equal(3, Assert.Single(gameEvent.checks!["level"]).value);
        Assert.True(assets.TryGetOriginalPrefab("event", out var pooled));
        Assert.Equal("ObjectPool", pooled.Parent!.Tag);

        // Shutdown must clear both the original objects and the static list of events, which would
        // otherwise outlive this manager.
        assets.Shutdown();
        Assert.False(assets.TryGetOriginalPrefab("event", out _));
        Assert.Empty(GameEventManager.GetEventList());
    }

    /// <summary>
    /// Lets the test control the download. The loading routine has to call SetupService before it
    /// first waits, because Load then adds records through Receiver. GetData hands out a task that
    /// stays pending until Load breaks it off, and DidFailFetch turns true at that moment.
    /// </summary>
    sealed class Delivery : ContentDeliveryManager
    {
        public IAssetManager? Receiver { get; private set; }

        public TaskCompletionSource Download { get; } = new();

        public override bool DidFailFetch => Download.Task.IsFaulted;

        public override void SetupService(string? serviceName, IAssetManager assetManager) => Receiver = assetManager;

        public override Task GetData() => Download.Task;
    }
}
