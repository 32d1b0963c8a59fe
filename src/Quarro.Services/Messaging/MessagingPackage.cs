using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Messaging;

public abstract class MessagingPackageBase : ServicePackage
{
    public abstract MessagingServiceBase Service { get; }
}

/// <summary>The messaging service over the service client that all services share.</summary>
public sealed class MessagingPackage(ServicesCommonPackageBase servicesCommon) : MessagingPackageBase
{
    readonly MessagingServiceBase service = new MessagingService(servicesCommon.Client);

    public override MessagingServiceBase Service => WhileAlive(service, "Messaging Package is disposed");
}
