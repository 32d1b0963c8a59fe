using Quarro.Authentication;
using Quarro.Qdk.Services.Identity;
using Tallowmere.App.Kit;
using Vessel;
using static Tallowmere.UI.Elements.UIManager;

namespace Tallowmere.Account.SignIn;

/// <summary>
/// The account dialog: here players say who they are. While it is open, it answers what signing in asks. This part opens it and leads
/// from page to page; the others set the pages up, carry out what is chosen there, answer, and choose between two saved games.
/// </summary>
public sealed partial class AuthFlowUIController : BasePagedUIController, IAuthCallbacksHandler
{
    [Cloned] internal BasePageController _landingPage = null!, _emailInputPage = null!, _verificationCodePage = null!, _blobComparePage = null!, _confirmationPage = null!;

    PackageProvider packageProvider = null!;
    Action<bool>? onPlay;
    bool autoCloseOnAttach, autoCloseOnVerify;

    BasePageController[] Pages => [_landingPage, _emailInputPage, _verificationCodePage, _blobComparePage, _confirmationPage];

    AuthenticationFlowBase AuthFlow => packageProvider.SocialEngine!.Authentication!.Flow;
    AuthenticationFlowTrackingBase AuthTracking => packageProvider.SocialEngine!.Authentication!.Tracking;

    // ---- Opening ----

    /// <param name="packageProvider">The way to the kit.</param>
    /// <param name="onPlay">Told when the player goes on, and whether as a guest.</param>
    /// <param name="autoCloseOnAttach">Whether there is nothing more to do here once the player has signed in.</param>
    public void Open(PackageProvider packageProvider, Action<bool>? onPlay, bool autoCloseOnAttach)
    {
        Begin(packageProvider, onPlay, autoCloseOnAttach);
        UpdateAccount();
    }

    void Begin(PackageProvider packageProvider, Action<bool>? onPlay, bool autoCloseOnAttach)
    {
        (this.packageProvider, this.onPlay, this.autoCloseOnAttach, autoCloseOnVerify) = (packageProvider, onPlay, autoCloseOnAttach, false);
        Setup();
        if (UI.OverlayViewport is { } overlay) Transform.SetParent(overlay, keepPlace: false);
    }

    /// <summary>Asks the services whose account it is: the address may have been changed since the game started.</summary>
    async void UpdateAccount()
    {
        if (_appManager.SocialEngine?.Authentication is not { } authentication) return;
        await authentication.Flow.UpdateAccount();
        if (!IsDestroyed && CurrentPage == _landingPage) RefreshCurrentPage();
    }

    /// <summary>Asks for a code without which nobody goes on.</summary>
    public void OpenAuthCodeBlocker(PackageProvider packageProvider, QuarroAccountAuthCodeFlowBase authCodeFlow, Action<bool>? onPlay, bool autoCloseOnAttach)
    {
        Begin(packageProvider, onPlay, autoCloseOnAttach);
        OnPromptAuthCodeInternal(authCodeFlow, blocking: true);
        autoCloseOnVerify = true;
    }

    void Setup()
    {
        if (CurrentPage is not null) return;
        SetupLandingPage();
        ShowPageSlide(_landingPage, AnchorPositions.RIGHT);
        ShowPageInstant(_landingPage);   // hides the others; this one slides on
    }

    public override void ShowPageInstant(BasePageController page)
    {
        base.ShowPageInstant(page);
        foreach (var other in Pages) other.Object.SetActive(other == page);
    }

    protected override void OnShown()
    {
        base.OnShown();
        _appManager.PlayerDataManager.LockRemoteSaveByTick();   // whose game it is may change any moment
    }

    protected override void OnPreClose()
    {
        base.OnPreClose();
        StopAnswering();
    }

    /// <summary>A restart takes the dialog away without closing it.</summary>
    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        StopAnswering();
    }

    /// <summary>Whatever is asked from now on is for the next dialog, which may be open already.</summary>
    void StopAnswering()
    {
        if (PackageProvider.AuthCallbacksHandler == this) PackageProvider.AuthCallbacksHandler = null;
    }

    // ---- From page to page ----

    /// <summary>Goes on to a page from which a way leads back here.</summary>
    void GoOnTo(BasePageController page)
    {
        if (page != CurrentPage) TrySavePageHistory();
        ShowPageSlide(page, AnchorPositions.RIGHT);
    }

    void SimpleShowConfirmation(string description, Action onConfirmation, Action? onCancel) =>
        GoOnTo(SetupConfirmationPage(description, onConfirmation, onCancel));

    void ReturnToLandingPage()
    {
        ClearPageHistory();
        if (CurrentPage == _landingPage) RefreshCurrentPage();
        else ShowPageSlide(SetupLandingPage(), AnchorPositions.RIGHT);
    }

    void OnBackButton()
    {
        if (PopHistory() is { } page) ShowPageSlide(page, AnchorPositions.LEFT);
    }

    void OnLandingPageEmailButton() => GoOnTo(SetupEmailPage());

    void OnLandingPageEmailChangeButton() => GoOnTo(SetupEmailChangePage());

    void OnLandingPageGuestButton() => OnPlay(isGuest: true);

    void OnLandingPageCloseButton() => OnPlay(isGuest: false);

    void OnPlay(bool isGuest)
    {
        onPlay?.Invoke(isGuest);
        Close();
    }

    /// <summary>Begins the game anew, unless it has done so since.</summary>
    void ReloadGame()
    {
        if (_appManager.PackageProvider == packageProvider) _appManager.Restart();
    }

    // ---- Whose account it is ----

    /// <summary>Null for players who have not given one.</summary>
    public string? GetEmail() => AuthFlow.Account?.UserAccount?.Email?.Id;

    public bool GetHasEmailLogin() => AuthFlow.Account?.UserAccount?.Email is not null;

    public static bool GetIsEmailAuthMethod(AuthenticationMethod method) =>
        method is AuthenticationMethod.QuarroEmailUnverified or AuthenticationMethod.QuarroEmailAuthCode or AuthenticationMethod.QuarroEmailPassword;
}
