using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Messaging;

public abstract class MessagingPackageBase : ServicePackage
{
    public abstract MessagingServiceBase Service { get; }
}

/// <summary>Creates the messaging service with the shared service client.</summary>
public sealed class MessagingPackage(ServicesCommonPackageBase servicesCommon) : MessagingPackageBase
{
    readonly MessagingServiceBase service = new MessagingService(servicesCommon.Client);

    public override MessagingServiceBase Service => UnlessDisposed(service, "Messaging Package is disposed");
}
