using Quarro.Authentication;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Identity;
using Tallowmere.App.Kit;
using Tallowmere.Progress;
using Tallowmere.Progress.Save;
using static Tallowmere.UI.Elements.UIManager;

namespace Tallowmere.Account.SignIn;

// A login that belongs to another player: of the two games one goes on.
public sealed partial class AuthFlowUIController
{
    const string noOtherGame = "The other saved game could not be fetched.", noSwitch = "That didn't work. You are still in your own game.";

    /// <summary>Asks the player which of two copies of their own game goes on, and closes when they have chosen.</summary>
    /// <param name="packageProvider">The way to the kit.</param>
    /// <param name="here">The copy of this computer.</param>
    /// <param name="there">The copy that another computer has uploaded.</param>
    /// <param name="onChosen">Called once, with whether the copy of this computer was chosen.</param>
    public void OpenCopyChoice(PackageProvider packageProvider, PlayerState here, PlayerState there, Action<bool> onChosen)
    {
        Open(packageProvider, onPlay: null, autoCloseOnAttach: false);
        foreach (var copy in new[] { here, there }) copy.PreInitialize(_appManager.Context);
        var (page, isChosen) = ((AuthFlowBlobComparePageController)_blobComparePage, false);
        page.Setup(new() { IsCurrentBlob = true, IsCopy = true, State = here }, new() { IsCopy = true, State = there }, chosen =>
        {
            if (isChosen || !page.IsInteractionEnabled) return;
            isChosen = true;
            onChosen(chosen.IsCurrentBlob);
            Close();
        }, onCancel: null);
        ShowPageInstant(page);
    }

    async Task OnAttachConflict(AttachConflict attachConflict, AuthenticationMethod authenticationMethod)
    {
        if (attachConflict.PlayerId is not { } other)
        {
            Log<AuthFlowUIController>.Info("Attach conflict has no valid player id");
            ToggleLoadingOverlay(false);
            SimpleShowConfirmation("You are about to switch to an account with no game data. This will cause you to start from the beginning again.",
                () => AttachResolve(attachConflict, true, authenticationMethod), () => AttachResolve(attachConflict, false, authenticationMethod));
            return;
        }

        ToggleLoadingOverlay(true);
        var fetched = await _appManager.PlayerDataManager.GetBlobAsync(other);
        if (fetched is not { IsSuccessful: true, Blob: { } blob })
        {
            Log<AuthFlowUIController>.Info("Attach conflict has no blob");
            AttachResolve(attachConflict, false, authenticationMethod, noOtherGame);
        }
        else if (Read(blob) is not { } remote)
        {
            Log<AuthFlowUIController>.Info("Attach conflict has no valid playerstate");
            AttachResolve(attachConflict, false, authenticationMethod, noOtherGame);
        }
        else if (await FindCurrent() is not { } current) AttachResolve(attachConflict, true, authenticationMethod);
        else
        {
            remote.PreInitialize(_appManager.Context);
            ToggleLoadingOverlay(false);
            ClearPageHistory();
            ShowPageSlide(SetupBlobComparisonPage(current, remote, attachConflict, authenticationMethod), AnchorPositions.RIGHT);
        }
    }

    /// <summary>The game that is played here; from the cloud, if the player has not come in yet. Null when there is none to keep.</summary>
    async Task<PlayerState?> FindCurrent()
    {
        if (_appManager.Context.Player is { } playing) return playing;
        if (_appManager.GetPlayerId() is not { } id)
        {
            Log<AuthFlowUIController>.Error("OnAttachConflict, no current state or player id, recovering...");
            return null;
        }

        Log<AuthFlowUIController>.Warn("Local blob not available for comparison, fetching...");
        var fetched = await _appManager.PlayerDataManager.GetBlobAsync(id);
        if (fetched is not { IsSuccessful: true, Blob: { } blob })
        {
            Log<AuthFlowUIController>.Warn("OnAttachConflict, no current state, failed to fetch, recovering instead...");
            return null;
        }
        var current = Read(blob);
        if (current is null) Log<AuthFlowUIController>.Error("OnAttachConflict, no current state, failed to deserialize, recovering instead...");
        return current;
    }

