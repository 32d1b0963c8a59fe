using Tallowmere.Account.Settings;
using Tallowmere.UI.Popups;
using VisualTests.Shell;

namespace VisualTests.Account;

/// <summary>What players can set, and what they are asked before they begin again.</summary>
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
        Step("most of it is on", () => { }, 1.2);
        Step("silence", () =>
        {
            settings.OnSoundToggleClicked();
            settings.OnMusicToggleClicked();
            settings.OnNotifsToggleClicked();
            settings.CCPAButtonSwitch!.State = "EnableDataSharing";
        }, .3);
        Step("is that meant?", settings.OnResetClicked, 1.2);
        Step("there is no way back", () =>
        {
            Scene.Find<ConfirmationModalController>()!.CloseImmediate();
            UI.ShowMessagePopup("Reset Player", "Game will restart in a moment...", "OK");
        }, 1.2);
    }
}
