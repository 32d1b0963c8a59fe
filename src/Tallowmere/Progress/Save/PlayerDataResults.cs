using Quarro.Core.Util;
using Quarro.Qdk.Services.Storage;

namespace Tallowmere.Progress.Save;

/// <summary>How a player came into the game.</summary>
public sealed class LoginResult : Result
{
    public LoginResult(ErrorInfo error) : base(error) { }

    public LoginResult(PlayerBlob blob, GetPlayerBlobResult fetched, bool firstTime) => (Blob, BlobResult, FirstTime) = (blob, fetched, firstTime);

    /// <summary>Whether the player is new.</summary>
    public bool FirstTime { get; }

    /// <summary>What the cloud had of them.</summary>
    public GetPlayerBlobResult? BlobResult { get; }

    /// <summary>The copy that is played.</summary>
    public PlayerBlob? Blob { get; }
}

/// <summary>A save as the cloud has it.</summary>
public sealed class GetPlayerBlobResult : Result<StorageError>
{
    public GetPlayerBlobResult(ErrorInfo<StorageError> error) : base(error) { }

    /// <summary>For a save that is there, but cannot be read.</summary>
    public GetPlayerBlobResult(ErrorInfo<StorageError> error, Cas? cas) : base(error) => BlobCas = cas;

    public GetPlayerBlobResult(PlayerBlob blob, Cas? cas) => (Blob, BlobCas) = (blob, cas);

    public PlayerBlob? Blob { get; }

    /// <summary>Its state, to be named by whoever replaces it.</summary>
    public Cas? BlobCas { get; }

    /// <summary>Always empty.</summary>
    public Cas? HashCas => null;
}

public sealed class SavePlayerBlobResult : Result<StorageError>
{
    public SavePlayerBlobResult(ErrorInfo<StorageError> error) : base(error) { }

    public SavePlayerBlobResult(Cas cas) => BlobCas = cas;

    /// <summary>The new state.</summary>
    public Cas? BlobCas { get; }
}

/// <summary>How saving here and sending it went. Whether the cloud took it stands in <see cref="SaveResult"/>.</summary>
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
