using System.Collections;
using System.Globalization;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Audio;
using Tallowmere.App.Kit;
using Tallowmere.App.Notifications;
using Tallowmere.Progress.Save;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Popups;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using static Tallowmere.Account.Privacy.VaroExperimentDetails;

namespace Tallowmere.Account.Settings;

/// <summary>The settings, with buttons for the account, legal documents and support.</summary>
public sealed class SettingsController : Popup
{
    const float RestartDelay = 2;

    [Cloned] internal Text? PlayerIdLabel, BuildNumberLabel;

    /// <summary>A label that names the services, for templates that testers use. The code never changes its text.</summary>
    [Cloned] internal Text? EnvironmentLabel;

    [Cloned] internal StateSwitch? SoundStateSwitch, MusicStateSwitch, NotifsStateSwitch, CCPAButtonSwitch;

    /// <summary>The button that writes to support; hidden while the support has no email address.</summary>
    [Cloned] internal SceneObject? SupportButton;

    AudioManager Audio => _appManager.AudioManager;
    NotificationManager Reminders => _appManager.NotificationManager;

    protected override bool OnInit() => true;

    protected override void OnBeforeOpen()
    {
        RenderPlayerId();
        RenderBuildNumber();
        RenderCCPA();
        RenderSoundSwitch();
        RenderMusicSwitch();
        RenderNotifsSwitch();
        NotifsStateSwitch?.Object.SetActive(LocalNotifications.IsVisible);
        SupportButton?.SetActive(SupportAddress(_appManager).Length > 0);
    }

    // ---- Display ----

    void RenderPlayerId()
    {
        if (_appManager.GetPlayerId() is { } id) UIUtils.SafeSetText(PlayerIdLabel, $"Pid: {id}");
    }

    void RenderBuildNumber() => UIUtils.SafeSetText(BuildNumberLabel, "Build: " + EnvironmentSettings.build_number);

    void RenderCCPA() => UIUtils.SafeSetState(CCPAButtonSwitch, _appManager.Compliance.PlayerCCPAStatus switch
    {
        PlayerCCPAStatus.OptedIn or PlayerCCPAStatus.None => "DoNotShare",
        PlayerCCPAStatus.OptedOut => "EnableDataSharing",
        _ => "Hidden",
    });

    void RenderSoundSwitch() => Show(SoundStateSwitch, Audio.SoundEnabled);

    void RenderMusicSwitch() => Show(MusicStateSwitch, Audio.MusicEnabled);

    void RenderNotifsSwitch() => Show(NotifsStateSwitch, Reminders.NotifsEnabled);

    static void Show(StateSwitch? item, bool isOn) => UIUtils.SafeSetState(item, isOn ? "On" : "Off");

    // ---- Switches ----

    public void OnSoundToggleClicked()
    {
        CountSwitch("sound", Audio.SoundEnabled = !Audio.SoundEnabled);
        RenderSoundSwitch();
    }

    public void OnMusicToggleClicked()
    {
        CountSwitch("music", Audio.MusicEnabled = !Audio.MusicEnabled);
        RenderMusicSwitch();
    }

    public void OnNotifsToggleClicked()
    {
        CountSwitch("notifs", Reminders.NotifsEnabled = !Reminders.NotifsEnabled);
        RenderNotifsSwitch();
    }

    static void CountSwitch(string what, bool isOn) => Count("button_switched", what, isOn ? "on" : "off");

    static void Count(string what, params string?[] more) => AppManager.data.countCall(StatsCommon.Settings, what, more);

    // ---- Other screens and pages ----

    public void OnManageAccountClicked() => UI.OpenAuthFlowDialog()?.Open(_appManager.PackageProvider!, null, autoCloseOnAttach: false);

    public void OnPersonalDataClicked() => UI.OpenComplianceDialog(_appManager.CurrentComplianceState);

    public void OnPrivacyPolicyClicked()
    {
        Count("privacy_policy_load");
        _appManager.TermsOfServiceManager.OpenPrivacyPolicyURL();
    }

    public void OnTermsOfServiceClicked()
    {
        Count("service_terms_load");
        _appManager.TermsOfServiceManager.OpenTermsOfServiceURL();
    }

