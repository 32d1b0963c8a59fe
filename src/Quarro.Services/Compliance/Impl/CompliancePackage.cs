using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance.Impl;

/// <summary>Creates the compliance service and its PIN cache, which use the shared service client.</summary>
public sealed class CompliancePackage : CompliancePackageBase
{
    readonly ComplianceService service;
    readonly CompliancePinCache pinCache;

    /// <param name="servicesCommon">The service client and its settings.</param>
    /// <param name="preferences">The preferences that store the PINs, encrypted.</param>
    public CompliancePackage(ServicesCommonPackageBase servicesCommon, PreferencesBase preferences)
    {
        service = new(servicesCommon.Client);
        pinCache = new(preferences, service, servicesCommon.Client);
    }

    public override ComplianceServiceBase Service => service;
    public override CompliancePinCacheBase PinCache => pinCache;
}
