namespace Quarro.Qdk.Services.Common;

/// <summary>What all service packages share: the settings and the one service client.</summary>
public abstract class ServicesCommonPackageBase : ServicePackage
{
    public abstract ServicesSettings Settings { get; }
    public abstract ServiceClientBase Client { get; }
}
