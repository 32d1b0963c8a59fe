using Quarro.Authentication;
using Quarro.Authentication.Impl;
using Quarro.Core.Net;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;
using Quarro.Qdk.Services.Messaging;
using Quarro.Qdk.Services.Storage;
using Quarro.Qdk.Services.Track;
using Quarro.Services.Tests.Track;

namespace Quarro.Services.Tests.Authentication;

/// <summary>The kit's packages as the game on one computer builds them at its start. Pass the preferences of an earlier install to simulate a restart.</summary>
sealed class Install : IDisposable
{
    readonly VesselWebClient web;
    readonly ServicesCommonPackage common;
    readonly StoragePackage storage;
    readonly AuthenticationPackage authentication;

    public Install(Uri services, ThreadDispatcherBase dispatcher, PreferencesBase preferences, Person? person = null, IList<LoginChannelBase>? channels = null, double timeout = 10, TrackSettings? track = null)
    {
        (Preferences, Person) = (preferences, person ?? new());
        var net = new NetSettings.Builder().Build();
        web = new(net, dispatcher);
        Net = new(web, dispatcher, net, null);
        common = new(Net, new ServicesSettings.Builder
        {
            QuarroAppId = "7",
            QuarroServiceUrl = services.ToString(),
            ServiceTimeoutTimeSpan = TimeSpan.FromSeconds(timeout),
            ThreadDispatcher = dispatcher,
            MinimumCompressionLength = null,
        }.Build());
        storage = new(common);
        Track = track is null ? new TrackPackageNoOp() : new TrackPackage(common, dispatcher.GenerateHeartBeat()!, Net, dispatcher, preferences, track);
        Identity = new IdentityPackage(common).Service;
        Messaging = new MessagingPackage(common).Service;

        VesselAuthentication.Register(preferences);
        authentication = new(
            new AuthenticationFlowSettings.Builder(Person) { HandleFrictionlessRecovery = Person.AtRecovery }.Build(),
            new IdentityPackage(common), new MessagingPackage(common), Track, common, preferences, channels ?? []);
    }

    public NetPackage Net { get; }
    public TrackPackageBase Track { get; }
    public PreferencesBase Preferences { get; }
    public Person Person { get; }
    public ServicesCommonPackageBase Common => common;
    public ServiceClientBase Client => common.Client;
    public StorageServiceBase Storage => storage.Service;
    public IdentityServiceBase Identity { get; }
    public MessagingServiceBase Messaging { get; }
    public AuthenticationFlowBase Flow => authentication.Flow;
    public MigrationFlowBase Migration => authentication.MigrationFlow!;
    public AccountStoreBase Accounts => authentication.AccountStore;

    public BlobId Save => new(Flow.Account!.GameAccount!.PlayerId, "Player");

    public void Dispose()
    {
        authentication.Dispose();
        Track.Dispose();
        storage.Dispose();
        common.Dispose();
        web.Dispose();
    }
}

/// <summary>A simulated player, who answers the prompts of the authentication flow.</summary>
sealed class Person : AuthenticationFlowCallbacksBase
{
    public string Address { get; init; } = "ada@example.com";

    /// <summary>Returns the code that was mailed to an address, or null to cancel the prompt for the code.</summary>
    public Func<string, string?> Mail { get; set; } = static _ => null;

    public SecurityMethodChoice Choice { get; init; } = SecurityMethodChoice.EmailAuth;

    /// <summary>Handles the login prompt. If null, <see cref="Address"/> is submitted.</summary>
    public Action<QuarroAccountLoginFlowBase>? AtLogin { get; set; }

    /// <summary>Decides whether to continue as a player who was recovered without a prompt. If null, no player is recovered in this way.</summary>
    public Func<FrictionlessRecovery, Task<FrictionlessRecoveryChoice>>? AtRecovery { get; init; }

    /// <summary>Whether the player agrees to create an account if there is none for the address.</summary>
    public bool WantsAccount { get; init; } = true;

    /// <summary>The prompts that were shown, in order.</summary>
    public List<string> Asked { get; } = [];

    public override void OnPromptUserAccountLogin(QuarroAccountLoginFlowBase loginFlow)
    {
        Asked.Add("login");
        if (AtLogin is not null) AtLogin(loginFlow);
        else Type(loginFlow);
    }

    public override void OnPromptEmailChange(QuarroAccountLoginFlowBase loginFlow)
    {
        Asked.Add("new address");
        Type(loginFlow);
    }

    public override async void OnPromptAuthCode(QuarroAccountAuthCodeFlowBase authCodeFlow)
    {
        Asked.Add($"code for {authCodeFlow.AuthContext}");
        if (Mail(authCodeFlow.Identifier!) is not { } code || !(await authCodeFlow.SubmitCode(code)).IsSuccessful) authCodeFlow.Cancel();
    }

    public override Task<ConfirmCreateResult> OnConfirmCreateAccount(string? emailAddress, bool displayOptIn)
    {
        Asked.Add(displayOptIn ? "account and mails" : "account");
        return Task.FromResult(new ConfirmCreateResult(WantsAccount, null));
    }

    public override Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier, SecurityChallengeInfo securityChallengeInfo)
    {
        Asked.Add("challenge");
        return Task.FromResult(Choice);
    }

    public override void OnPromptCaptcha(CaptchaChallengeFlowBase flow)
    {
        Asked.Add("captcha");
        flow.CompleteChallenge("I am a person");
    }

    // A failed submission leaves the prompt open. This player does not try again, so the flow ends with the error.
    async void Type(QuarroAccountLoginFlowBase loginFlow)
    {
        var result = await loginFlow.SubmitIdentifier(Address);
        if (!result.IsSuccessful) loginFlow.Fail(result.ErrorInfo);
    }
}
