using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance;

/// <summary>The package for the privacy portal, where players can see and delete their personal data.</summary>
public abstract class CompliancePackageBase : ServicePackage
{
    public abstract ComplianceServiceBase Service { get; }
    public abstract CompliancePinCacheBase PinCache { get; }
}
