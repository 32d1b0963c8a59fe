using Quarro.Authentication;
using Quarro.Qdk.Services.Identity;
using Tallowmere.App.Kit;
using Vessel;
using static Tallowmere.UI.Elements.UIManager;

namespace Tallowmere.Account.SignIn;

/// <summary>
/// The account dialog, in which players sign in. While it is open, it handles the prompts of signing in. This file opens it and switches between
/// its pages; the others set up the pages, run the operations, handle prompts and errors, and let players choose between two saved games.
/// </summary>
public sealed partial class AuthFlowUIController : BasePagedUIController, IAuthCallbacksHandler
{
    [Cloned] internal BasePageController _landingPage = null!;
    [Cloned] internal BasePageController _emailInputPage = null!;
    [Cloned] internal BasePageController _verificationCodePage = null!;
    [Cloned] internal BasePageController _blobComparePage = null!;
    [Cloned] internal BasePageController _confirmationPage = null!;

    PackageProvider packageProvider = null!;
    Action<bool>? onPlay;
    bool autoCloseOnAttach, autoCloseOnVerify;

    BasePageController[] Pages => [_landingPage, _emailInputPage, _verificationCodePage, _blobComparePage, _confirmationPage];

    AuthenticationFlowBase AuthFlow => packageProvider.SocialEngine!.Authentication!.Flow;
    AuthenticationFlowTrackingBase AuthTracking => packageProvider.SocialEngine!.Authentication!.Tracking;

    // ---- Opening ----

    /// <param name="packageProvider">The access to the kit.</param>
    /// <param name="onPlay">Called when the player returns to the game, with whether they stay a guest.</param>
    /// <param name="autoCloseOnAttach">Whether the dialog closes when the player has signed in.</param>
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

    /// <summary>Requests the account from the services: its email address may have been changed since the game started.</summary>
    async void UpdateAccount()
    {
        if (_appManager.SocialEngine?.Authentication is not { } authentication) return;
        await authentication.Flow.UpdateAccount();
        if (!IsDestroyed && CurrentPage == _landingPage) RefreshCurrentPage();
    }

    /// <summary>Opens the dialog with a prompt for a code that the player has to enter.</summary>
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
        ShowPageInstant(_landingPage);   // hides the other pages; this one continues to slide
    }

    public override void ShowPageInstant(BasePageController page)
    {
        base.ShowPageInstant(page);
        foreach (var other in Pages) other.Object.SetActive(other == page);
    }

    protected override void OnShown()
    {
        base.OnShown();
        _appManager.PlayerDataManager.LockRemoteSaveByTick();   // the player may change at any moment
    }

    protected override void OnPreClose()
    {
        base.OnPreClose();
        StopAnswering();
    }

    /// <summary>Stops handling prompts here as well, because a restart destroys the dialog without closing it.</summary>
    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        StopAnswering();
    }

    /// <summary>Stops handling prompts, unless another dialog, which was opened since, handles them.</summary>
    void StopAnswering()
    {
        if (PackageProvider.AuthCallbacksHandler == this) PackageProvider.AuthCallbacksHandler = null;
    }

    // ---- Navigation ----

    /// <summary>Shows a page from which the player can return to the current one.</summary>
    void OpenNext(BasePageController page)
    {
        if (page != CurrentPage) TrySavePageHistory();
        ShowPageSlide(page, AnchorPositions.RIGHT);
    }

    void SimpleShowConfirmation(string description, Action onConfirmation, Action? onCancel) =>
        OpenNext(SetupConfirmationPage(description, onConfirmation, onCancel));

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

    void OnLandingPageEmailButton() => OpenNext(SetupEmailPage());

    void OnLandingPageEmailChangeButton() => OpenNext(SetupEmailChangePage());

    void OnLandingPageGuestButton() => OnPlay(isGuest: true);

    void OnLandingPageCloseButton() => OnPlay(isGuest: false);

    void OnPlay(bool isGuest)
    {
        onPlay?.Invoke(isGuest);
        Close();
    }

    /// <summary>Restarts the game, unless it has restarted since the dialog was opened.</summary>
    void ReloadGame()
    {
        if (_appManager.PackageProvider == packageProvider) _appManager.Restart();
    }

    // ---- The player's account ----

    /// <summary>The player's email address; null if they have none.</summary>
    public string? GetEmail() => AuthFlow.Account?.UserAccount?.Email?.Id;

    public bool GetHasEmailLogin() => AuthFlow.Account?.UserAccount?.Email is not null;

    public static bool GetIsEmailAuthMethod(AuthenticationMethod method) =>
        method is AuthenticationMethod.QuarroEmailUnverified or AuthenticationMethod.QuarroEmailAuthCode or AuthenticationMethod.QuarroEmailPassword;
}
