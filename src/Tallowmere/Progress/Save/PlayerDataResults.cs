using Quarro.Core.Util;
using Quarro.Qdk.Services.Storage;

namespace Tallowmere.Progress.Save;

/// <summary>The result of loading the player at the login.</summary>
public sealed class LoginResult : Result
{
    public LoginResult(ErrorInfo error) : base(error) { }

    public LoginResult(PlayerBlob blob, GetPlayerBlobResult fetched, bool firstTime) => (Blob, BlobResult, FirstTime) = (blob, fetched, firstTime);

    /// <summary>Whether the player is new.</summary>
    public bool FirstTime { get; }

    /// <summary>The result of downloading the player's save; null after an error.</summary>
    public GetPlayerBlobResult? BlobResult { get; }

    /// <summary>The save that was loaded or created; null after an error.</summary>
    public PlayerBlob? Blob { get; }
}

/// <summary>The result of downloading a save.</summary>
public sealed class GetPlayerBlobResult : Result<StorageError>
{
    public GetPlayerBlobResult(ErrorInfo<StorageError> error) : base(error) { }

    /// <summary>Creates the result for a save that exists but cannot be read.</summary>
    public GetPlayerBlobResult(ErrorInfo<StorageError> error, Cas? cas) : base(error) => BlobCas = cas;

    public GetPlayerBlobResult(PlayerBlob blob, Cas? cas) => (Blob, BlobCas) = (blob, cas);

    public PlayerBlob? Blob { get; }

    /// <summary>The token of the save, which an upload that replaces the save must name.</summary>
    public Cas? BlobCas { get; }

    /// <summary>Always null.</summary>
    public Cas? HashCas => null;
}

public sealed class SavePlayerBlobResult : Result<StorageError>
{
    public SavePlayerBlobResult(ErrorInfo<StorageError> error) : base(error) { }

    public SavePlayerBlobResult(Cas cas) => BlobCas = cas;

    /// <summary>The token of the new save; null after an error.</summary>
    public Cas? BlobCas { get; }
}

/// <summary>The result of saving the player locally and in the cloud. <see cref="SaveResult"/> is the result of the upload.</summary>
public sealed class UploadBlobResult : Result
{
    public UploadBlobResult(ErrorInfo error) : base(error) { }

    public UploadBlobResult(SavePlayerBlobResult saved) => SaveResult = saved;

    public SavePlayerBlobResult? SaveResult { get; }
}

public sealed class DeletePlayerBlobResult : Result<StorageError>
{
    public DeletePlayerBlobResult() { }

    public DeletePlayerBlobResult(ErrorInfo<StorageError> error) : base(error) { }
}
