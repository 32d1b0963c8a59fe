using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Common;
using Tallowmere.App;
using Tallowmere.Util;
using Tallowmere.Util.Json;

namespace Tallowmere.Progress.Save;

/// <summary>
/// Holds the player whose game this is, knows whether it must be saved, and keeps its copy on this machine. After a fault the
/// player stands still and is not saved any more.
/// </summary>
public class ContextManager : IManager
{
    public const string BlobKey = "playerBlob";

    /// <summary>Says beside the copy whose it is.</summary>
    const string OwnerKey = "playerBlobOwner";

    const int bufferSize = 1024;
    const string notInitialized = "Player context is not initialized.";

    readonly PreferencesBase preferences;
    readonly MemoryStream buffer = new();   // kept, since it grows large
    PlayerState? _player;
    Task _writing = Task.CompletedTask;
    bool _shouldSaveRemote;

    public ContextManager(PreferencesBase? preferences = null) => this.preferences = preferences ?? new VesselPreferences();

    public bool IsInitialized { get; private set; }

    /// <summary>Whether there is a player.</summary>
    [MemberNotNullWhen(true, nameof(_player))]
    public bool IsLoaded => IsInitialized && _player is not null;

    [MemberNotNullWhen(true, nameof(FaultedError))]
    public bool IsFaulted => FaultedError is not null;

    public bool IsValid => IsLoaded && !IsFaulted;

    /// <summary>The first fault.</summary>
    public ErrorInfo? FaultedError { get; private set; }

    public PlayerState? Player
    {
        get
        {
            CheckInitialized();
            return _player;
        }
    }

    // ---- Whether to save ----

    /// <summary>When the player first changed since it last went to the cloud.</summary>
    public TimeStamp DirtyTime { get; private set; }

    public bool ShouldSaveLocal { get; set; }

    public bool ShouldSaveRemote
    {
        get => _shouldSaveRemote;
        set
        {
            if (value && !_shouldSaveRemote) DirtyTime = TimeStamp.Now;
            _shouldSaveRemote = value;
        }
    }

    /// <summary>Whoever changes the player sets it; each time counts as a newer version of the player.</summary>
    public bool ShouldSave
    {
        get => ShouldSaveLocal || ShouldSaveRemote;
        set
        {
            (ShouldSaveRemote, ShouldSaveLocal) = (value, value);
            if (_player is not null) _player.Sid++;
        }
    }

    // ---- Life ----

    public void Initialize(AppManager appManager) => IsInitialized = true;

    public void FrameUpdate()
    {
        if (IsValid) _player!.UpdateState();
    }

    public void OnPause(bool paused) { }

    public void Shutdown()
    {
        FinishWriting();   // who comes next may be somebody else
        _player?.Dispose();
        (_player, FaultedError, Owner) = (null, null, null);
    }

    /// <summary>Waits until nothing is being written any more.</summary>
    public void FinishWriting() => _writing.Wait();

    public void SetContextFaulted(ErrorInfo errorInfo) => FaultedError ??= errorInfo;

    public void CheckInitialized()
    {
        if (!IsInitialized) throw new InvalidOperationException(notInitialized);
    }

    public bool CheckInitialized([NotNullWhen(false)] out ErrorInfo<PlayerError>? error)
    {
        error = IsInitialized ? null : new(PlayerError.InternalError, notInitialized);
        return error is null;
    }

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
        if (owner.Length > 0)   // a copy that says nothing is theirs
        {
            Move(BlobKey, $"{BlobKey}_{owner}");
            Move($"{BlobKey}_{id}", BlobKey);
        }
        preferences.SetString(OwnerKey, id);
        preferences.Save();

        void Move(string from, string to)
        {
            if (!preferences.HasKey(from)) return;
            preferences.SetString(to, preferences.GetString(from));
            preferences.DeleteKey(from);
        }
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

