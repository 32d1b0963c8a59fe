/*
 * Serves the reading, writing and deleting of texts and counters kept in the blobs table. A route
 * turns its request into slots through Own or Readable, which refuse a wrong player, and hands
 * them to Reply, which runs one action per slot and gathers the entries. All slots are built
 * before the first action runs, so a refusal ends the request before anything is written. A
 * failure inside an action is only an entry of its own, and the other slots still go on.
 */
using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Storage;

/// <summary>
/// Stores texts and counters of players, above all saved games. Replacing a text requires its latest version (CAS), so two copies of the game
/// cannot overwrite each other's save. Answers contain an entry with the outcome for each name and player.
/// </summary>
sealed class StorageService : Service
{
    const string Succeeded = "1.0";
    const string Unchanged = "1.1";
    const string Failed = "0.0";

    /// <summary>The kinds of stored data, and the operation that writes to each.</summary>
    static readonly Dictionary<string, Func<Slot, JsonObject, JsonObject>> kinds = new()
    {
        ["blob"] = Save,
        ["privateBlob"] = Save,
        ["appendBlob"] = Append,
        ["incBlob"] = Increase,
        ["privateIncBlob"] = Increase,
    };

    /// <summary>
    /// The primary key makes INSERT OR REPLACE in Slot.Put replace the earlier row instead of
    /// adding a second one. A null in expires means never, and Slot.Find treats a row whose time
    /// has passed as absent.
    /// </summary>
    public override string Tables => """
        CREATE TABLE IF NOT EXISTS blobs(
            player INTEGER NOT NULL REFERENCES players,
            kind TEXT NOT NULL,
            name TEXT NOT NULL,
            text TEXT NOT NULL,
            cas INTEGER NOT NULL,
            expires INTEGER,
            PRIMARY KEY(player, kind, name));
        """;

    /// <summary>
    /// POST on a single slot only creates, whatever the kind, while PUT uses the writer that kinds
    /// holds for it. The app in the path does not become part of a slot, so it does not separate
    /// data.
    /// </summary>
    public override Route[] Routes =>
    [
        new("POST", "storage/v1/app/{app}/blobs/users/get", call => ReadNamed(call, "blob")),
        new("POST", "storage/v1/app/{app}/appendBlobs/users/get", call => ReadNamed(call, "appendBlob")),
        new("POST", "storage/v1/app/{app}/incBlobs/users/get", call => ReadNamed(call, "incBlob")),
        new("POST", "storage/v1/app/{app}/{kind}/{name}/users/get", ReadOfPlayers),
        new("POST", "storage/v1/app/{app}/{kind}/{name}/users/put", WriteOfPlayers),
        new("GET", "storage/v1/app/{app}/{kind}/{name}/user/{player}", call => Reply([Readable(call)], slot => Read(slot, call))),
        new("POST", "storage/v1/app/{app}/{kind}/{name}/user/{player}", call => Reply([Own(call)], slot => Create(slot, Payload(call)))),
        new("PUT", "storage/v1/app/{app}/{kind}/{name}/user/{player}", call => Reply([Own(call)], slot => kinds[slot.Kind](slot, Payload(call)))),
        new("DELETE", "storage/v1/app/{app}/{kind}/{name}/user/{player}", call => Reply([Own(call)], slot => Delete(slot, call.Query("cas")))),
    ];

    static Answer ReadNamed(Call call, string kind)
    {
        var players = Payload(call).List("ids");
        var names = Payload(call).List("blob-names");
        // The two lists are paired by position: ids 5, 5 with names a, b read both texts of player
        // 5. Zip would silently drop the surplus of a longer list.
        if (players.Count != names.Count)
            throw Refusal.Malformed("Each player needs a name.");

        return ReadAll(call, players.Zip(names, (player, name) => (kind, name.Text() ?? "", player.Number())));
    }

    static Answer ReadOfPlayers(Call call) =>
        ReadAll(call, Payload(call).List("ids").Select(player => (call["kind"], call["name"], player.Number())));

