using System.Diagnostics.CodeAnalysis;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Tallowmere.App;
using Tallowmere.Util;

namespace Tallowmere.Progress.Save;

/// <summary>
/// Holds the player whose game this is, and knows whether it must be saved; the other part keeps its copy on this machine. After
/// a fault the player stands still and is not saved any more.
/// </summary>
public partial class ContextManager : IManager
{
    const string notInitialized = "Player context is not initialized.";

    readonly PreferencesBase preferences;
    readonly string folderId;   // tells the changes that are made here from those of other computers
    PlayerState? player;
    bool shouldSaveRemote;

    public ContextManager(PreferencesBase? preferences = null)
    {
        this.preferences = preferences ?? new VesselPreferences();
        folderId = this.preferences.GetString(FolderKey) is { Length: > 0 } known ? known : Guid.NewGuid().ToString("N");
    }

    public bool IsInitialized { get; private set; }

    /// <summary>Whether there is a player.</summary>
    [MemberNotNullWhen(true, nameof(player))]
    public bool IsLoaded => IsInitialized && player is not null;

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
            return player;
        }
    }

    // ---- Whether to save ----

    /// <summary>When the player first changed since it last went to the cloud.</summary>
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

    /// <summary>Whoever changes the player sets it; each time counts as a newer version of the player.</summary>
    public bool ShouldSave
    {
        get => ShouldSaveLocal || ShouldSaveRemote;
        set
        {
            (ShouldSaveRemote, ShouldSaveLocal) = (value, value);
            if (player is not null) player.LastChanges[folderId] = ++player.Sid;
        }
    }

    // ---- Life ----

    public void Initialize(AppManager appManager) => IsInitialized = true;

    public void FrameUpdate()
    {
        if (IsValid) player!.UpdateState();
    }

    public void OnPause(bool paused) { }

    public void Shutdown()
    {
        FinishWriting();   // who comes next may be somebody else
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

    // ---- Who plays ----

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
            player.TakeOverClock();
            player.PreInitialize(this);
            player.Deserialized();
            return new(isNewBlob: false);
        }
        catch
        {
            player = null;   // half of a player must not be saved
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