        var (player, sid) = (_player!, _player!.Sid);
        var writing = _writing.ContinueWith(_ => Write(serialized.Blob!), TaskScheduler.Default);   // after the one before: the newest has to stay
        _writing = writing;
        var saved = await writing;
        if (saved.IsSuccessful && player.Sid == sid) ShouldSaveLocal = false;
        return saved;
    }

    /// <summary>Saves somebody to nowhere, so that the first saves in play are as fast as the others.</summary>
    internal static void RehearseSaving()
    {
        var player = new PlayerState();
        for (var i = 0; i < 20_000; i++) player.Counters[$"{i}"] = i;   // long loops are compiled once more while they run
        new ContextManager(new InMemoryPreferences()) { IsInitialized = true, _player = player }.SaveLocalBlobAsync().GetAwaiter().GetResult().DiscardErrors();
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
            JsonUtils.SerializeToStream(_player, buffer, bufferSize, leaveOpen: true);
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
            if (IsForgotten) preferences.DeleteKey(BlobKey);   // asked last, since it may have happened just now
            if (!preferences.TrySave()) return NotSaved(null);
        }
        catch (Exception failure) { return NotSaved(failure); }

        Log<ContextManager>.Debug("Player blob saved to disk: Size={0}", StringUtils.BytesToString(text));
        return new(blob);

        static SavePlayerBlobResult NotSaved(Exception? failure) => new(Error(PlayerError.InternalError, "Failed to save to preferences.", exception: failure));
    }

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

    /// <summary>Reads the record in an envelope; null when it holds something else. Raises an error for broken data.</summary>
    public PlayerState? DeserializePlayerState(PlayerBlob playerBlob)
    {
        if (!IsInitialized) throw new InvalidOperationException("Context not initialized");
        if (playerBlob.IsCompressed) throw new NotImplementedException("Decompression not implemented");

        return JsonUtils.DeserializeFromStream<PlayerState>(new MemoryStream(playerBlob.Data ?? []), bufferSize, leaveOpen: false);
    }

    public LoadPlayerResult LoadPlayer(PlayerBlob playerBlob)
    {
        if (!CheckInitialized(out var error)) return new(error);

        PlayerState? loaded;
        try { loaded = DeserializePlayerState(playerBlob); }
        catch (Exception failure) { return new(Error(PlayerError.DeserializationFailed, "Failed to deserialize player data.", exception: failure)); }

        return loaded is null
            ? new(Error(PlayerError.DeserializationFailed, "Failed to deserialize player blob. Data is not a PlayerState."))
            : LoadPlayerState(loaded);
    }

    public LoadPlayerResult LoadPlayerState(PlayerState playerState)
    {
        if (!CheckInitialized(out var error)) return new(error);

        _player?.Dispose();
        _player = playerState;
        try
        {
            _player.TakeOverClock();
            _player.PreInitialize(this);
            _player.Deserialized();
            return new(isNewBlob: false);
        }
        catch
        {
            _player = null;   // half of a player must not be saved
            throw;
        }
    }

    public NewPlayerResult NewPlayer()
    {
        if (!CheckInitialized(out var error)) return new(error);

        try
        {
            _player?.Dispose();
            _player = new();
            _player.PreInitialize(this);
            _player.SetupNew();
            return new();
        }
        catch (Exception failure)
        {
            _player = null;
            return new(Error(PlayerError.InternalError, "Failed to setup player.", exception: failure));
        }
    }

    static ErrorInfo<PlayerError> Error(PlayerError error, string message, ErrorInfo? innerError = null, Exception? exception = null) =>
        new(error, message, innerError, exception);

    public class SavePlayerBlobResult : Result<PlayerError>
    {
        public SavePlayerBlobResult(PlayerBlob blob) => Blob = blob;

        public SavePlayerBlobResult(ErrorInfo<PlayerError> error) : base(error) { }

        /// <summary>What was written or read.</summary>
        public PlayerBlob? Blob { get; }
    }

    public class LoadPlayerResult : Result<PlayerError>
    {
        public LoadPlayerResult(bool isNewBlob) => IsNewBlob = isNewBlob;

        public LoadPlayerResult(ErrorInfo<PlayerError> error) : base(error) { }

        public bool IsNewBlob { get; }
    }

    public class NewPlayerResult : Result<PlayerError>
    {
        public NewPlayerResult() { }

        public NewPlayerResult(ErrorInfo<PlayerError> error) : base(error) { }
    }
}
