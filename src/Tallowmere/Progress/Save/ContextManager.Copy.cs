using System.Globalization;
using Quarro.Authentication;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Tallowmere.Util;

namespace Tallowmere.Progress.Save;

/// <summary>The local copy of the player: to whom it belongs, and how it is saved and loaded.</summary>
public partial class ContextManager
{
    /// <summary>The preference that contains the local copy.</summary>
    public const string BlobKey = "playerBlob";

    /// <summary>The preference with the id of the player to whom the local copy belongs.</summary>
    const string OwnerKey = "playerBlobOwner";

    /// <summary>The preference with the id of a player whose login was lost, and the reason. Deleted at the next login.</summary>
    const string LostKey = "playerBlobLost";

    /// <summary>
    /// The preference with pairs of ids, separated by spaces: that of a player whose login was lost, and that of the guest who continues with the
    /// player's copy. The guest's login may be lost as well.
    /// </summary>
    const string SuccessorKey = "playerBlobSuccessor";

    /// <summary>The preference with the random id of this data folder. It is written together with the copy.</summary>
    const string FolderKey = "playerBlobFolder";

    /// <summary>The preference with the place where the data folder was when it got its id; missing in folders that only earlier versions have used.</summary>
    const string PlaceKey = "playerBlobPlace";

    const int bufferSize = 1024;

    readonly MemoryStream buffer = new();   // reused, because it grows large
    Task writing = Task.CompletedTask;

    // ---- Ownership ----

    /// <summary>The id of the player for whom the state was loaded; null before the login. The state must not be saved under another id.</summary>
    public Pid? Owner { get; private set; }

    /// <summary>
    /// Prepares the local copy for the player who has signed in: if it belongs to another player, stores it under that
    /// player's id and restores the earlier copy of this one. If a guest has continued with that, the player gets the guest's copy.
    /// </summary>
    public void ChangeOwner(Pid player)
    {
        FinishWriting();
        Owner = player;
        ChangeOwner(Key(player));
    }

    void ChangeOwner(string id)
    {
        var owner = preferences.GetString(OwnerKey);
        if (owner == id) return;

        var holder = FindHolder(id);
        if (owner.Length > 0 && owner != holder) Move(BlobKey, AsideKey(owner));   // a copy without an owner belongs to the player who signs in
        if (!preferences.HasKey(BlobKey)) Move(AsideKey(preferences.HasKey(AsideKey(holder)) ? holder : id), BlobKey);
        if (holder != id) preferences.DeleteKey(AsideKey(id));   // older than the copy of the guest, which contains it
        ChangeSuccessors(successors => successors.Remove(id));
        preferences.SetString(OwnerKey, id);
        preferences.Save();
    }

    /// <summary>
    /// Prepares the deletion of a player's data, also before the player was loaded, when the local copy may still be another player's: moves the copies
    /// so that <see cref="KeptGames.OfOthers"/> keeps none of this player.
    /// </summary>
    public void SeparateCopyOf(Pid player)
    {
        ChangeOwner(player);
        EndSuccession();
        preferences.DeleteKey(AsideKey(Key(player)));   // an older copy, if there is one
    }

    /// <summary>Records that a player's login has ended for good, so that the next guest continues with the player's copy.</summary>
    public static void RecordLostLogin(PreferencesBase preferences, Pid player, LoginError reason)
    {
        preferences.SetString(LostKey, $"{Key(player)} {reason}");
        preferences.Save();
    }

    /// <summary>Does the same as <see cref="RecordLostLogin"/> for a player whose login is stored on this computer but cannot be read.</summary>
    /// <param name="hasAddress">Whether the player has registered an address, and can therefore sign in again.</param>
    public static void RecordUnreadableLogin(PreferencesBase preferences, bool hasAddress)
    {
        if (preferences.GetString(OwnerKey) is not { Length: > 0 } owner) return;
        preferences.SetString(LostKey, $"{owner} {(hasAddress ? LoginError.LoginUnreadable : LoginError.AccountNotFound)}");
        preferences.Save();
    }

