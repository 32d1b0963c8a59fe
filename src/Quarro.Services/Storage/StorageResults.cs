using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Storage;

public enum StorageError
{
    Unknown = -1,

    /// <summary>The request was not sent, or its response cannot be read. A write may have taken effect nevertheless.</summary>
    InternalError = -2,
    AlreadyExists = -3,
    DoesNotExist = -4,

    /// <summary>Another client has changed the blob: read it again before writing.</summary>
    CasMismatch = -5,
    NegativeInitialValue = -6,
}

public sealed class BlobDataResult : Result<StorageError>
{
    public BlobDataResult(BlobData blob) => Blob = blob;
    public BlobDataResult(ErrorInfo<StorageError> errorInfo) : base(errorInfo) { }

    /// <summary>Null if the request failed.</summary>
    public BlobData? Blob { get; }
}

public sealed class CasResult : Result<StorageError>
{
    public CasResult(Cas cas) => Cas = cas;
    public CasResult(ErrorInfo<StorageError> errorInfo) : base(errorInfo) { }

    /// <summary>The current token of the blob.</summary>
    public Cas Cas { get; }
}

public sealed class AppendResult : Result<StorageError>
{
    public AppendResult(long newLength) => NewLength = newLength;
    public AppendResult(ErrorInfo<StorageError> errorInfo) : base(errorInfo) { }

    public long NewLength { get; }
}

public sealed class IncrementResult : Result<StorageError>
{
    public IncrementResult(long? newValue) => NewValue = newValue;
    public IncrementResult(ErrorInfo<StorageError> errorInfo) : base(errorInfo) { }

    /// <summary>Null if it was not requested.</summary>
    public long? NewValue { get; }
}

// The results of requests for several blobs. Each blob has a result of its own.

public sealed class MultiBlobDataResult : Result<StorageError>
{
    public MultiBlobDataResult(Dictionary<BlobId, BlobDataResult> blobs) => Blobs = blobs;
    public MultiBlobDataResult(ErrorInfo<StorageError> errorInfo) : base(errorInfo) { }

    public Dictionary<BlobId, BlobDataResult>? Blobs { get; }
}

public sealed class MultiCasResult : Result<StorageError>
{
    public MultiCasResult(Dictionary<BlobId, CasResult> blobs) => Blobs = blobs;
    public MultiCasResult(ErrorInfo<StorageError> errorInfo) : base(errorInfo) { }

    public Dictionary<BlobId, CasResult>? Blobs { get; }
}

public sealed class MultiAppendResult : Result<StorageError>
{
    public MultiAppendResult(Dictionary<BlobId, AppendResult> appends) => Appends = appends;
    public MultiAppendResult(ErrorInfo<StorageError> errorInfo) : base(errorInfo) { }

    public Dictionary<BlobId, AppendResult>? Appends { get; }
}

public sealed class MultiIncrementResult : Result<StorageError>
{
    public MultiIncrementResult(Dictionary<BlobId, IncrementResult> blobs) => Blobs = blobs;
    public MultiIncrementResult(ErrorInfo<StorageError> errorInfo) : base(errorInfo) { }

    public Dictionary<BlobId, IncrementResult>? Blobs { get; }
}
