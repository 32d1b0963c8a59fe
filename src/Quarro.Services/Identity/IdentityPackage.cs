using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Identity;

public abstract class IdentityPackageBase
{
    public abstract IdentityServiceBase Service { get; }
}

/// <summary>Creates the identity service with the shared service client.</summary>
public sealed class IdentityPackage(ServicesCommonPackageBase servicesCommon) : IdentityPackageBase
{
    readonly IdentityService identityService = new(servicesCommon.Client);

    public override IdentityServiceBase Service => identityService;
}
