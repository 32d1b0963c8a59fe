/*
 * Opens the settings from the icon in the HUD, presses their buttons by name and compares what the
 * screen shows with what the game's managers report. Open has to come first in a test, because it
 * begins and loads the game and brings up the screen that Screen and Press rely on. Addresses that
 * the game opens are collected in one list for the whole test. The flag for reminders is static,
 * so Dispose resets it for the tests that follow.
 */
using Tallowmere.Account.Privacy;
using Tallowmere.Account.Settings;
using Tallowmere.Account.SignIn;
using Tallowmere.Backend;
using Tallowmere.HUD;
using Tallowmere.Tests.App;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Popups;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Account;

/// <summary>Tests the settings screen by pressing its buttons.</summary>
public sealed class SettingsTests : StartTest
{
    readonly OpenedAddresses opened = new();

    SettingsController Screen => Scene.Find<SettingsController>()!;

    /// <summary>
    /// The support address is written after loading, when the tuning data exists, but before the
    /// icon is tapped, so the screen already finds it when it opens.
    /// </summary>
    void Open(string supportAddress = "")
    {
        Begin();
        Load();
        App.TuningData!.QuarroIncData!.SupportEmailAddress = supportAddress;
        App.UIManager.Hud!.Object.GetBelow<SettingsHUDIcon>()!.OnTap();
        Frame();
    }

    [Theory]
    [InlineData("", false)]
    [InlineData("maud@wickandwax.example", true)]
    public void Reminders_and_the_mail_to_support_are_offered_only_where_they_arrive(string supportAddress, bool isOffered)
    {
        LocalNotifications.IsVisible = isOffered;
        Open(supportAddress);
        // One expected value covers two separate conditions: the switch for reminders depends on
        // LocalNotifications.IsVisible, the support button on a non-empty address.
        Assert.Equal((isOffered, isOffered), (Screen.NotifsStateSwitch!.Object.IsActive, Screen.SupportButton!.IsActive));
    }

    [Fact]
    public void Each_switch_changes_its_setting_and_shows_it()
    {
        LocalNotifications.IsVisible = true;
        Open();
        // The setting is passed as a function because it is read again after each press; a plain
        // bool would keep its first value.
        foreach (var (name, item, isOn) in new (string, StateSwitch, Func<bool>)[]
        {
            ("Sounds", Screen.SoundStateSwitch!, () => App.AudioManager.SoundEnabled),
            ("Music", Screen.MusicStateSwitch!, () => App.AudioManager.MusicEnabled),
            ("Reminders", Screen.NotifsStateSwitch!, () => App.NotificationManager.NotifsEnabled),
        })
        {
            Assert.Equal((true, "On"), (isOn(), item.State));
            Press(name);
            Assert.Equal((false, "Off"), (isOn(), item.State));
            Press(name);
            Assert.Equal((true, "On"), (isOn(), item.State));
        }
    }

    [Fact]
    public void Each_button_opens_its_page_mail_or_dialog()
    {
        Open("maud@wickandwax.example");
        Assert.Equal(($"Pid: {App.GetPlayerId()}", $"Build: {EnvironmentSettings.build_number}"), (Screen.PlayerIdLabel!.Content, Screen.BuildNumberLabel!.Content));
        Press("Terms of use");
        Press("Privacy");
        Press("Write to us");
        Assert.Equal([$"{new Uri(Server.Address, "/terms/")}", $"{new Uri(Server.Address, "/portal/")}"], opened[..2]);
        Assert.StartsWith($"mailto:maud@wickandwax.example?subject=Support%20Request%20From%20Player%20{App.GetPlayerId()}&body=Please%20describe", opened[2]);
        // The mail body is percent-encoded: %3A is a colon, %20 a space and %0A a line break, so
        // each id stands on its own line.
        Assert.Contains($"App%20ID%3A%20{BackendServer.LocalAppId}%0APID%3A%20{App.GetPlayerId()}%0A", opened[2]);

        Press("DoNotShare");
        // This address may need more than the single frame that Press runs, so the test waits for
        // the fourth entry before reading it.
        Until(() => opened.Count == 4);
        Assert.Contains("/ccpa?playerPin=", opened[3]);
        Press("Your data");
        Assert.True(Scene.Find<ComplianceUIController>()!.IsOpen);
        Press("Account");
        Assert.True(Scene.Find<AuthFlowUIController>()!.IsOpen);
    }

    [Theory]
    [InlineData("OptedOut", "EnableDataSharing")]
    [InlineData("OptedIn", "DoNotShare")]
    [InlineData("holdout", "DoNotShare")]
    public void The_data_sharing_button_offers_the_opposite_of_the_current_choice(string variant, string state)
    {
        // The reply is planned before the game begins, so the request for assignments already
        // meets it. With two dollar signs, only double braces insert a value and the single ones
        // remain JSON.
        Server.Faults.Plan(Fault.Reply(200, $$"""{"data": [{"experiment": "ccpa_all_games", "variant": "{{variant}}"}]}"""), "assignments");
        Open();
        Assert.Equal(state, Screen.CCPAButtonSwitch!.State);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]   // closing the settings does not cancel the reset
    public void A_reset_has_to_be_confirmed_and_starts_a_new_game(bool closes)
    {
        Open();
        var before = App.GetPlayerId();
        App.Context.Player!.SetCounter("stars", 3);
        Press("Reset");
        Scene.Find<ConfirmationModalController>()!.OnCancel();
        // Nine frames of half a second make 4.5 seconds, well past the two or so after which a
        // confirmed reset restarts the game, so a late effect of the cancelled one would show.
        for (var i = 0; i < 9; i++) Frame(.5);
        Assert.Equal((before, false), (App.GetPlayerId(), App.HasDeletedData));

        Press("Reset");
        Scene.Find<ConfirmationModalController>()!.OnConfirm();
        if (closes) Screen.CloseImmediate();
        // The data is deleted at once but the restart waits: after 1.9 seconds nothing loads yet,
        // after 2.1 seconds loading has begun.
        Frame(1.9);
        Assert.True(App.HasDeletedData && !App.IsLoading);
        Frame(.2);
        Frame();
        Assert.True(App.IsLoading);
        Assert.Equal("play", Load());
        Assert.NotEqual(before, App.GetPlayerId());
        Assert.Equal(0, App.Context.Player.GetCounter("stars"));
    }

    /// <summary>
    /// Runs one frame after the press so that its effects are visible to the next assertion.
    /// </summary>
    void Press(string button)
    {
        Screen.Press(button);
        Frame();
    }

    public override void Dispose()
    {
        LocalNotifications.IsVisible = false;
        opened.Dispose();
        base.Dispose();
    }
}
