using System.Diagnostics.CodeAnalysis;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Tallowmere.App;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Progress.Save;

/// <summary>Holds the state of the current player, and whether it must be saved. After a fault, the player is neither updated nor saved.</summary>
public partial class ContextManager : IManager
{
    const string notInitialized = "Player context is not initialized.";

    readonly PreferencesBase preferences;
    readonly string place = FolderPlace.Identify(Device.DataPath);
    readonly string folderId;   // identifies the changes that are made on this computer
    PlayerState? player;
    bool shouldSaveRemote;

    public ContextManager(PreferencesBase? preferences = null)
    {
        this.preferences = preferences ?? new VesselPreferences();
        folderId = FindFolderId();
    }

    public bool IsInitialized { get; private set; }

    /// <summary>Whether a player is loaded.</summary>
    [MemberNotNullWhen(true, nameof(player))]
    public bool IsLoaded => IsInitialized && player is not null;

    [MemberNotNullWhen(true, nameof(FaultedError))]
    public bool IsFaulted => FaultedError is not null;

    public bool IsValid => IsLoaded && !IsFaulted;

    /// <summary>The first error that made the state invalid; null if there was none.</summary>
    public ErrorInfo? FaultedError { get; private set; }

    public PlayerState? Player
    {
        get
        {
            CheckInitialized();
            return player;
        }
    }

    // ---- Whether to save ----

    /// <summary>When the player first changed since the last upload.</summary>
    public TimeStamp DirtyTime { get; private set; }

    public bool ShouldSaveLocal { get; set; }

    public bool ShouldSaveRemote
    {
        get => shouldSaveRemote;
        set
        {
            if (value && !shouldSaveRemote) DirtyTime = TimeStamp.Now;
            shouldSaveRemote = value;
        }
    }

    /// <summary>
    /// Whether the player must be saved, locally or in the cloud. Set it to true after each change that the player has made: that also increases
    /// the version of the state.
    /// </summary>
    public bool ShouldSave
    {
        get => ShouldSaveLocal || ShouldSaveRemote;
        set
        {
            (ShouldSaveRemote, ShouldSaveLocal) = (value, value);
            if (player is not null) player.LastChanges[folderId] = ++player.Sid;
        }
    }

    /// <summary>
    /// Marks the state as changed by time alone, such as by new quests. It is saved like any other change, but does not count as played: a state
    /// on which another computer has played on replaces this one. It does count in a state without <see cref="PlayerState.LastChanges"/>, which would
    /// otherwise silently replace what was played elsewhere, because only the versions of such states can be compared.
    /// </summary>
    public void MarkRenewed()
    {
        if (player is { LastChanges.Count: 0 })
        {
            ShouldSave = true;
            return;
        }
        (ShouldSaveRemote, ShouldSaveLocal) = (true, true);
        if (player is not null) player.Sid++;
    }

    // ---- Lifecycle ----

    public void Initialize(AppManager appManager) => IsInitialized = true;

    public void FrameUpdate()
    {
        if (IsValid) player!.UpdateState();
    }

    public void OnPause(bool paused) { }

    public void Shutdown()
    {
        FinishWriting();   // the next player may be another one
        player?.Dispose();
        (player, FaultedError, Owner) = (null, null, null);
    }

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

    // ---- Loading and creating players ----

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

        player?.Dispose();
        player = playerState;
        try
        {
            player.ApplyClockOffset();
            player.PreInitialize(this);
            player.Deserialized();
            return new(isNewBlob: false);
        }
        catch
        {
            player = null;   // a partly initialised player must not be saved
            throw;
        }
    }

    public NewPlayerResult NewPlayer()
    {
        if (!CheckInitialized(out var error)) return new(error);

        try
        {
            player?.Dispose();
            player = new();
            player.PreInitialize(this);
            player.SetupNew();
            return new();
        }
        catch (Exception failure)
        {
            player = null;
            return new(Error(PlayerError.InternalError, "Failed to setup player.", exception: failure));
        }
    }

    static ErrorInfo<PlayerError> Error(PlayerError error, string message, ErrorInfo? innerError = null, Exception? exception = null) =>
        new(error, message, innerError, exception);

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
