/*
 * Opens the settings modal in two setups and then the popups that belong to resetting the player.
 * Every step works on the modal that Open stored last in `settings`, so a modal must be closed
 * before Open is called again.
 */
using Tallowmere.Account.Settings;
using Tallowmere.UI.Popups;
using Vessel;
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
        Open();
        Step("on a desktop", () => { }, 1.2);
        Step("on a phone, with an address of the support", () =>
        {
            settings.CloseImmediate();
            App.TuningData!.QuarroIncData!.SupportEmailAddress = "maud@wickandwax.example";
            // True only while the modal is being opened, and false again for whatever is opened
            // later.
            LocalNotifications.IsVisible = true;
            Open();
            LocalNotifications.IsVisible = false;
        }, 1.2);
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
            // The confirmation from the step before is still open and would otherwise stay on the
            // screen together with the message.
            Scene.Find<ConfirmationModalController>()!.CloseImmediate();
            UI.ShowMessagePopup("Reset Player", "Game will restart in a moment...", "OK");
        }, 1.2);
    }

    void Open()
    {
        UI.OpenSettingsModal();
        // The modal is looked up by its type, so an older one that is still open could be found
        // instead.
        settings = Scene.Find<SettingsController>()!;
        settings.PlayerIdLabel!.Content = "Pid: 48151623";
    }
}
