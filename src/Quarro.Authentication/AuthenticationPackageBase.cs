using Quarro.Qdk.Services.Common;

namespace Quarro.Authentication;

/// <summary>All that has to do with who the player is.</summary>
public abstract class AuthenticationPackageBase : ServicePackage
{
    public abstract AccountStoreBase AccountStore { get; }
    public abstract SingularSsoTokenStoreBase SsoTokenStore { get; }
    public abstract AuthenticationFlowTrackingBase Tracking { get; }
    public abstract AuthenticationFlowBase Flow { get; }

    /// <summary>Null in a package that was put together from parts.</summary>
    public abstract MigrationFlowBase? MigrationFlow { get; }
}
