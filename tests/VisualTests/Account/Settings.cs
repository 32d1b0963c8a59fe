using Tallowmere.Account.Settings;
using Tallowmere.UI.Popups;
using VisualTests.Shell;

namespace VisualTests.Account;

/// <summary>The settings, and the popups for resetting the player.</summary>
public sealed class Settings : ShellScene
{
    SettingsController settings = null!;

    protected override void Build()
    {
        App.NotificationManager.NotifsEnabled = false;
        UI.OpenDialog(UI.LoadingController);
        UI.OpenSettingsModal();
        settings = Scene.Find<SettingsController>()!;
        settings.PlayerIdLabel!.Content = "Pid: 48151623";
        Step("most switches on", () => { }, 1.2);
        Step("all switches toggled", () =>
        {
            settings.OnSoundToggleClicked();
            settings.OnMusicToggleClicked();
            settings.OnNotifsToggleClicked();
            settings.CCPAButtonSwitch!.State = "EnableDataSharing";
        }, .3);
        Step("reset confirmation", settings.OnResetClicked, 1.2);
        Step("restart message", () =>
        {
            Scene.Find<ConfirmationModalController>()!.CloseImmediate();
            UI.ShowMessagePopup("Reset Player", "Game will restart in a moment...", "OK");
        }, 1.2);
    }
}
