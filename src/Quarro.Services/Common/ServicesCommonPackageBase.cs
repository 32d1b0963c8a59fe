namespace Quarro.Qdk.Services.Common;

/// <summary>What all service packages share: the settings and the one service client.</summary>
public abstract class ServicesCommonPackageBase : ServicePackage
{
    /// <summary>Null after disposal.</summary>
    public abstract ServicesSettings? Settings { get; }

    /// <summary>Null after disposal.</summary>
    public abstract ServiceClientBase? Client { get; }
}