    /// <summary>One that cannot be read counts as none.</summary>
    PlayerState? Read(PlayerBlob blob)
    {
        try { return _appManager.Context.DeserializePlayerState(blob); }
        catch (Exception failure)
        {
            Log<AuthFlowUIController>.Warn(failure, "A saved game cannot be read.");
            return null;
        }
    }

    AuthFlowBlobComparePageController SetupBlobComparisonPage(PlayerState current, PlayerState newState, AttachConflict attachConflict, AuthenticationMethod authMethod)
    {
        var page = (AuthFlowBlobComparePageController)_blobComparePage;
        page.Setup(
            new() { IsCurrentBlob = true, IsAnonymous = packageProvider.IsLoggedInAnonymous, State = current },
            new() { State = newState, Email = GetIsEmailAuthMethod(authMethod) ? email : "", AuthMethod = authMethod },
            chosen =>
            {
                if (HasToWait || !page.IsInteractionEnabled) return;   // one game was chosen already
                if (chosen.IsCurrentBlob || !packageProvider.IsLoggedInAnonymous) AttachResolve(attachConflict, !chosen.IsCurrentBlob, authMethod);
                else SimpleShowConfirmation("Your guest account will be unrecoverable. Continue?", () => AttachResolve(attachConflict, true, authMethod), onCancel: null);
            },
            onCancel: Once(() => AttachResolve(attachConflict, false, authMethod)));
        return page;
    }

    /// <param name="attachConflict">The login, and whose it is.</param>
    /// <param name="recover">Whether to go on as the other player.</param>
    /// <param name="authMethod">The kind of login.</param>
    /// <param name="excuse">Why the player was not asked, if they were not.</param>
    void AttachResolve(AttachConflict attachConflict, bool recover, AuthenticationMethod authMethod, string? excuse = null) => Attempt(async () =>
    {
        ToggleLoadingOverlay(true);
        if (!await OnAttachResolve(attachConflict, recover, authMethod)) excuse = noSwitch;
        ToggleLoadingOverlay(false);
        if (excuse is not null)
        {
            ReturnToLandingPage();
            PrintPageError(excuse);
        }
        else if (recover) ReloadGame();
        else OnAttachComplete(forceReload: false);
    });

    /// <summary>Tells whether the player is who they wanted to be.</summary>
    async Task<bool> OnAttachResolve(AttachConflict attachConflict, bool recover, AuthenticationMethod authMethod)
    {
        if (recover) return await Recover(attachConflict, authMethod);

        Log<AuthFlowUIController>.Info("not recovering {0}", authMethod);
        AuthTracking.RecoverPrompt(attachConflict, TrackPromptAction.Cancel);
        await LogoutChannel(authMethod);
        return true;
    }

    async Task<bool> Recover(AttachConflict attachConflict, AuthenticationMethod authMethod)
    {
        Log<AuthFlowUIController>.Info("recovering {0}", authMethod);
        AuthTracking.RecoverPrompt(attachConflict, TrackPromptAction.Submit);
        var (flow, left, isDone) = (AuthFlow, AuthFlow.Account, false);
        try
        {
            await LeaveAccount();
            var login = await flow.Login(attachConflict.LoginCredentials!, createGameAccountIfNotFound: true);
            isDone = login.IsSuccessful;
            if (isDone) AuthTracking.RecoverPrompt(attachConflict, TrackPromptAction.Success);
            else AuthTracking.RecoverPrompt(attachConflict, TrackPromptAction.Fail, login.ErrorValue.LoginError.ToString());
        }
        finally
        {
            // Signing out has forgotten the account. A guest has no other way back to it.
            if (!isDone && left is not null) (flow as IAuthenticationStore)?.SaveAndSetSession(left);
        }
        if (!isDone) await LogoutChannel(authMethod);   // it leads to the other player
        return isDone;
    }
}
