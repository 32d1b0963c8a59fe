using System.Globalization;
using Quarro.Authentication;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Tallowmere.Util;

namespace Tallowmere.Progress.Save;

/// <summary>The player's copy on this machine: whose it is, and how it is written and read.</summary>
public partial class ContextManager
{
    public const string BlobKey = "playerBlob";

    /// <summary>Says beside the copy whose it is.</summary>
    const string OwnerKey = "playerBlobOwner";

    /// <summary>The player whose login was lost, and the reason, until somebody plays again.</summary>
    const string LostKey = "playerBlobLost";

    /// <summary>A player whose login was lost, and the guest who continues with their copy.</summary>
    const string SuccessorKey = "playerBlobSuccessor";

    /// <summary>The random id of this data folder, which is written together with the copy.</summary>
    const string FolderKey = "playerBlobFolder";

    const int bufferSize = 1024;

    readonly MemoryStream buffer = new();   // kept, since it grows large
    Task writing = Task.CompletedTask;

    // ---- Whose it is ----

    /// <summary>For whom the player was loaded. Nobody else's save may take it in.</summary>
    public Pid? Owner { get; private set; }

    /// <summary>Makes room for somebody who has signed in: puts another player's copy away under their id, and brings back what was put away of this one.</summary>
    public void ChangeOwner(Pid player)
    {
        FinishWriting();
        Owner = player;
        string id = Key(player), owner = preferences.GetString(OwnerKey);
        if (owner == id) return;
        if (preferences.GetString(SuccessorKey) == $"{id} {owner}") preferences.DeleteKey(SuccessorKey);   // the login was found again: its player continues with what the guest has played
        else if (owner.Length > 0)   // a copy that says nothing is theirs
        {
            Move(BlobKey, $"{BlobKey}_{owner}");
            Move($"{BlobKey}_{id}", BlobKey);
        }
        preferences.SetString(OwnerKey, id);
        preferences.Save();
    }

    /// <summary>Notes that the local services refuse a player's login for good, so that the next guest continues with the player's copy.</summary>
    public static void NoteLostLogin(PreferencesBase preferences, Pid player, LoginError reason)
    {
        preferences.SetString(LostKey, $"{Key(player)} {reason}");
        preferences.Save();
    }

    /// <summary>Notes the same when the login on this computer cannot be read.</summary>
    /// <param name="hasAddress">Whether the player can sign in again.</param>
    public static void NoteUnreadableLogin(PreferencesBase preferences, bool hasAddress)
    {
        if (preferences.GetString(OwnerKey) is not { Length: > 0 } owner) return;
        preferences.SetString(LostKey, $"{owner} {(hasAddress ? LoginError.LoginUnreadable : LoginError.AccountNotFound)}");
        preferences.Save();
    }

    /// <summary>
    /// Gives a new guest the copy of the player whose login was lost. Call it before <see cref="ChangeOwner"/>. Returns why the login was lost;
    /// null if none was, or if there is no copy to continue with.
    /// </summary>
    /// <param name="player">Who has signed in.</param>
    /// <param name="isNew">Whether nothing is saved for them in the cloud. Others continue with what they have.</param>
    public LoginError? TakeOverLostCopy(Pid player, bool isNew)
    {
        if (preferences.GetString(LostKey).Split(' ') is not [var lost, var name] || !Enum.TryParse<LoginError>(name, out var reason)) return null;

        FinishWriting();
        preferences.DeleteKey(LostKey);
        var aside = $"{BlobKey}_{lost}";
        var isInPlace = preferences.GetString(OwnerKey) == lost;
        if (!isNew || !preferences.HasKey(isInPlace ? BlobKey : aside)) return null;

        preferences.SetString(SuccessorKey, $"{lost} {Key(player)}");
        if (isInPlace) preferences.SetString(OwnerKey, Key(player));
        else Move(aside, $"{BlobKey}_{Key(player)}");
        preferences.Save();
        return reason;
    }

    /// <summary>Keeps the guest's copy apart from that of the player before them, who may sign in again. Saved together with the next change.</summary>
    public void ForgetSuccessor() => preferences.DeleteKey(SuccessorKey);

    void Move(string from, string to)
    {
        if (!preferences.HasKey(from)) return;
        preferences.SetString(to, preferences.GetString(from));
        preferences.DeleteKey(from);
    }

    /// <summary>Whether the preferences were emptied since. Who does that wants this computer to remember nobody.</summary>
    bool IsForgotten => Owner is { } owner && preferences.GetString(OwnerKey) != Key(owner);

    static string Key(Pid player) => player.Value.ToString(CultureInfo.InvariantCulture);

    // ---- Saving ----

