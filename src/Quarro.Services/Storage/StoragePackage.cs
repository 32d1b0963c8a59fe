using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Storage;

public interface IStoragePackage : IDisposable
{
    StorageServiceBase Service { get; }
}

public abstract class StoragePackageBase : ServicePackage, IStoragePackage
{
    public abstract StorageServiceBase Service { get; }
}

/// <summary>Creates the storage service with the shared service client.</summary>
public sealed class StoragePackage(ServicesCommonPackageBase servicesCommon) : StoragePackageBase
{
    readonly StorageServiceBase service = new StorageService(servicesCommon.Client, servicesCommon.Settings);

    public override StorageServiceBase Service => UnlessDisposed(service);
}
