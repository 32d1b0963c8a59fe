using Quarro.Qdk.Services.Common;

namespace Quarro.Authentication;

/// <summary>All that has to do with who the player is. What is not there is null.</summary>
public abstract class AuthenticationPackageBase : ServicePackage
{
    public abstract AccountStoreBase? AccountStore { get; }
    public abstract SingularSsoTokenStoreBase? SsoTokenStore { get; }
    public abstract AuthenticationFlowTrackingBase? Tracking { get; }
    public abstract AuthenticationFlowBase? Flow { get; }
    public abstract MigrationFlowBase? MigrationFlow { get; }
}
