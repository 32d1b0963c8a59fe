using Quarro.Qdk.Services.Common;

namespace Quarro.Authentication;

/// <summary>The package for signing in and for storing accounts.</summary>
public abstract class AuthenticationPackageBase : ServicePackage
{
    public abstract AccountStoreBase AccountStore { get; }
    public abstract SingularSsoTokenStoreBase SsoTokenStore { get; }
    public abstract AuthenticationFlowTrackingBase Tracking { get; }
    public abstract AuthenticationFlowBase Flow { get; }

    /// <summary>Null when the package was created from existing parts.</summary>
    public abstract MigrationFlowBase? MigrationFlow { get; }
}
