using Quarro.Core.ErrorHandling;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Varo;

public abstract class VaroPackageBase : IDisposable
{
    /// <summary>Null after disposal.</summary>
    public abstract VaroServiceBase? Service { get; }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);
}

/// <summary>The experiment service over the service client that all services share.</summary>
public sealed class VaroPackage(ServicesCommonPackageBase servicesCommon) : VaroPackageBase
{
    readonly VaroServiceBase service = new VaroService(servicesCommon.Client!, servicesCommon.Settings!);
    bool disposed;

    public override VaroServiceBase? Service => Preconditions.False(disposed, "disposed") ? service : null;

    protected override void Dispose(bool disposing) => disposed = true;
}
