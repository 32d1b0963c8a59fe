using Quarro.Core.ErrorHandling;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Storage;

public interface IStoragePackage : IDisposable
{
    /// <summary>Null after disposal.</summary>
    StorageServiceBase? Service { get; }
}

public abstract class StoragePackageBase : IStoragePackage
{
    public abstract StorageServiceBase? Service { get; }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);
}

/// <summary>The storage service over the service client that all services share.</summary>
public sealed class StoragePackage(ServicesCommonPackageBase servicesCommon) : StoragePackageBase
{
    readonly StorageServiceBase service = new StorageService(servicesCommon.Client!, servicesCommon.Settings!);
    bool disposed;

    public override StorageServiceBase? Service => Preconditions.False(disposed, "disposed") ? service : null;

    protected override void Dispose(bool disposing) => disposed = true;
}
