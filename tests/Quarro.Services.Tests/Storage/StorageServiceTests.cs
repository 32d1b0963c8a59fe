/*
 * Runs the storage service against the test back end, from single blobs to groups, appended texts
 * and counters. xUnit builds the class anew for each test, so each starts with a new player and no
 * blobs of its own. Most tests go through real saves and reads, while the one about HTTP statuses
 * plans the raw answer and checks only how it is interpreted. Failures come back as error values
 * in the result, not as exceptions.
 */
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Storage;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Storage;

public sealed class StorageServiceTests : SignInTest
{
    readonly Install install;
    readonly Pid player;

    public StorageServiceTests()
    {
        install = StartAsNewPlayer();
        player = PlayerOf(install);
    }

    StorageServiceBase Storage => install.Storage;

    [Fact]
    public void A_blob_is_created_read_changed_and_deleted()
    {
        var id = new BlobId(player, "notes");
        Assert.Equal(StorageError.DoesNotExist, Await(Storage.GetBlob(id, BlobType.Regular)).ErrorValue);
        var first = Await(Storage.CreateBlob(id, BlobType.Regular, "one", null)).Cas;
        Assert.Equal(StorageError.AlreadyExists, Await(Storage.CreateBlob(id, BlobType.Regular, "again", null)).ErrorValue);
        Assert.Equal(first, Await(Storage.GetBlobCas(id, BlobType.Regular)).Cas);

        // Passing the token of the version one already has saves the transfer: the text comes back
        // empty and IsBlobChanged is false. With an outdated token, as two lines below, the full
        // new text is returned.
        var same = Await(Storage.GetBlob(id, BlobType.Regular, first)).Blob!;
        Assert.Equal(("", first, false), (same.Blob, same.Cas, same.IsBlobChanged));
        var second = Await(Storage.SaveBlob(id, "two", first, false, null)).Cas;
        Assert.Equal("two", Await(Storage.GetBlob(id, BlobType.Regular, first)).Blob!.Blob);

        // The first token went out of date when "two" was saved, so deleting with it is refused
        // and the blob stays for the next call.
        Assert.Equal(StorageError.CasMismatch, Await(Storage.DeleteBlob(id, BlobType.Regular, first)).ErrorValue);
        Await(Storage.DeleteBlob(id, BlobType.Regular, second)).AssertSuccess();
        Assert.Equal(StorageError.DoesNotExist, Await(Storage.DeleteBlob(id, BlobType.Regular, null)).ErrorValue);
    }

    /// <summary>
    /// Characters with a meaning in addresses must survive the way to the back end and back. Names
    /// that are empty or only dots fail with InternalError.
    /// </summary>
    [Theory]
    [InlineData("a/../b ?c=1#d%2F", true)]
    [InlineData("Wörter", true)]
    [InlineData("..", false)]
    [InlineData(".", false)]
    [InlineData("", false)]
    public void Names_of_blobs_can_contain_special_characters_and_unusable_ones_are_refused(string name, bool isUsable)
    {
        var saved = Await(Storage.SaveBlob(new(player, name), "text", null, false, null));
        Assert.Equal(isUsable, saved.IsSuccessful);
        if (isUsable) Assert.Equal("text", Await(Storage.GetBlobs([player], name, false)).Blobs!.Single().Value.Blob!.Blob);
        else Assert.Equal(StorageError.InternalError, saved.ErrorValue);
    }

    [Fact]
    public void Each_of_several_blobs_has_its_own_result()
    {
        BlobId one = new(player, "one"), two = new(player, "two");
        Await(Storage.SaveBlob(one, "text", null, false, null));
        // A missing blob does not fail the whole call: its own entry carries the error.
        var found = Await(Storage.GetBlobs([one, two], false)).Blobs!;
        Assert.Equal("text", found[one].Blob!.Blob);
        Assert.Equal(StorageError.DoesNotExist, found[two].ErrorValue);

        // "is var" matches anything and only gives the blob a name, so that text and token can be
        // compared together. A blob that is deleted as it is read comes back with a default token,
        // since there is no version left to refer to.
        Assert.Equal(("text", default), Await(Storage.GetBlobs([one], false, deleteOnGet: true)).Blobs![one].Blob is var last ? (last!.Blob, last.Cas) : default);
        Assert.Equal(StorageError.DoesNotExist, Await(Storage.GetBlobs([one], false)).Blobs![one].ErrorValue);
    }

