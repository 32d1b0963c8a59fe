using Quarro.Authentication;
using Quarro.Core.Util;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App;

/// <summary>Shows failures to the player, and offers or demands a restart of the game.</summary>
public partial class AppManager
{
    const int LongestReport = 1000;

    string? lastExceptionLogged;

    /// <summary>Whether a popup already says that the game cannot continue. Further failures are not shown, because they would cover it.</summary>
    bool IsFatalErrorShown => UIManager.CheckStack(UIStack.PriorityPopup);

    /// <summary>
    /// Reports a logged exception to analytics and the log service, unless it repeats the last one. An exception that no code has caught also blocks the
    /// game with a popup. Does nothing without an analytics service.
    /// </summary>
    void HandleLog(LogEntry entry)
    {
        if (entry.Kind != LogKind.Exception || AnalyticsService is not { } analytics) return;
        var (condition, stack, endsGame) = (entry.Text, entry.Stack, !entry.IsCaught && !IsFatalErrorShown);
        if (condition == lastExceptionLogged && !endsGame) return;

        lastExceptionLogged = condition;
        var report = $"{condition} at: {stack}";
        analytics.Count("performance", 0, "error", "", EnvironmentSettings.git_hash, EnvironmentSettings.build_number, report.Length > LongestReport ? report[..LongestReport] : report);
        var code = new QRandom(condition.Length).RandString(5);
        if (endsGame) ShowFatalError(code);
        SocialEngine?.Log?.Service.Log("Error", new()
        {
            ["message"] = condition,
            ["stacktrace"] = stack,
            ["is_blocking"] = entry.IsCaught ? "false" : "true",
            ["code"] = code,
            ["build_number"] = EnvironmentSettings.build_number,
            ["git_hash"] = EnvironmentSettings.git_hash,
        });
    }

    /// <summary>Shows a popup that blocks the game and asks the player to restart it.</summary>
    /// <param name="code">Identifies the failure when the player contacts support.</param>
    public void ShowFatalError(string code)
    {
        var id = $"{GetPlayerId()}";
        if (Texts is { } texts)
            UIManager.ShowBlockingPopup(texts.Localize("exception_dialog_header"), texts.Localize("exception_dialog_body", new Dictionary<string, string> { ["qid"] = id, ["code"] = code }));
        else UIManager.ShowBlockingPopup("Oops", $"Something went wrong. Please restart the app ({id}:{code})");
    }

    /// <summary>Shows an address that no program on this computer can open, and copies it to the clipboard, so that the player can open it elsewhere.</summary>
    void ShowUnopened(string address)
    {
        var uri = new Uri(address);
        var shown = uri.Scheme == Uri.UriSchemeMailto ? $"{uri.UserInfo}@{uri.Host}" : address;
        Scene.Input.Clipboard.Text = shown;
        var (title, body) = Texts is { } texts ? (texts.Localize("address_unopened_header"), texts.Localize("address_unopened_body")) : ("Nobody answers", "No program on this computer opens this. We have copied it for you:");
        UIManager.ShowMessagePopup(title, $"{body}\n{shown}", "OK", stack: UIStack.PriorityPopup);
    }

    /// <summary>Tells the player that their game was continued on another computer, and offers to restart, so that they can choose between the two copies.</summary>
    public void ShowPlayedElsewhere()
    {
        if (Texts is { } texts) UIManager.ShowMessagePopup(texts.Localize("played_elsewhere_title"), texts.Localize("played_elsewhere_body"), "RESTART", Restart, UIStack.PriorityPopup);
        else OfferRestart("You have played on another computer in the meantime. Restart to go on with your latest game.");
    }

    /// <summary>Tells the player during play that their login has ended, and offers to restart as a guest.</summary>
    /// <param name="keepsGame">Whether the guest continues with the saved game.</param>
    internal void OfferRestartAsGuest(LoginError reason, bool keepsGame)
    {
        var (title, body) = reason is LoginError.LoginEnded ? ("login_ended_title", "login_ended_in_play") : keepsGame ? ("account_lost_title", "account_lost_in_play") : ("account_deleted_title", "account_deleted_body");
        if (Texts is { } texts) UIManager.ShowMessagePopup(texts.Localize(title), texts.Localize(body), "RESTART", Restart, UIStack.PriorityPopup);
        else OfferRestart("You are signed out. Please restart.");
    }

    /// <summary>Shows why the player has become a guest. If their account still exists, they can sign in and go on with it.</summary>
    void ShowLostLogin(LoginError reason)
    {
        if (Texts is not { } texts) return;
        if (reason is LoginError.LoginEnded or LoginError.LoginUnreadable)
            UIManager.ShowMessagePopup(texts.Localize("login_ended_title"), texts.Localize(reason is LoginError.LoginEnded ? "login_ended_body" : "login_unreadable_body"), texts.Localize("login_ended_button"), () =>
            {
                if (quarro is { } kit) UIManager.OpenAuthFlowDialog()?.Open(kit, null, autoCloseOnAttach: true);
            });
        else UIManager.ShowMessagePopup(texts.Localize("account_lost_title"), texts.Localize("account_lost_body"), texts.Localize("ok"));
    }

    /// <summary>The localised texts; null until they are loaded.</summary>
    LocalizationManager? Texts => LocalizationManager.IsInitialized && LocalizationManager.HasData ? LocalizationManager : null;

    /// <summary>Shows that a fault has stopped the game, and offers a restart. Does nothing while such a popup is open.</summary>
    /// <param name="cause">One word that identifies the fault for support.</param>
    void ShowFault(string cause)
    {
        if (!IsFatalErrorShown) OfferRestart($"An error occured ({cause}). Please try restarting. ({GetPlayerId()})");
    }

    void OfferRestart(string text, ErrorInfo? error = null) => UIManager.ShowErrorPopup("Error", text + DiskTrouble, "RESTART", Restart, error);

    /// <summary>A hint for the player if the preferences cannot be saved, else empty. Restarting does not help when the disk is full.</summary>
    static string DiskTrouble => Preferences.Current.Save() ? "" : "\n\nNothing can be saved on this computer. Is its disk full?";
}
