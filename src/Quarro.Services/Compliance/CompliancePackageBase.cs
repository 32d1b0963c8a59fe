using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance;

/// <summary>The player's way to the privacy portal, where personal data can be seen and deleted.</summary>
public abstract class CompliancePackageBase : ServicePackage
{
    public abstract ComplianceServiceBase Service { get; }
    public abstract CompliancePinCacheBase PinCache { get; }
}
