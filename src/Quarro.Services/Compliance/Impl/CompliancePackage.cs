using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance.Impl;

/// <summary>The compliance service over the service client that all services share.</summary>
public sealed class CompliancePackage : CompliancePackageBase
{
    readonly ComplianceService service;
    readonly CompliancePinCache pinCache;

    /// <param name="servicesCommon">The service client and its settings.</param>
    /// <param name="preferences">Where PINs are remembered, encrypted.</param>
    public CompliancePackage(ServicesCommonPackageBase servicesCommon, PreferencesBase preferences)
    {
        service = new(servicesCommon.Client);
        pinCache = new(preferences, service, servicesCommon.Client);
    }

    public override ComplianceServiceBase Service => service;
    public override CompliancePinCacheBase PinCache => pinCache;
}
