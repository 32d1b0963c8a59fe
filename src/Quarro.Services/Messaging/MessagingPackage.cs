using Quarro.Core.ErrorHandling;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Messaging;

public abstract class MessagingPackageBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Null after disposal.</summary>
    public abstract MessagingServiceBase? Service { get; }

    protected abstract void Dispose(bool disposing);
}

/// <summary>The messaging service over the service client that all services share.</summary>
public sealed class MessagingPackage(ServicesCommonPackageBase servicesCommon) : MessagingPackageBase
{
    readonly MessagingServiceBase service = new MessagingService(servicesCommon.Client!);
    bool isDisposed;

    public override MessagingServiceBase? Service => Preconditions.False(isDisposed, "Messaging Package is disposed") ? service : null;

    protected override void Dispose(bool disposing) => isDisposed = true;
}
