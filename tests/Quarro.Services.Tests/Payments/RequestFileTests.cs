/*
 * Exercises PassthroughDataRepository on real files in a temporary folder, which the constructor
 * makes the data path and Dispose deletes. Open builds a new repository over the same file, so
 * calling it again stands for a restart of the game, and what the second one finds must have been
 * written by the first. LockedFiles makes loading or saving fail on demand, for the tests in which
 * requests must outlive an unreadable file or a failed move from the older format.
 */
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Payments.IAP;
using Quarro.Payments.IAP.Impl;
using Vessel.Tests;
using Machine = Vessel.Device;

namespace Quarro.Services.Tests.Payments;

/// <summary>Tests of the file with the open purchase requests, also when it is damaged or cannot be read.</summary>
public sealed class RequestFileTests : SceneTest
{
    const string name = "requests", legacyName = "old.json";

    /// <summary>
    /// Field initializers run before the constructor body, so before holds the earlier data path
    /// that Dispose has to restore.
    /// </summary>
    readonly string before = Machine.DataPath, folder = Directory.CreateTempSubdirectory("requests").FullName;

    public RequestFileTests() => Machine.DataPath = folder;

    string FilePath => Path.Combine(folder, name + ".json");

    public override void Dispose()
    {
        Machine.DataPath = before;
        Directory.Delete(folder, recursive: true);
        base.Dispose();
    }

    static PassthroughDataRepository Open(IOServiceBase? files = null) => new(files ?? new FileIOService(""), name, new PurchaseRequestLegacySerializer(files ?? new FileIOService(""), legacyName));

    static PassthroughData Request(string id, string product = "p", PurchasableItem? item = null) =>
        new(id, product, new(2026, 12, 1, 0, 0, 0, DateTimeKind.Utc), new(new Dictionary<string, object?> { ["for"] = id }), item);

    static string? Payer(PassthroughDataRepository requests, string transaction) => requests.FindByTransactionId(transaction).Value?.PurchaseRequestId;

    [Fact]
    public void Requests_and_their_transactions_are_loaded_after_a_restart()
    {
        var first = Open();
        Assert.True(first.Add(Request("a")) && first.Add(Request("b")) && first.Associate("a", "t"));
        // Unknown ids, null and a list without a known request change nothing and return false.
        Assert.False(first.Associate("c", "t") || first.Add(null) || first.Remove("c") || first.Remove([Request("c")], null));

        var second = Open();
        Assert.Equal("a", Payer(second, "t"));
        Assert.Equal("a", second.FindByPurchaseRequestId("a").Value!.Metadata["for"]);
        Assert.Null(second.FindByPurchaseRequestId("a").Value!.PurchasableItem);
        // A transaction belongs to one request at a time: giving t to b takes it away from a.
        Assert.True(second.Associate("b", "t"));
        Assert.Equal(("b", "t", true), (Payer(second, "t"), second.GetAssociated("b").Value, second.GetAssociated("a").IsEmpty));

        var removed = new List<string>();
        // One known request in the list is enough for true, and the callback runs just for b, the
        // one removed.
        Assert.True(second.Remove([Request("b"), Request("c")], data => removed.Add(data.PurchaseRequestId!)));
        Assert.Equal(("b", null), (Assert.Single(removed), Payer(Open(), "t")));
    }

    [Theory]
    [InlineData("")]
    [InlineData("{\"passthroughData\": {\"a\": {\"request_id\": \"\\u00")]
    [InlineData("[]")]
    public void A_damaged_file_is_set_aside_when_a_new_one_is_written(string damaged)
    {
        File.WriteAllText(FilePath, damaged);
        var requests = Open();
        Assert.Equal(damaged, File.ReadAllText(FilePath));   // not touched until there is something to write
        Assert.True(requests.Add(Request("b")));
        Assert.Equal(damaged, File.ReadAllText(Directory.GetFiles(folder, "*unreadable*").Single()));
        Assert.True(Open().FindByPurchaseRequestId("b").IsSet);
    }

