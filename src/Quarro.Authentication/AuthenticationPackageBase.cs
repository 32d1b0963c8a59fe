namespace Quarro.Authentication;

/// <summary>All that has to do with who the player is. What is not there is null.</summary>
public abstract class AuthenticationPackageBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public abstract AccountStoreBase? AccountStore { get; }
    public abstract SingularSsoTokenStoreBase? SsoTokenStore { get; }
    public abstract AuthenticationFlowTrackingBase? Tracking { get; }
    public abstract AuthenticationFlowBase? Flow { get; }
    public abstract MigrationFlowBase? MigrationFlow { get; }

    protected abstract void Dispose(bool disposing);
}