    /// <summary>
    /// Gives a new guest the copy of the player whose login was lost. A player who can sign in again also keeps it as it is now, in case the guest
    /// registers a login of their own. Call it before <see cref="ChangeOwner(Pid)"/>. Returns why the login was lost; null if none was, or if there
    /// is no copy to continue with.
    /// </summary>
    /// <param name="player">The player who has signed in.</param>
    /// <param name="isNew">Whether the player has no save in the cloud. Only such players get the copy.</param>
    public LoginError? AdoptLostCopy(Pid player, bool isNew)
    {
        if (preferences.GetString(LostKey).Split(' ') is not [var lost, var name] || !Enum.TryParse<LoginError>(name, out var reason)) return null;

        FinishWriting();
        var canAdopt = isNew && lost != Key(player);
        if (canAdopt) ChangeOwner(lost);   // the login may have been lost before the player was loaded
        preferences.DeleteKey(LostKey);
        if (!canAdopt || !preferences.HasKey(BlobKey)) return null;

        var wasGuest = ReadSuccessors().ContainsValue(lost);   // a guest who has continued with another player's copy
        var canSignInAgain = reason is not LoginError.AccountNotFound && !wasGuest;
        if (canSignInAgain) preferences.SetString(AsideKey(lost), preferences.GetString(BlobKey));
        ChangeSuccessors(successors => successors[lost] = Key(player));
        preferences.SetString(OwnerKey, Key(player));
        preferences.Save();
        return reason;
    }

    /// <summary>Whether this guest continues with the copy of a player whose login was lost, so that the guest's copy contains that player's.</summary>
    public bool IsSuccessorOf(Pid player) => preferences.GetString(OwnerKey) is var owner && owner != Key(player) && owner == FindHolder(Key(player));

    /// <summary>
    /// Keeps the copy for its current owner, who has registered a login. The player whose copy it was before continues with the one that
    /// <see cref="AdoptLostCopy"/> has kept, or with the state in the cloud if that is newer.
    /// </summary>
    public void EndSuccession()
    {
        var owner = preferences.GetString(OwnerKey);
        if (Owner is not { } player || Key(player) != owner || !ReadSuccessors().ContainsValue(owner)) return;
        ChangeSuccessors(successors =>
        {
            foreach (var (lost, successor) in successors)
                if (successor == owner) successors.Remove(lost);
        });
        preferences.Save();
    }

    /// <summary>Returns the id of the guest who has continued with a player's copy last; the player's own id if nobody has.</summary>
    string FindHolder(string id)
    {
        var successors = ReadSuccessors();
        while (successors.Remove(id, out var successor)) id = successor;
        return id;
    }

    /// <summary>Returns the pairs in <see cref="SuccessorKey"/>.</summary>
    Dictionary<string, string> ReadSuccessors()
    {
        var successors = new Dictionary<string, string>();
        foreach (var pair in preferences.GetString(SuccessorKey).Split(' ').Chunk(2))
            if (pair is [var lost, var successor]) successors[lost] = successor;
        return successors;
    }

    void ChangeSuccessors(Action<Dictionary<string, string>> change)
    {
        var successors = ReadSuccessors();
        change(successors);
        if (successors.Count > 0) preferences.SetString(SuccessorKey, string.Join(' ', successors.Select(static pair => $"{pair.Key} {pair.Value}")));
        else preferences.DeleteKey(SuccessorKey);
    }

    /// <summary>Whether a preference must be kept when the data of this computer is deleted.</summary>
    internal static bool IsKept(string key, KeptGames games) => games switch
    {
        KeptGames.All => key.StartsWith(BlobKey, StringComparison.Ordinal) && key != LostKey,
        KeptGames.OfOthers => key == SuccessorKey || key.StartsWith(AsideKey(""), StringComparison.Ordinal) && char.IsAsciiDigit(key[^1]),
        _ => false,
    };