    [Fact]
    public void No_request_is_lost_when_the_file_cannot_be_read_for_a_while()
    {
        Assert.True(Open().Add(Request("a")));
        var files = new LockedFiles { IsLocked = true };
        var requests = Open(files);
        Assert.False(requests.Add(Request("b")));   // not written, since that would replace the file that could not be read
        files.IsLocked = false;
        // b stayed in memory although its Add returned false, so this save writes a from the file,
        // b from memory and c together.
        Assert.True(requests.Add(Request("c")));
        Assert.All(["a", "b", "c"], id => Assert.True(Open().FindByPurchaseRequestId(id).IsSet));

        files.IsLocked = true;
        requests = Open(files);
        // LockedFiles still refuses to load or set aside, so success here depends on the file
        // being absent.
        File.Delete(FilePath);
        Assert.True(requests.Add(Request("d")));   // the file is gone, so nothing would be replaced
    }

    [Fact]
    public void The_file_of_an_older_version_is_deleted_only_after_its_requests_were_saved()
    {
        // Covers an id given as number and as text, which count as the same request, an entry that
        // is no object, one without most fields, and one whose request the new file already has.
        const string legacy = """
            [{"request_id": 5, "product_id": "p", "start_time_8601": "x", "metadata": {}, "transaction_id": "t"},
             {"request_id": "5", "product_id": "q", "start_time_8601": "x", "metadata": {}, "transaction_id": "u"}, 7, {"request_id": "6"},
             {"request_id": "a", "product_id": "p", "start_time_8601": "x", "metadata": {}, "transaction_id": "", "purchasable_item": {"id": "i", "product_id": "p"}}]
            """;
        var old = Path.Combine(folder, legacyName);
        Assert.True(Open().Add(Request("a")));
        File.WriteAllText(old, legacy);
        using (var log = new CapturedLog())
        {
            // Requests of the older file are usable at once even if they cannot be saved, but the
            // file must then stay, since nothing else on disk holds them.
            var held = new LockedFiles { CannotSave = true };
            Assert.Equal("5", Payer(Open(held), "t"));
            Assert.True(File.Exists(old));
            Assert.Contains(log.Messages, static line => line.StartsWith("Loaded mutliple", StringComparison.Ordinal));
        }

        var requests = Open();
        Assert.False(File.Exists(old));
        // The first of two entries with the same id wins: t leads to 5, while u belonged to the
        // dropped second entry.
        Assert.Equal(("5", null), (Payer(requests, "t"), Payer(requests, "u")));
        Assert.Equal("i", requests.FindByPurchaseRequestId("a").Value!.PurchasableItem!.ProductCode);   // only the older file had the product of this request

        File.WriteAllText(old, "[{\"request_id\": \"\\u00");
        // A text cut off inside an escape cannot be parsed, so the file is kept.
        Open();
        Assert.True(File.Exists(old));
    }

    [Fact]
    public void PreferencesIOService_stores_texts_in_the_preferences()
    {
        var texts = new PreferencesIOService("p", new InMemoryPreferences());
        // With an empty prefix the id is used alone, and the extension is left out too.
        Assert.Equal(("p-x-json", "x"), (texts.GenerateStorageId("x", "json"), new PreferencesIOService("", new InMemoryPreferences()).GenerateStorageId("x", "json")));
        Assert.True(texts.SaveString("x", "1", "json"));
        // An empty text is refused, and the value saved before it remains.
        Assert.False(texts.SaveString("x", "", "json"));
        Assert.Equal("1", texts.LoadString("x", "json").Value());
        Assert.True(texts.SetAside("x", "json"));
        Assert.False(texts.Exists("x", "json") || texts.LoadString("x", "json").IsSuccessful);
    }

    sealed class LockedFiles() : FileIOService("")
    {
        public bool IsLocked { get; set; }
        public bool CannotSave { get; set; }

        public override Result<string, ErrorInfo> LoadString(string id, string? extensionName) => IsLocked ? Failed("held", null) : base.LoadString(id, extensionName);
        public override bool SetAside(string id, string? extensionName) => !IsLocked && base.SetAside(id, extensionName);
        public override bool SaveString(string? id, string? obj, string? extensionName) => !CannotSave && base.SaveString(id, obj, extensionName);
    }
}
