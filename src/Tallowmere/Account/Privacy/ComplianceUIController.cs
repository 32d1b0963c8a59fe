using System.Collections;
using System.Globalization;
using Tallowmere.Account.Settings;
using Tallowmere.App.Kit;
using Tallowmere.Util;
using Vessel;
using static Tallowmere.UI.Elements.UIManager;

namespace Tallowmere.Account.Privacy;

/// <summary>The dialog about the player's data. Players whose account is suspended, deleted or being deleted see it instead of the game.</summary>
public sealed class ComplianceUIController : BasePagedUIController
{
    [Cloned] internal ComplianceLandingPageController _landingPage = null!;
    [Cloned] internal ComplianceRequestPageController _requestPage = null!;
    [Cloned] internal CompliancePendingDeletePageController _pendingDeletePage = null!;
    [Cloned] internal ComplianceSuspensionPageController _suspendedPage = null!;
    [Cloned] internal ComplianceDeletedPageController _deletedPage = null!;
    [Cloned] internal SceneObject _closeButton = null!;

    PackageProvider packageProvider = null!;
    ComplianceState? complianceState;
    string pin = "";

    /// <summary>Prepares a page when the PIN is known; returns null to keep the current page.</summary>
    public delegate BasePageController? DelayedSetup();

    /// <param name="packageProvider">The access to the kit.</param>
    /// <param name="state">The state of the player's account; null for an active one.</param>
    public void Open(PackageProvider packageProvider, ComplianceState? state)
    {
        (this.packageProvider, complianceState) = (packageProvider, state);
        Setup();
    }

    public void Setup()
    {
        _closeButton.SetActive(complianceState?.Status is not ("pending_delete" or "suspend" or "delete"));
        ShowPageInstant(_landingPage);
        switch (complianceState?.Status)
        {
            case null: SetupAfterPin(SetupRequestPage); break;
            case "pending_delete": SetupAfterPin(SetupPendingDeletePage); break;
            case "suspend": SetupAfterPin(SetupSuspendedPage); break;
            case "delete": ShowPageSlide(SetupDeletedPage(), AnchorPositions.RIGHT); break;
            case var news: PrintPageError($"This version of the game does not know what became of your account ({news}). Please look for a newer one."); break;
        }
    }

    protected override void OnBeforeOpen()
    {
        base.OnBeforeOpen();
        if (UI.OverlayViewport is { } overlay) Transform.SetParent(overlay, keepPlace: false);
    }

    public override void ShowPageInstant(BasePageController page)
    {
        base.ShowPageInstant(page);
        foreach (var other in (BasePageController[])[_landingPage, _requestPage, _pendingDeletePage, _suspendedPage, _deletedPage]) other.Object.SetActive(other == page);
    }

    // ---- Pages ----

    /// <summary>Requests a PIN, then shows a page.</summary>
    public void SetupAfterPin(DelayedSetup delayedSetupAction) => StartRoutine(FetchPin(delayedSetupAction));

    IEnumerator FetchPin(DelayedSetup setUp)
    {
        ToggleLoadingOverlay(true);
        var asked = packageProvider.SocialEngine!.Compliance!.Service.PlayerGeneratePin();
        yield return new WaitForTask(asked, 0);
        ToggleLoadingOverlay(false);
        if (asked is { IsCompletedSuccessfully: true, Result.IsSuccessful: true })
        {
            pin = asked.Result.SuccessValue.Pin ?? "";
            if (IsOpen && !IsClosing && setUp() is { } page) ShowPageSlide(page, AnchorPositions.RIGHT);
            yield break;
        }
        var error = asked.IsCompletedSuccessfully ? asked.Result.ErrorValue : null;
        PrintPageError(FormattableString.Invariant($"Failed to get PIN, please close and reopen this dialog ({error?.Category}:{error?.Code})"));
        _closeButton.SetActive(true);
    }

    /// <summary>Closes the dialog. Players without an active account have no game behind it, so the game restarts and checks the account again.</summary>
    public override void OnCloseClicked()
    {
        if (complianceState is null) base.OnCloseClicked();
        else _appManager.Restart();
    }

    ComplianceRequestPageController SetupRequestPage()
    {
        _requestPage.Setup(OnRequestBtn, PlayerId, pin);
        return _requestPage;
    }

    CompliancePendingDeletePageController SetupPendingDeletePage()
    {
        _pendingDeletePage.Setup(OnRequestBtn);
        return _pendingDeletePage;
    }

    ComplianceSuspensionPageController SetupSuspendedPage()
    {
        _suspendedPage.Setup(PlayerId, pin, SettingsController.SupportAddress(_appManager),
            () => SettingsController.OpenSupportMail(_appManager, $"\nPIN: {pin}"), OnOtherAccountBtn);
        return _suspendedPage;
    }

    ComplianceDeletedPageController SetupDeletedPage()
    {
        _deletedPage.Setup(OnNewAccountBtn);
        return _deletedPage;
    }

    string PlayerId => _appManager.GetPlayerId()?.Value.ToString(CultureInfo.InvariantCulture) ?? "";

    // ---- Buttons ----

    void OnRequestBtn() => Device.OpenSecretAddress(_appManager.PortalAddress(pin, null));

    /// <summary>Opens the account dialog, in which players can sign in to another account, or log out of this one.</summary>
    void OnOtherAccountBtn() => UI.OpenAuthFlowDialog()?.Open(packageProvider, null, autoCloseOnAttach: false);

    void OnNewAccountBtn()
    {
        if ((complianceState?.Player ?? _appManager.GetPlayerId()) is { } deleted) _appManager.DeleteDataOf(deleted);
        _appManager.Restart();   // without an id, the account is only checked again
    }
}