    /// <summary>
    /// Returns the id of the data folder. A copied or moved folder gets a new one, because the changes of two copies could otherwise not be
    /// distinguished.
    /// </summary>
    string FindFolderId()
    {
        var (known, knownPlace) = (preferences.GetString(FolderKey), preferences.GetString(PlaceKey));
        return known.Length > 0 && (knownPlace.Length == 0 || knownPlace == place) ? known : Guid.NewGuid().ToString("N");
    }

    void Move(string from, string to)
    {
        if (!preferences.HasKey(from)) return;
        preferences.SetString(to, preferences.GetString(from));
        preferences.DeleteKey(from);
    }

    /// <summary>
    /// Whether the preferences were cleared since the player signed in. The player must then not be saved, because that would restore deleted data.
    /// </summary>
    bool WerePreferencesCleared => Owner is { } owner && preferences.GetString(OwnerKey) != Key(owner);

    /// <summary>The preference with the copy of a player who is not signed in.</summary>
    static string AsideKey(string id) => $"{BlobKey}_{id}";

    static string Key(Pid player) => player.Value.ToString(CultureInfo.InvariantCulture);

    // ---- Saving ----

    /// <summary>Saves the player to the local copy. Returns an error if nothing has changed.</summary>
    public SavePlayerBlobResult TrySaveLocalBlob()
    {
        if (!ShouldSaveLocal) return new(Error(PlayerError.InternalError, "Player data is not dirty."));
        if (!IsValid) return new(Error(PlayerError.InternalError, "Player data invalid or faulted"));

        var result = SaveLocalBlob();
        if (!result.IsSuccessful) Log<ContextManager>.Error("Failed to save player: {0}", result.ErrorInfo);
        return result;
    }

    /// <summary>Saves the player to the local copy, and returns when that is on the disk.</summary>
    public SavePlayerBlobResult SaveLocalBlob()
    {
        var serialized = SerializeValid();
        if (!serialized.IsSuccessful) return serialized;

        var saved = SaveLocalBlob(serialized.Blob!);
        if (saved.IsSuccessful) ShouldSaveLocal = false;
        return saved;
    }

    /// <summary>Saves the player to the local copy during play: creates the JSON at once, but writes it on another thread, so that no frame is late.</summary>
    public async Task<SavePlayerBlobResult> SaveLocalBlobAsync()
    {
        var serialized = SerializeValid();
        if (!serialized.IsSuccessful) return serialized;

        var (player, sid) = (this.player!, this.player!.Sid);
        var writing = this.writing.ContinueWith(_ => Write(serialized.Blob!), TaskScheduler.Default);   // after the previous write, so that the newest copy remains
        this.writing = writing;
        var saved = await writing;
        if (saved.IsSuccessful && player.Sid == sid) ShouldSaveLocal = false;
        return saved;
    }

    /// <summary>Saves a dummy player to memory, so that the code is compiled before the first saves during play.</summary>
    internal static void WarmUpSaving()
    {
        var player = new PlayerState();
        for (var i = 0; i < 20_000; i++) player.Counters[$"{i}"] = i;   // a long loop makes the runtime optimise the code as well
        new ContextManager(new InMemoryPreferences()) { IsInitialized = true, player = player }.SaveLocalBlobAsync().GetAwaiter().GetResult().DiscardErrors();
    }

    SavePlayerBlobResult SerializeValid()
    {
        Log<ContextManager>.Debug("Save player state.");
        if (!IsValid) return new(Error(PlayerError.SerializationFailed, $"Player context is not valid. Loaded?{IsLoaded} Faulted?{IsFaulted}"));

        var serialized = SerializePlayer(compress: false);
        return serialized.IsSuccessful ? serialized : new(Error(PlayerError.SerializationFailed, "Failed to save player.", serialized.ErrorInfo));
    }

    public SavePlayerBlobResult SerializePlayer(bool compress)
    {
        if (!CheckInitialized(out var error)) return new(error);

        byte[] data;
        try
        {
            buffer.SetLength(0);
            JsonUtils.SerializeToStream(player, buffer, bufferSize, leaveOpen: true);
            data = buffer.ToArray();
        }
        catch (Exception failure) { return new(Error(PlayerError.SerializationFailed, "Failed to serialize data.", exception: failure)); }

        return compress
            ? new(Error(PlayerError.SerializationFailed, "Failed to compress data.", exception: new NotImplementedException("Compression of player blob not implemented yet")))
            : new(new PlayerBlob { Data = data, UncompressedSize = data.Length, Checksum = "" });
    }