    static Answer ReadAll(Call call, IEnumerable<(string Kind, string Name, long? Player)> wanted)
    {
        // Reading with deletion changes data, so it needs the rights of Own even for a kind that
        // others may read.
        var delete = call.Query("delete-on-get") == "true";
        return Reply(
            [.. wanted.Select(blob => delete ? Own(call, blob.Kind, blob.Name, blob.Player) : Readable(call, blob.Kind, blob.Name, blob.Player))],
            slot =>
            {
                // The entry has to be built first, because Clear removes the row that it is read
                // from.
                var entry = Read(slot, call);
                if (delete)
                    slot.Clear();

                return entry;
            });
    }

    /// <summary>Writes a value for each of several players. If there are fewer values than players, the last one is used for the rest.</summary>
    static Answer WriteOfPlayers(Call call)
    {
        var payload = Payload(call);
        var players = payload.List("ids");
        var values = payload.List("values");
        if (values.Count == 0)
            throw Refusal.Malformed("There is no value.");

        // ToList runs every ownership check now, so one refused player stops the request before
        // the first write.
        var slots = players.Select(player => Own(call, call["kind"], call["name"], player.Number())).ToList();
        var next = 0;
        return Reply(slots, slot =>
        {
            // With values 10, 20 and three players, the index goes 0, 1, 1, which gives 10, 20,
            // 20. This relies on Reply acting once per slot in list order.
            var value = values[Math.Min(next++, values.Count - 1)];
            // The value is cloned because a JSON node can have only one parent, and this one
            // belongs to the payload and may serve several players. No version is passed on, so
            // Save answers with a failure for a player who already has a text.
            return kinds[slot.Kind](slot, new JsonObject
            {
                ["value"] = value?.DeepClone(),
                ["return-blob"] = payload.Text("return-blob"),
                ["create-on-null"] = "true",
            });
        });
    }

    static JsonObject Read(Slot slot, Call call)
    {
        if (slot.Find() is not { } blob)
            return Failure("No data.");

        // Without if-cas-differ the query is null, which equals no version, so the data is sent.
        if (call.Query("if-cas-differ") == blob.Cas.ToString(CultureInfo.InvariantCulture))
            return new JsonObject { ["status_code"] = Unchanged };

        return Success(blob, call.Query("cas-only") == "1" ? null : Value(slot, blob));
    }

    static JsonObject Create(Slot slot, JsonObject payload)
    {
        if (slot.Find() != null)
            return Failure("Data present.");

        // A missing value compares as false here and is left to RequireText below.
        if (IsCounter(slot) && payload.Number("value") < 0)
            return Failure("Negative value is not allowed.");

        return Success(slot.Put(payload.RequireText("value"), payload.Number("ttl")));
    }

    static JsonObject Save(Slot slot, JsonObject payload)
    {
        // A missing version becomes empty text, which matches no number. If the stored version is
        // 42, only "42" replaces the text; "41" or nothing fails.
        var known = payload.Text("cas") ?? "";
        if (slot.Find() is { } blob)
        {
            if (known != blob.Cas.ToString(CultureInfo.InvariantCulture))
                return Failure("Post save.Cannot create.Data present.");
        }
        else if (payload.Flag("create-on-null") == false)
        {
            // Only an explicit false forbids creating; without the flag, a new text is stored and
            // any version sent is ignored.
            return Failure("No data.");
        }

        return Success(slot.Put(payload.RequireText("value"), payload.Number("ttl")));
    }

    static JsonObject Append(Slot slot, JsonObject payload)
    {
        // No version is checked, and an absent text counts as empty, so the first append creates
        // it. Put also sets the expiry anew from this payload.
        var blob = slot.Put(slot.Find()?.Text + payload.RequireText("value"), payload.Number("ttl"));
        var entry = Success(blob);
        // Counts UTF-16 units, not bytes.
        entry["appendBlobSize"] = blob.Text.Length;
        return entry;
    }

