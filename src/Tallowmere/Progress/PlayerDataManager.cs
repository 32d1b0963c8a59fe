using System.Numerics;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Storage;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Tallowmere.Util.Json;

namespace Tallowmere.Progress;

/// <summary>How a player came into the game.</summary>
public sealed class LoginResult : Result
{
    public LoginResult(ErrorInfo error) : base(error) { }

    public LoginResult(bool firstTime) => FirstTime = firstTime;

    /// <summary>Whether the player is new.</summary>
    public bool FirstTime { get; }
}

/// <summary>
/// Keeps the player in the cloud too: takes over the newer of the two copies when the game starts, and uploads some time after
/// each change. Where another copy of the game plays on with the same save, this one stops uploading.
/// </summary>
public class PlayerDataManager : BaseManager
{
    /// <summary>Seconds from a change to its upload, so that many changes go together.</summary>
    public const int SaveDelay = 25;

    CloudSave? cloud;
    bool didPauseDuringSave;

    public bool IsSaving { get; private set; }

    /// <summary>Another copy of the game has replaced the save: this one goes on for itself.</summary>
    public bool IsRefused { get; private set; }

    /// <summary>An upload that was on its way when the game was paused has got no answer.</summary>
    public bool DidTimeoutDuringPause { get; private set; }

    new ContextManager Context => base.Context!;

    /// <summary>Lets the signed-in player into the game, as the newer of the two copies has them. It needs an answer from the cloud.</summary>
    public async Task<LoginResult> Login()
    {
        if (!CheckValidWithError(out var error)) return new(error);
        if (_appManager!.GetPlayerId() is not { } player || _appManager.SocialEngine?.Storage?.Service is not { } storage) return Failed("no player id when logging in");

        var save = new CloudSave(storage, player);
        var (text, problem) = await save.Load();
        if (problem is not null) return Failed($"Failed to retrieve blob: {problem}");

        var isNew = EnterPlayer() && text is null;
        TakeNewer(text);
        cloud = save;
        return new(isNew);

        static LoginResult Failed(string why) => new(new ErrorInfo(null, why));
    }

    /// <summary>Lets the player into the game who was here before, or a new one. Tells whether it is a new one.</summary>
    public bool EnterPlayer()
    {
        var saved = Context.LoadLocalBlob();
        var failure = saved.IsSuccessful ? Context.LoadPlayer(saved.Blob!).ErrorInfo : saved.ErrorInfo;
        if (failure is not null && failure.Error is not PlayerError.BlobDoesNotExist)
        {
            Log<PlayerDataManager>.Error("The saved player cannot be read and is set aside: {0}", failure);
            Context.SetLocalBlobAside();
        }
        if (failure is null) return false;

        var made = Context.NewPlayer();
        if (!made.IsSuccessful) throw new InvalidOperationException($"failed to create new player blob: {made.ErrorInfo}");
        Context.TrySaveLocalBlob().DiscardErrors();   // it has logged them
        return true;
    }

    /// <summary>Saves here and starts an upload at once.</summary>
    public void TrySaveRemoteImmediate()
    {
        if (cloud is not null && Context.ShouldSaveRemote && !IsSaving) _ = UploadPlayerBlob(cloud);
        else Context.TrySaveLocalBlob().DiscardErrors();   // it has logged them
    }

    public override void OnPause(bool paused) => didPauseDuringSave |= paused && IsSaving;

    protected override void OnShutdown()
    {
        base.OnShutdown();
        cloud = null;
        IsSaving = IsRefused = DidTimeoutDuringPause = didPauseDuringSave = false;
    }

    protected override void OnFrameUpdate()
    {
        if (Context.ShouldSaveRemote && cloud is not null && !IsSaving && (TimeStamp.Now - Context.DirtyTime).TotalSeconds > SaveDelay) TrySaveRemoteImmediate();
    }

    void TakeNewer(string? text)
    {
        var local = Context.Player!.Sid;
        if (text is null)
        {
            Context.ShouldSaveRemote = true;
            return;
        }
        try
        {
            var player = Context.DeserializePlayerState(JsonUtils.DeserializeFromString<PlayerBlob>(text)!) ?? throw new InvalidDataException("It holds no player.");
            if (player.Sid > local) Context.LoadPlayerState(player).DiscardErrors();
            else Context.ShouldSaveRemote = player.Sid < local;
        }
        catch (Exception failure)
        {
            Log<PlayerDataManager>.Error<Exception>("Remote blob is not a PlayerState, using local blob as replacement: {0}", failure);
            Context.ShouldSaveRemote = true;
        }
    }

    async Task UploadPlayerBlob(CloudSave save)
    {
        var saved = Context.SaveLocalBlob();
        if (!saved.IsSuccessful)
        {
            Log<PlayerDataManager>.Error("Failed to save local blob: {0}", saved.ErrorInfo);
            if (saved.ErrorValue is PlayerError.InternalError) saved = Context.SerializePlayer(compress: false);   // the cloud can keep what this computer cannot
        }

        (IsSaving, Context.ShouldSaveRemote) = (saved.IsSuccessful, false);
        if (!IsSaving) return;

        var error = await save.Save(JsonUtils.SerializeAsString(saved.Blob));
        if (cloud != save) return;   // the game has begun anew meanwhile

        DidTimeoutDuringPause |= didPauseDuringSave && save.HasTimedOut;
        IsSaving = didPauseDuringSave = false;
        if (error is null) return;

        Log<PlayerDataManager>.Error("Failed to upload blob: {0}", error);
        if (error is StorageError.CasMismatch)
        {
            (cloud, IsRefused) = (null, true);
            _appManager!.UIManager?.ShowFlyoutText("Your game goes on in another window", Vector3.Zero, FlyoutGroup.Unique);
        }
        else Context.ShouldSaveRemote = true;   // later again
    }
}
