namespace Quarro.Qdk.Services.Common;

/// <summary>Holds the settings and the service client that all service packages share.</summary>
public abstract class ServicesCommonPackageBase : ServicePackage
{
    public abstract ServicesSettings Settings { get; }
    public abstract ServiceClientBase Client { get; }
}