    public void OnCCPAEnableDataSharingClicked()
    {
        Log<SettingsController>.Debug("User clicked to Enable Data Sharing -- redirecting to CCPA portal");
        _appManager.Compliance.OpenCCPAPrivacyPortal();
    }

    public void OnCCPADoNotSellClicked()
    {
        Log<SettingsController>.Debug("User clicked to Disable Data Sharing -- redirecting to CCPA portal");
        _appManager.Compliance.OpenCCPAPrivacyPortal();
    }

    public void OnSupportClicked() => OpenSupportMail(_appManager);

    /// <summary>Returns the email address of the support; empty if it has none.</summary>
    internal static string SupportAddress(AppManager app) => app.TuningData?.QuarroIncData?.SupportEmailAddress ?? "";

    /// <summary>Opens a mail to support that already contains the player's id and the build number.</summary>
    internal static void OpenSupportMail(AppManager app, string more = "")
    {
        var id = app.GetPlayerId()?.Value.ToString(CultureInfo.InvariantCulture);
        var subject = $"Support Request From Player {id}";
        var body = $"Please describe your problem:\n\n\n\nApp ID: {app.AppId}\nPID: {id}\n Build Number: {EnvironmentSettings.build_number}{more}";
        var recipient = string.Join('@', SupportAddress(app).Split('@').Select(ErrorScreenController.MyEscapeURL));
        Device.OpenAddress($"mailto:{recipient}?subject={ErrorScreenController.MyEscapeURL(subject)}&body={ErrorScreenController.MyEscapeURL(body)}");
    }

    // ---- Reset ----

    /// <summary>Asks the player to confirm a reset, because a guest's game cannot be restored.</summary>
    public void OnResetClicked() => UI.OpenPopupPrefab<ConfirmationModalController>(UI.ConfirmationModalPrefab, onOpenCallback: question =>
        question.Open("settings_reset_title", _appManager.PackageProvider is { IsLoggedIn: true, IsLoggedInAnonymous: false } ? "settings_reset_body_account" : "settings_reset_body", UIStack.Popup, OnPidReset, null, "settings_reset_confirm", "settings_reset_cancel"));

    public void OnPidReset()
    {
        Count("reset_pid");
        _appManager.StartDelegatedRoutine(Reset(_appManager));   // this screen may be closed before the reset has ended
    }

    /// <summary>
    /// Deletes this computer's data and restarts. If the last changes could not be uploaded, first asks the player whether to lose them. If another
    /// computer has uploaded meanwhile, deletes nothing, because the player is then asked to restart and to choose a game.
    /// </summary>
    static IEnumerator Reset(AppManager app)
    {
        var (ui, kit, deletion) = (app.UIManager, app.PackageProvider, app.UploadAndDeleteData());
        if (!deletion.IsCompleted)
        {
            ui.ToggleLoadingOverlay(true);
            yield return new WaitForTask(deletion, 0);
            if (!deletion.Result) yield return Wait.Seconds(Theme.Slow);   // so that a double click on Reset does not answer the next question, too
            if (app.PackageProvider != kit) yield break;   // the game has restarted meanwhile
            ui.ToggleLoadingOverlay(false);
        }
        if (deletion.Result) RestartSoon(app);
        else if (app.PlayerDataManager.MismatchedCas is null)
            ui.OpenPopupPrefab<ConfirmationModalController>(ui.ConfirmationModalPrefab, onOpenCallback: question =>
                question.Open("settings_reset_not_uploaded_title", "settings_reset_not_uploaded_body", UIStack.Popup, () =>
                {
                    app.DeleteAllData(KeptGames.OfOthers);
                    RestartSoon(app);
                }, null, "settings_reset_confirm", "settings_reset_cancel"));
    }

    static void RestartSoon(AppManager app)
    {
        app.UIManager.ShowMessagePopup("Reset Player", "Game will restart in a moment...", "OK");
        app.StartDelegatedRoutine(WaitAndRestart());

        IEnumerator WaitAndRestart()
        {
            yield return Wait.Seconds(RestartDelay);
            if (app.HasDeletedData) app.Restart();   // otherwise it has already restarted
        }
    }

    public override void OnCloseClicked()
    {
        Count("close");
        base.OnCloseClicked();
    }
}
