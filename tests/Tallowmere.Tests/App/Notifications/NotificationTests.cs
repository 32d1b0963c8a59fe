/*
 * Follows reminders from the game's own list to the device and back, and checks what is counted on
 * the way. The manager keeps them in Waiting while the game runs and hands them to
 * LocalNotifications during a pause. Time stands still until Pass moves the clock that both sides
 * share. The state of LocalNotifications is static, so the constructor sets it up and Dispose puts
 * it back.
 */
using System.Globalization;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Notifications;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.App.Notifications;

public sealed class NotificationTests : GameTest
{
    readonly WallClock clock = new() { Time = TimeSpan.FromDays(20_000) };
    readonly SentCounts counts = new();
    readonly NotificationManager manager;

    /// <summary>
    /// The clocks, preferences and data have to be in place before the manager's routine runs,
    /// since it works with them.
    /// </summary>
    public NotificationTests()
    {
        TimeStamp.Clock = LocalNotifications.Clock = clock;
        Preferences.Current = new();
        AppManager.data = counts.Data;
        manager = App.NotificationManager;
        App.StartRoutine(manager.SetupNotifs());
    }

    /// <summary>
    /// Shuts the manager down first and then clears what is left on the device: scheduled
    /// reminders, the tapped one, the clock and both switches.
    /// </summary>
    public override void Dispose()
    {
        manager.Shutdown();
        LocalNotifications.CancelAll();
        LocalNotifications.Tap(null);
        LocalNotifications.Clock = TimeProvider.System;
        (LocalNotifications.IsRefusing, LocalNotifications.IsLate) = (false, false);
        base.Dispose();
    }

    /// <summary>
    /// Makes the time relative to the test clock, so negative hours give a reminder that is already
    /// over. It is written in the invariant culture, as the reminder holds its time as text. The
    /// reminder is returned so that a test can schedule the same object twice.
    /// </summary>
    KairoNotification Remind(string text, double hours, string? category = null)
    {
        var reminder = new KairoNotification
        {
            Title = "Soot", Text = text, UniqueCategory = category, DateTime = (clock.GetLocalNow().DateTime + TimeSpan.FromHours(hours)).ToString(CultureInfo.InvariantCulture),
        };
        manager.ScheduleNotification(reminder);
        return reminder;
    }

    IEnumerable<string?> Waiting => manager.Waiting.Select(static reminder => reminder.Text);

    static IEnumerable<string?> Scheduled => LocalNotifications.Scheduled.Select(static sent => sent.Notification.Text);

    /// <summary>
    /// The frames after the step give the game the chance to notice which reminders have become
    /// due.
    /// </summary>
    void Pass(double hours)
    {
        clock.Time += TimeSpan.FromHours(hours);
        Frames(2);
    }

    [Fact]
    public void A_reminder_is_scheduled_only_once_and_replaces_the_last_one_of_its_category()
    {
        Remind("gift", 1, "loginReward");
        var purr = Remind("purr", 2);
        manager.ScheduleNotification(purr);
        Remind("yesterday", -24);
        Remind("another gift", 3, "loginReward");
        manager.ScheduleNotification(new() { Text = "some day", DateTime = "soon" });
        // The second "purr", the one from yesterday and the one with an unreadable time are
        // dropped. "another gift" shares its category with "gift", so it replaces it and stands at
        // the end.
        Assert.Equal(["purr", "another gift"], Waiting);
    }

    [Fact]
    public void Reminders_are_passed_to_the_device_only_while_the_game_is_paused()
    {
        Remind("purr", 1);
        Remind("hiss", 2);
        Assert.Empty(Scheduled);
        manager.OnPause(true);
        Assert.Equal(["purr", "hiss"], Scheduled);
        manager.OnPause(false);
        Assert.Empty(Scheduled);

        // At 1.5 h "purr" has become due while the game was running, so it is neither counted nor
        // passed on at the next pause. "hiss" is due at 2 h and counts as viewed once the clock
        // reaches 2.5 h during the pause.
        Pass(1.5);
        Assert.Empty(counts.Sent);
        manager.OnPause(true);
        Assert.Equal(["hiss"], Scheduled);
        Pass(1);
        Assert.Equal(["game 1 ln_viewed,,,,hiss"], counts.Sent);

        manager.Shutdown();
        Assert.Empty(Waiting);
    }

    [Fact]
    public void A_tapped_reminder_is_counted_once_as_viewed_and_once_as_tapped()
    {
        Remind("purr", 1);
        manager.OnPause(true);
        var sent = Assert.Single(LocalNotifications.Scheduled);
        // A late device has not shown the reminder at 1.1 h although it was due at 1 h, so nothing
        // may be counted yet.
        LocalNotifications.IsLate = true;
        Pass(1.1);
        Assert.Empty(counts.Sent);
        Pass(.2);
        LocalNotifications.Tap(sent);
        for (var visit = 0; visit < 2; visit++)   // the device still returns the tapped reminder
        {
            manager.OnPause(false);
            manager.OnPause(true);
        }
        Assert.Equal(["game 1 ln_viewed,,,,purr", "game 1 ln_tapped,,,,purr"], counts.Sent);
    }

    [Fact]
    public void Players_can_switch_off_reminders()
    {
        var toggled = 0;
        App.SystemEventManager.Subscribe(SystemEventType.OnNotifsToggled, _ => toggled++);
        Remind("purr", 1);
        // Setting the same value twice raises only one event. The stored number is the reverse of
        // the property: 1 means switched off.
        manager.NotifsEnabled = manager.NotifsEnabled = false;
        Remind("hiss", 1);
        manager.OnPause(true);
        Frames(1);
        Assert.Equal((1, 1, 0), (toggled, Preferences.Current.GetInt("notifs_enabled"), LocalNotifications.Scheduled.Count));
        manager.NotifsEnabled = true;
        manager.OnPause(true);
        Frames(1);
        // "purr" was there before the switch and comes back with it, while "hiss" was scheduled
        // when reminders were off and is gone.
        Assert.Equal(["purr"], Scheduled);
        Assert.Equal((2, 0), (toggled, Preferences.Current.GetInt("notifs_enabled")));
    }

    [Fact]
    public void Reminders_that_the_device_refuses_are_passed_to_it_again_at_the_next_pause()
    {
        Remind("purr", 1);
        LocalNotifications.IsRefusing = true;
        manager.OnPause(true);
        // A refusal must not remove the reminder from the manager's list, or the next pause would
        // have nothing to pass on.
        Assert.Empty(Scheduled);
        LocalNotifications.IsRefusing = false;
        manager.OnPause(true);
        Assert.Equal(["purr"], Scheduled);
    }
}