    static JsonObject Increase(Slot slot, JsonObject payload)
    {
        var more = payload.Number("value") ?? 0;
        var before = slot.Find();
        if (before == null && payload.Flag("create-on-null") == false)
            return Failure("No data.");

        // Only the first value must not be negative: an existing 3 increased by -5 becomes -2.
        if (before == null && more < 0)
            return Failure("Negative value is not allowed.");

        // The sum is formed in 128 bits, so it cannot overflow before it is clamped: the largest
        // long plus 1 stays the largest long.
        var sum = (long)Int128.Clamp((Int128)long.Parse(before?.Text ?? "0", CultureInfo.InvariantCulture) + more, long.MinValue, long.MaxValue);
        var blob = slot.Put(sum.ToString(CultureInfo.InvariantCulture), payload.Number("ttl"));
        return Success(blob, payload.Flag("return-blob") == true ? sum : null);
    }

    static JsonObject Delete(Slot slot, string? known)
    {
        if (slot.Find() is not { } blob)
            return Failure("No data.");

        // Without a version, the deletion is unconditional.
        if (known != null && known != blob.Cas.ToString(CultureInfo.InvariantCulture))
            return new JsonObject { ["status_code"] = Failed, ["error_data"] = new JsonObject { ["deleteWithCas"] = "Incorrect CAS" } };

        slot.Clear();
        return Success(blob);
    }

    /// <summary>
    /// Delegates are equal if they call the same method, so this holds for each kind that is mapped
    /// to Increase. The lookup needs a known kind, which Find ensures.
    /// </summary>
    static bool IsCounter(Slot slot) => kinds[slot.Kind] == Increase;

    /// <summary>
    /// Counters are stored as text but answered as JSON numbers.
    /// </summary>
    static JsonNode Value(Slot slot, Slot.Blob blob) =>
        IsCounter(slot) ? long.Parse(blob.Text, CultureInfo.InvariantCulture) : blob.Text;

    static JsonObject Success(Slot.Blob blob, JsonNode? value = null)
    {
        var data = new JsonObject { ["cas"] = blob.Cas };
        if (value != null)
            data["blob"] = value;

        return new JsonObject { ["status_code"] = Succeeded, ["data"] = data };
    }

    static JsonObject Failure(string reason) =>
        new() { ["status_code"] = Failed, ["error_data"] = new JsonObject { ["reason"] = reason } };

    /// <summary>
    /// Nests the entries by name, then by player: name a of player 5 is found under data, a, 5. If
    /// a slot occurs twice, the action runs twice and the later entry replaces the earlier one.
    /// </summary>
    static Answer Reply(IReadOnlyList<Slot> slots, Func<Slot, JsonObject> act)
    {
        var data = new JsonObject();
        foreach (var slot in slots)
        {
            if (data[slot.Name] is not JsonObject players)
                data[slot.Name] = players = [];

            players[slot.Player.ToString(CultureInfo.InvariantCulture)] = act(slot);
        }

        return Answer.Json(new JsonObject { ["data"] = data });
    }

    static JsonObject Payload(Call call) => call.Json.Object("payload") ?? throw Refusal.Malformed("\"payload\" is missing.");

    /// <summary>Returns the slot that a request names. Refuses slots of other players.</summary>
    static Slot Own(Call call) => Own(call, call["kind"], call["name"], JsonValue.Create(call["player"]).Number());

    static Slot Own(Call call, string kind, string name, long? player)
    {
        var slot = Find(call, kind, name, player);
        Session.In(call).Require(slot.Player);
        return slot;
    }

    /// <summary>Returns the slot that a request names. Refuses slots of other players, except for saved games that the session may read.</summary>
    static Slot Readable(Call call) => Readable(call, call["kind"], call["name"], JsonValue.Create(call["player"]).Number());

    static Slot Readable(Call call, string kind, string name, long? player)
    {
        var slot = Find(call, kind, name, player);
        // Kinds other than "blob" stay private to their player, so they take the stricter check.
        if (kind != "blob")
            return Own(call, kind, name, player);

        Session.In(call).RequireReading(call, slot.Player);
        return slot;
    }

    /// <summary>
    /// Only builds the slot, without looking for a row. Callers must still check the session.
    /// </summary>
    static Slot Find(Call call, string kind, string name, long? player) => kinds.ContainsKey(kind) && player != null
        ? new Slot(call, kind, name, player.Value)
        : throw Refusal.Malformed("The kind of the data is unknown, or the player is missing.");
}
