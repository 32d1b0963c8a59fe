using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Qdk.Services.Storage;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Util;
using Tallowmere.Util.Json;

namespace Tallowmere.Progress;

/// <summary>
/// Keeps the player in the cloud too: takes over the newer of the two copies when the player is signed in, and uploads some time after
/// each change. Where another copy of the game plays on with the same save, this one stops uploading.
/// </summary>
public class PlayerDataManager : BaseManager
{
    /// <summary>Seconds from a change to its upload, so that many changes go together.</summary>
    public const int SaveDelay = 25;

    static readonly TimeSpan pause = TimeSpan.FromSeconds(30);

    CloudSave? cloud;

    /// <summary>Another copy of the game has replaced the save.</summary>
    public event Action? Refused;

    public bool IsSaving { get; private set; }

    ContextManager Context => _appManager!.Context!;

    /// <summary>Begins as soon as the save can be read; a missing network is waited for.</summary>
    public async Task Login(CloudSave save)
    {
        for (var (text, error) = await save.Load(); IsValid; (text, error) = await save.Load())
        {
            if (error is null)
            {
                TakeNewer(text);
                cloud = save;
                return;
            }
            Log<PlayerDataManager>.Info("The save cannot be read yet: {0}", error);
            await TaskUtil.Delay(pause);
        }
    }

    /// <summary>Saves here and starts an upload at once.</summary>
    public void TrySaveRemoteImmediate()
    {
        if (cloud is not null && Context.ShouldSaveRemote && !IsSaving) _ = UploadPlayerBlob(cloud);
        else Context.TrySaveLocalBlob().DiscardErrors();   // it has logged them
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
        IsSaving = false;
        if (error is null || !IsValid) return;

        Log<PlayerDataManager>.Error("Failed to upload blob: {0}", error);
        if (error is StorageError.CasMismatch)
        {
            cloud = null;
            Refused?.Invoke();
        }
        else Context.ShouldSaveRemote = true;   // later again
    }
}