    [Fact]
    public void Texts_can_be_appended_to_and_counters_incremented()
    {
        var id = new BlobId(player, "log");
        Assert.Equal(3, Await(Storage.AppendToBlob(id, "one", null)).NewLength);
        // Three letters were there and three are added, hence 6. The result is looked up with an
        // id made in the test, so BlobId has to compare by value.
        Assert.Equal(6, Await(Storage.AppendToBlobs("log", [player], "two")).Appends![id].NewLength);

        var stars = new BlobId(player, "stars");
        Assert.Equal(StorageError.NegativeInitialValue, Await(Storage.CreateIncrementBlob(stars, BlobType.Increment, -1, null)).ErrorValue);
        Await(Storage.CreateIncrementBlob(stars, BlobType.Increment, 5, null)).AssertSuccess();
        // The counter was created as Increment and is changed here as PrivateIncrement, yet both
        // reach the same value: 5 + 2 = 7. The next call names no amount and adds 1.
        Assert.Equal(7, Await(Storage.IncrementBlob(stars, BlobType.PrivateIncrement, 2, true, null)).NewValue);
        Assert.Equal(8, Await(Storage.IncrementBlobs([player], "stars", null)).Blobs![stars].NewValue);
        Assert.Equal(8, Await(Storage.GetIncrementBlobs([player], "stars")).Blobs![stars].NewValue);

        // With an empty list of players the call fails as a whole, with a message instead of an
        // empty result.
        var refused = Await(Storage.IncrementBlobs([], "stars", null));
        Assert.Equal((StorageError.InternalError, "increments parameter cannot be longer than pids parameter"), (refused.ErrorValue, refused.ErrorInfo!.Message));
    }

    const string Entry = """{"data": {"Player": {"PLAYER": ENTRY}}}""";

    /// <summary>
    /// An expected error of null means success. The status_code inside the entry decides, so "1.0"
    /// succeeds even with HTTP 500. For "0.0" a deleteWithCas message outranks the reason, and
    /// without error_data the error is Unknown. An entry without status_code, or one that makes the
    /// JSON invalid, such as 1.2.3, gives InternalError.
    /// </summary>
    [Theory]
    [InlineData(200, """{"status_code": "0.0", "error_data": {"deleteWithCas": "Incorrect CAS", "reason": "No data."}}""", StorageError.CasMismatch)]
    [InlineData(200, """{"status_code": "0.0"}""", StorageError.Unknown)]
    [InlineData(500, """{"status_code": "0.0", "error_data": {"reason": "No data."}}""", StorageError.DoesNotExist)]
    [InlineData(500, """{"status_code": "1.0", "data": {"cas": "12"}}""", null)]
    [InlineData(200, """{"data": {"cas": "12"}}""", StorageError.InternalError)]
    [InlineData(200, "1.2.3", StorageError.InternalError)]
    [InlineData(500, "1.2.3", StorageError.InternalError)]
    public void The_result_is_read_from_the_answer_whatever_its_HTTP_status(int status, string entry, StorageError? error)
    {
        // Replace respects case, so PLAYER is filled in while the key "Player" stays as it is.
        Server.Faults.Plan(Fault.Reply(status, Entry.Replace("PLAYER", player.ToString()).Replace("ENTRY", entry)), "blob/Player");
        var saved = Await(Storage.SaveBlob(install.Save, "text", null, false, null));
        Assert.Equal(error, saved.IsSuccessful ? null : saved.ErrorValue);
    }

    [Theory]
    [InlineData("", 0)]
    [InlineData(null, 0)]
    [InlineData("17", 17)]
    [InlineData("x", 0)]
    public void A_token_that_is_no_number_is_converted_to_zero(string? text, long value) => Assert.Equal(value, new Cas(text).ToLong());
}
