using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Varo;

/// <summary>Provides Varo, the experiment service.</summary>
public abstract class VaroPackageBase : ServicePackage
{
    public abstract VaroServiceBase Service { get; }
}

/// <summary>Creates the experiment service with the shared service client.</summary>
public sealed class VaroPackage(ServicesCommonPackageBase servicesCommon) : VaroPackageBase
{
    readonly VaroServiceBase service = new VaroService(servicesCommon.Client, servicesCommon.Settings);

    public override VaroServiceBase Service => UnlessDisposed(service);
}
