using Quarro.Authentication;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;
using Tallowmere.App.Kit;
using Tallowmere.Progress;
using Tallowmere.Progress.Save;
using static Tallowmere.UI.Elements.UIManager;

namespace Tallowmere.Account.SignIn;

// Conflicts: a login belongs to another player, so the player chooses one of two saved games.
public sealed partial class AuthFlowUIController
{
    const string noOtherGame = "The other saved game could not be fetched.";
    const string noSwitch = "That didn't work. You are still in your own game.";

    /// <summary>Lets the player choose between two copies of their own game, and then closes.</summary>
    /// <param name="packageProvider">The access to the kit.</param>
    /// <param name="here">The copy on this computer.</param>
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
        if (IsSuccessorOf(other))   // the next start continues with this guest's game, or asks the player if the account was played elsewhere
        {
            AttachResolve(attachConflict, true, authenticationMethod);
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

    /// <summary>Whether the player returns to an account whose login was lost on this computer, and whose game they have continued as a guest.</summary>
    bool IsSuccessorOf(Pid other) => packageProvider.IsLoggedInAnonymous && _appManager.Context.IsSuccessorOf(other);

    /// <summary>Returns the game on this computer or, if it is not loaded yet, the player's game in the cloud. Null if there is none to keep.</summary>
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

    /// <summary>Deserialises a saved game; returns null if that fails.</summary>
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

    /// <param name="attachConflict">The conflict, with the login and the player to whom it belongs.</param>
    /// <param name="recover">Whether to continue as the other player.</param>
    /// <param name="authMethod">The kind of login.</param>
    /// <param name="reason">Why no choice was possible, as a text for the player; null to show no message.</param>
    void AttachResolve(AttachConflict attachConflict, bool recover, AuthenticationMethod authMethod, string? reason = null) => Attempt(async () =>
    {
        ToggleLoadingOverlay(true);
        if (!await OnAttachResolve(attachConflict, recover, authMethod)) reason = noSwitch;
        ToggleLoadingOverlay(false);
        if (reason is not null)
        {
            ReturnToLandingPage();
            PrintPageError(reason);
        }
        else if (recover) ReloadGame();
        else OnAttachComplete(forceReload: false);
    });

    /// <summary>Either continues as the other player, or removes the login and keeps the current player. Returns whether that succeeded.</summary>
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
        var (authentication, left) = (packageProvider.SocialEngine!.Authentication!, AuthFlow.Account);
        await UploadBeforeLeaving();

        // The current account stays stored until the other one is: a guest has no other way to return to it if the game ends meanwhile.
        var login = await authentication.Flow.Login(attachConflict.LoginCredentials!, createGameAccountIfNotFound: true);
        if (!login.IsSuccessful)
        {
            AuthTracking.RecoverPrompt(attachConflict, TrackPromptAction.Fail, login.ErrorValue.LoginError.ToString());
            await LogoutChannel(authMethod);   // because the login belongs to the other player
            return false;
        }
        AuthTracking.RecoverPrompt(attachConflict, TrackPromptAction.Success);
        if (left?.InstallCredentials is { } install && install.Identifier != login.SuccessValue.InstallCredentials?.Identifier)
            authentication.AccountStore.Delete(install.Identifier);
        foreach (var channel in authentication.Flow.LoginChannels)   // the others belong to the account that was left
            if (channel.IsAuthenticated && channel.AuthenticationMethod != authMethod) (await channel.Logout()).DiscardErrors();
        return true;
    }
}
