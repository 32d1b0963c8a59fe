using Quarro.Authentication;
using Quarro.Core.Util;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App;

/// <summary>What players are told of failures: that the game can be started anew, or that it has to be.</summary>
public partial class AppManager
{
    const int LongestReport = 1000;

    string? lastExceptionLogged;

    /// <summary>Whether the player has been told already that the game cannot go on. Whatever else goes wrong would only cover that.</summary>
    bool IsDeadEnd => UIManager.CheckStack(UIStack.PriorityPopup);

    /// <summary>Counts and reports every failure that nobody expected. The first one covers the game, unless whoever caught it goes on.</summary>
    void HandleLog(LogEntry entry)
    {
        if (entry.Kind != LogKind.Exception || AnalyticsService is not { } analytics) return;
        var (condition, stack, endsGame) = (entry.Text, entry.Stack, !entry.IsCaught && !IsDeadEnd);
        if (condition == lastExceptionLogged && !endsGame) return;

        lastExceptionLogged = condition;
        var report = $"{condition} at: {stack}";
        analytics.Count("performance", 0, "error", "", EnvironmentSettings.git_hash, EnvironmentSettings.build_number, report.Length > LongestReport ? report[..LongestReport] : report);
        var code = new QRandom(condition.Length).RandString(5);
        if (endsGame) ShowDeadEnd(code);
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

    /// <summary>Asks the player to start the game again. There is no other way on.</summary>
    /// <param name="code">What happened, for whoever asks them.</param>
    public void ShowDeadEnd(string code)
    {
        var id = $"{GetPlayerId()}";
        if (Texts is { } texts)
            UIManager.ShowBlockingPopup(texts.Localize("exception_dialog_header"), texts.Localize("exception_dialog_body", new Dictionary<string, string> { ["qid"] = id, ["code"] = code }));
        else UIManager.ShowBlockingPopup("Oops", $"Something went wrong. Please restart the app ({id}:{code})");
    }

    /// <summary>Shows an address that no program on this computer opens, and copies it, so that the player can open it elsewhere.</summary>
    void ShowUnopened(string address)
    {
        var uri = new Uri(address);
        var shown = uri.Scheme == Uri.UriSchemeMailto ? $"{uri.UserInfo}@{uri.Host}" : address;
        Scene.Input.Clipboard.Text = shown;
        var (title, body) = Texts is { } texts ? (texts.Localize("address_unopened_header"), texts.Localize("address_unopened_body")) : ("Nobody answers", "No program on this computer opens this. We have copied it for you:");
        UIManager.ShowMessagePopup(title, $"{body}\n{shown}", "OK", stack: UIStack.PriorityPopup);
    }

    /// <summary>Tells the player that their game was continued on another computer, and offers to restart, so that they can choose between the two copies.</summary>
    public void TellOfOtherComputer()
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

    /// <summary>Says why the player has become a guest. Where their account still exists, they can sign in and choose between the two games.</summary>
    void TellOfLostLogin(LoginError reason)
    {
        if (Texts is not { } texts) return;
        if (reason is LoginError.LoginEnded or LoginError.LoginUnreadable)
            UIManager.ShowMessagePopup(texts.Localize("login_ended_title"), texts.Localize(reason is LoginError.LoginEnded ? "login_ended_body" : "login_unreadable_body"), texts.Localize("login_ended_button"), () =>
            {
                if (quarro is { } kit) UIManager.OpenAuthFlowDialog()?.Open(kit, null, autoCloseOnAttach: true);
            });
        else UIManager.ShowMessagePopup(texts.Localize("account_lost_title"), texts.Localize("account_lost_body"), texts.Localize("ok"));
    }

    /// <summary>The texts, once they are there.</summary>
    LocalizationManager? Texts => LocalizationManager.IsInitialized && LocalizationManager.HasData ? LocalizationManager : null;

    /// <summary>A player that is faulted stands still, and with it the game. They are told once.</summary>
    /// <param name="cause">One word, for whoever asks them.</param>
    void ShowFault(string cause)
    {
        if (!IsDeadEnd) OfferRestart($"An error occured ({cause}). Please try restarting. ({GetPlayerId()})");
    }

    void OfferRestart(string text, ErrorInfo? error = null) => UIManager.ShowErrorPopup("Error", text + DiskTrouble, "RESTART", Restart, error);

    /// <summary>On a full disk starting anew does not help, and only the player can make room.</summary>
    static string DiskTrouble => Preferences.Current.Save() ? "" : "\n\nNothing can be saved on this computer. Is its disk full?";
}
