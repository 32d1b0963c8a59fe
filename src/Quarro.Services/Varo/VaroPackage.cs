using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Varo;

public abstract class VaroPackageBase : ServicePackage
{
    public abstract VaroServiceBase Service { get; }
}

/// <summary>The experiment service over the service client that all services share.</summary>
public sealed class VaroPackage(ServicesCommonPackageBase servicesCommon) : VaroPackageBase
{
    readonly VaroServiceBase service = new VaroService(servicesCommon.Client, servicesCommon.Settings);

    public override VaroServiceBase Service => WhileAlive(service);
}