    public SavePlayerBlobResult SaveLocalBlob(PlayerBlob blob)
    {
        FinishWriting();   // otherwise an older copy could overwrite this one
        return Write(blob);
    }

    SavePlayerBlobResult Write(PlayerBlob blob)
    {
        Log<ContextManager>.Debug("Save player blob to disk.");
        string text;
        try { text = JsonUtils.SerializeAsString(blob); }
        catch (Exception failure) { return new(Error(PlayerError.SerializationFailed, "Failed to serialize JSON data.", exception: failure)); }

        try
        {
            preferences.SetString(BlobKey, text);
            preferences.SetString(FolderKey, folderId);
            preferences.SetString(PlaceKey, place);
            if (WerePreferencesCleared)   // checked last, because it may have happened during this call
            {
                preferences.DeleteKey(BlobKey);
                preferences.DeleteKey(FolderKey);
                preferences.DeleteKey(PlaceKey);
            }
            if (!preferences.TrySave()) return NotSaved(null);
        }
        catch (Exception failure) { return NotSaved(failure); }

        Log<ContextManager>.Debug("Player blob saved to disk: Size={0}", StringUtils.BytesToString(text));
        return new(blob);

        static SavePlayerBlobResult NotSaved(Exception? failure) => new(Error(PlayerError.InternalError, "Failed to save to preferences.", exception: failure));
    }

    /// <summary>Blocks until all started writes have ended.</summary>
    public void FinishWriting() => writing.Wait();

    // ---- Loading ----

    public SavePlayerBlobResult LoadLocalBlob()
    {
        Log<ContextManager>.Debug("Load blob from disk.");
        if (!preferences.HasKey(BlobKey)) return new(Error(PlayerError.BlobDoesNotExist, "Local player blob doesn't exist."));

        try { return new(JsonUtils.DeserializeFromString<PlayerBlob>(preferences.GetString(BlobKey)) ?? throw new InvalidDataException("There is no envelope.")); }
        catch (Exception failure) { return new(Error(PlayerError.DeserializationFailed, "Failed to deserialize JSON data.", exception: failure)); }
    }

    /// <summary>
    /// Stores a local copy that cannot be read under another key before it is replaced, because a later version of the
    /// game may be able to read it.
    /// </summary>
    public void BackUpLocalBlob() => preferences.SetString(BlobKey + "_unreadable", preferences.GetString(BlobKey));

    /// <summary>Stores the copy that the player did not choose under another key, until the next such choice.</summary>
    public void BackUpUnchosenCopy(PlayerBlob blob) => preferences.SetString(BlobKey + "_unchosen", JsonUtils.SerializeAsString(blob));

    /// <summary>Deserialises the state in a blob. Returns null if the blob contains something else; throws if it is damaged.</summary>
    public PlayerState? DeserializePlayerState(PlayerBlob playerBlob)
    {
        if (!IsInitialized) throw new InvalidOperationException("Context not initialized");
        if (playerBlob.IsCompressed) throw new NotImplementedException("Decompression not implemented");

        return JsonUtils.DeserializeFromStream<PlayerState>(new MemoryStream(playerBlob.Data ?? []), bufferSize, leaveOpen: false);
    }

    /// <summary>The result of saving or loading the local copy. The result of an upload is a <see cref="Save.SavePlayerBlobResult"/>.</summary>
    public class SavePlayerBlobResult : Result<PlayerError>
    {
        public SavePlayerBlobResult(PlayerBlob blob) => Blob = blob;

        public SavePlayerBlobResult(ErrorInfo<PlayerError> error) : base(error) { }

        /// <summary>The blob that was written or read; null after an error.</summary>
        public PlayerBlob? Blob { get; }
    }
}