    /// <summary>Saves the player if it has changed.</summary>
    public SavePlayerBlobResult TrySaveLocalBlob()
    {
        if (!ShouldSaveLocal) return new(Error(PlayerError.InternalError, "Player data is not dirty."));
        if (!IsValid) return new(Error(PlayerError.InternalError, "Player data invalid or faulted"));

        var result = SaveLocalBlob();
        if (!result.IsSuccessful) Log<ContextManager>.Error("Failed to save player: {0}", result.ErrorInfo);
        return result;
    }

    /// <summary>Saves the player, and returns when they are on the disk.</summary>
    public SavePlayerBlobResult SaveLocalBlob()
    {
        var serialized = SerializeValid();
        if (!serialized.IsSuccessful) return serialized;

        var saved = SaveLocalBlob(serialized.Blob!);
        if (saved.IsSuccessful) ShouldSaveLocal = false;
        return saved;
    }

    /// <summary>The same in the middle of play: only the record is taken at once, and written beside the frames.</summary>
    public async Task<SavePlayerBlobResult> SaveLocalBlobAsync()
    {
        var serialized = SerializeValid();
        if (!serialized.IsSuccessful) return serialized;

        var (player, sid) = (this.player!, this.player!.Sid);
        var writing = this.writing.ContinueWith(_ => Write(serialized.Blob!), TaskScheduler.Default);   // after the one before: the newest has to stay
        this.writing = writing;
        var saved = await writing;
        if (saved.IsSuccessful && player.Sid == sid) ShouldSaveLocal = false;
        return saved;
    }

    /// <summary>Saves somebody to nowhere, so that the first saves in play are as fast as the others.</summary>
    internal static void RehearseSaving()
    {
        var player = new PlayerState();
        for (var i = 0; i < 20_000; i++) player.Counters[$"{i}"] = i;   // long loops are compiled once more while they run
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
        FinishWriting();   // an older one must not come after this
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
            if (IsForgotten)   // asked last, since it may have happened just now
            {
                preferences.DeleteKey(BlobKey);
                preferences.DeleteKey(FolderKey);
            }
            if (!preferences.TrySave()) return NotSaved(null);
        }
        catch (Exception failure) { return NotSaved(failure); }

        Log<ContextManager>.Debug("Player blob saved to disk: Size={0}", StringUtils.BytesToString(text));
        return new(blob);

        static SavePlayerBlobResult NotSaved(Exception? failure) => new(Error(PlayerError.InternalError, "Failed to save to preferences.", exception: failure));
    }

    /// <summary>Waits until nothing is being written any more.</summary>
    public void FinishWriting() => writing.Wait();

    // ---- Loading ----

    public SavePlayerBlobResult LoadLocalBlob()
    {
        Log<ContextManager>.Debug("Load blob from disk.");
        if (!preferences.HasKey(BlobKey)) return new(Error(PlayerError.BlobDoesNotExist, "Local player blob doesn't exist."));

        try { return new(JsonUtils.DeserializeFromString<PlayerBlob>(preferences.GetString(BlobKey)) ?? throw new InvalidDataException("There is no envelope.")); }
        catch (Exception failure) { return new(Error(PlayerError.DeserializationFailed, "Failed to deserialize JSON data.", exception: failure)); }
    }

    /// <summary>Keeps a copy that cannot be read beside the one that will replace it: a later version may know what to do with it.</summary>
    public void SetLocalBlobAside() => preferences.SetString(BlobKey + "_unreadable", preferences.GetString(BlobKey));

    /// <summary>Keeps the copy over which the player has preferred another one, until the next such choice.</summary>
    public void SetUnchosenAside(PlayerBlob blob) => preferences.SetString(BlobKey + "_unchosen", JsonUtils.SerializeAsString(blob));

    /// <summary>Reads the record in an envelope; null when it holds something else. Raises an error for broken data.</summary>
    public PlayerState? DeserializePlayerState(PlayerBlob playerBlob)
    {
        if (!IsInitialized) throw new InvalidOperationException("Context not initialized");
        if (playerBlob.IsCompressed) throw new NotImplementedException("Decompression not implemented");

        return JsonUtils.DeserializeFromStream<PlayerState>(new MemoryStream(playerBlob.Data ?? []), bufferSize, leaveOpen: false);
    }

    /// <summary>How it went with the copy here. What the cloud answered is told by <see cref="Save.SavePlayerBlobResult"/>.</summary>
    public class SavePlayerBlobResult : Result<PlayerError>
    {
        public SavePlayerBlobResult(PlayerBlob blob) => Blob = blob;

        public SavePlayerBlobResult(ErrorInfo<PlayerError> error) : base(error) { }

        /// <summary>What was written or read.</summary>
        public PlayerBlob? Blob { get; }
    }
}
