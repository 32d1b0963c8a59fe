using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;
using Quarro.Qdk.Services.Messaging;
using Quarro.Qdk.Services.Track;

namespace Quarro.Authentication.Impl;

/// <inheritdoc/>
public sealed class AuthenticationPackage : AuthenticationPackageBase
{
    readonly AccountStoreBase accountStore = null!;
    readonly SingularSsoTokenStoreBase ssoTokenStore = null!;
    readonly AuthenticationFlowTrackingBase tracking = null!;
    readonly AuthenticationFlowBase authenticationFlow = null!;
    readonly MigrationFlowBase? migrationFlow;

    /// <param name="preferences">Stores the accounts, encrypted.</param>
    public AuthenticationPackage(
        AuthenticationFlowSettings settings, IdentityPackageBase identityPackage, MessagingPackageBase messagingPackage, TrackPackageBase trackPackage,
        ServicesCommonPackageBase servicesCommon, PreferencesBase preferences, IList<LoginChannelBase> loginChannels)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(settings, "settings");
        checks.NotNull(identityPackage, "identityPackage");
        checks.NotNull(messagingPackage, "messagingPackage");
        checks.NotNull(trackPackage, "trackPackage");
        checks.NotNull(servicesCommon, "servicesCommon");
        checks.NotNull(preferences, "preferences");
        checks.NotNull(loginChannels, "loginChannels");
        if (!checks.IsSuccessful) return;

        accountStore = new AccountStorePreferences(ProtectedPreferences.Protect(preferences), servicesCommon.Settings.QuarroAppId!);
        ssoTokenStore = new SingularSsoTokenStoreWrappingMultiple(CreateTokenStore(settings.DisableSso));
        tracking = new AuthenticationFlowTracking(trackPackage.Service);
        var flow = new AuthenticationFlow(
            settings, accountStore, ssoTokenStore, tracking, identityPackage.Service, messagingPackage.Service, servicesCommon.Client, loginChannels);
        authenticationFlow = flow;
        migrationFlow = new MigrationFlow(settings, identityPackage.Service, flow, flow);
        Own(migrationFlow, flow, tracking, ssoTokenStore, accountStore);
    }

    /// <summary>Creates a package from existing parts, so that one of them can be replaced. It has no migration flow.</summary>
    public AuthenticationPackage(
        AccountStoreBase accountStore, SingularSsoTokenStoreBase ssoTokenStore, AuthenticationFlowTrackingBase tracking, AuthenticationFlowBase authenticationFlow)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(accountStore, "accountStore");
        checks.NotNull(ssoTokenStore, "ssoTokenStore");
        checks.NotNull(tracking, "tracking");
        checks.NotNull(authenticationFlow, "authenticationFlow");
        if (!checks.IsSuccessful) return;

        (this.accountStore, this.ssoTokenStore, this.tracking, this.authenticationFlow) = (accountStore, ssoTokenStore, tracking, authenticationFlow);
        Own(authenticationFlow, tracking, ssoTokenStore, accountStore);
    }

    public override AccountStoreBase AccountStore => accountStore;
    public override SingularSsoTokenStoreBase SsoTokenStore => ssoTokenStore;
    public override AuthenticationFlowTrackingBase Tracking => tracking;
    public override AuthenticationFlowBase Flow => authenticationFlow;
    public override MigrationFlowBase? MigrationFlow => migrationFlow;

    static SsoTokenStoreBase CreateTokenStore(bool disableSso) => disableSso ? new SsoTokenStoreNoOp() : new SsoTokenStoreAndroid();
}
