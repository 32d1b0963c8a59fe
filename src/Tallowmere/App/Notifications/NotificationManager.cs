using System.Collections;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Metrics.Notifications;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Util;
using Vessel;
using static Tallowmere.App.Kit.PackageProvider;

namespace Tallowmere.App.Notifications;

/// <summary>
/// Schedules reminders for players who are away, and counts the notifications that reach them. While the game runs, it keeps the reminders
/// itself; it passes them to the device when the game is paused, and cancels them there when it is resumed.
/// </summary>
public class NotificationManager : BaseManager
{
    const string PushNotifTrackingPrefix = "pn";
    const string LocalNotifTrackingPrefix = "ln";
    const string PnCampaignId = "pn_campaign_id";
    const string PnTemplateId = "pn_template_id";

    /// <summary>The preference that is 1 if the player has turned reminders off.</summary>
    const string enabledKey = "notifs_enabled";

    const string smallIcon = "notif_icon_small_1", largeIcon = "notif_icon_large_1";

    static readonly NotificationChannel channel = new("inkvale_notifs", "Tallowmere Notifications", "Generic notifications for Tallowmere");

    readonly List<KairoNotification> cachedNotifications = [];
    readonly HashSet<string> handledNotifInfo = [];

    /// <summary>Whether the device accepts reminders, because their channel is registered.</summary>
    public bool Initialized { get; private set; }

    public bool NotifsEnabled
    {
        get => Preferences.Current.GetInt(enabledKey) == 0;
        set
        {
            if (value == NotifsEnabled) return;
            Preferences.Current.SetInt(enabledKey, value ? 0 : 1);
            _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnNotifsToggled);
        }
    }

    NotificationsPackageBase? Kit => _appManager.SocialEngine?.Notifications;

    static DateTime Now => TimeStamp.Clock.GetLocalNow().DateTime;

    // ---- Reminders ----

    internal IReadOnlyList<KairoNotification> Waiting => cachedNotifications;

    /// <summary>
    /// Adds a reminder, which replaces the previous one of its category. Ignored if its time has passed, or if the player wants no reminders.
    /// </summary>
    public void ScheduleNotification(KairoNotification notif)
    {
        if (!NotifsEnabled) return;
        if (!Initialized) LogNotReady();
        if (notif.DateTimeVal <= Now) return;
        for (var i = cachedNotifications.Count - 1; i >= 0; i--)
        {
            var other = cachedNotifications[i];
            if (!string.IsNullOrEmpty(notif.UniqueCategory) && notif.UniqueCategory == other.UniqueCategory) cachedNotifications.RemoveAt(i);
            else if (other.Equals(notif)) return;
        }
        Log<NotificationManager>.Info("Adding notif {0} from now, to cache: {1} ", Math.Max(0, (notif.DateTimeVal - Now).TotalSeconds), notif);
        cachedNotifications.Add(notif);
    }

    /// <summary>Removes all reminders that are kept here.</summary>
    public void RemoveReminders() => cachedNotifications.Clear();

    /// <summary>Passes all reminders to the device. They are also kept here, because the player may return before they are due.</summary>
    void ExecuteNotifications()
    {
        if (!NotifsEnabled) return;
        Log<NotificationManager>.Info("Executing {0} notifications", cachedNotifications.Count);
        foreach (var notif in cachedNotifications)
        {
            if (notif.DateTimeVal <= Now) Log<NotificationManager>.Info("Skipping notif {0}, too old ({1} seconds old)", notif.Title, (Now - notif.DateTimeVal).TotalSeconds);
            else Execute(notif);
        }
    }

    void Execute(KairoNotification notif)
    {
        if (!Initialized)
        {
            LogNotReady();
            return;
        }
        var reminder = new LocalNotification(notif.Title, notif.Text, notif.DateTimeVal)
        {
            SmallIcon = notif.AndroidSmallIcon ?? smallIcon,
            LargeIcon = notif.AndroidLargeIcon ?? largeIcon,
        };
        if (reminder.FireTime < Now)
        {
            Log<NotificationManager>.Info("Cannot execute notif, too old: {0}", notif);
            return;
        }
        Log<NotificationManager>.Info("Executing notif: {0}", notif);
        if (LocalNotifications.Send(reminder, channel.Id) == LocalNotifications.Refused)
            Log<NotificationManager>.Warn("The notification service failed to send the notification: {0}", LocalNotifications.Refused);
    }

    static void LogNotReady() => Log<NotificationManager>.Error("Trying to send a notification without initializing the NotifManager");

    public void ClearNotifs() => LocalNotifications.CancelAll();

    // ---- Lifetime ----

    /// <summary>The routine that prepares notifications while the game loads.</summary>
    public IEnumerator SetupNotifs()
    {
        Unsubscribe();
        Subscribe();
        if (Kit?.TokenManager is { } tokens) yield return RequestToken(tokens);
        RegisterChannel();
        ClearNotifs();
        CountAppStartNotifs();
        ProcessLastClickedNotif();
    }

    public override void OnPause(bool paused)
    {
        if (paused)
        {
            ExecuteNotifications();
            return;
        }
        ProcessLastClickedNotif();
        ClearNotifs();
    }

    protected override void OnShutdown()
    {
        RemoveReminders();
        Unsubscribe();
    }

    void Subscribe()
    {
        LocalNotifications.Received += OnLocalReceived;
        if (Kit?.NotificationHandler is not { } pushed) return;
        pushed.NotificationClicked += OnClicked;
        pushed.NotificationsReceived += OnReceived;
    }

    void Unsubscribe()
    {
        LocalNotifications.Received -= OnLocalReceived;
        if (Kit?.NotificationHandler is not { } pushed) return;
        pushed.NotificationClicked -= OnClicked;
        pushed.NotificationsReceived -= OnReceived;
    }

    static IEnumerator RequestToken(PushNotificationTokenManagerBase tokens)
    {
        Log<NotificationManager>.Info("NTFS Already Requested?: {0}", tokens.HasAlreadyRequestedToken);
        if (tokens.HasAlreadyRequestedToken) yield break;
        var request = tokens.RequestPushNotificationToken().LogIfAnyErrors(Log<NotificationManager>.Instance, "Startup PN Token Request Error");
        yield return request;
        var result = request.IsCompletedSuccessfully ? request.Result : null;
        Log<NotificationManager>.Info("NTFs RequestTokenTask: faulted? {0} success? {1} errorinfo: {2}", request.IsFaulted, result?.IsSuccessful, result?.ErrorInfo?.Message);
    }

    void RegisterChannel()
    {
        Log<NotificationManager>.Info("Requesting android notification auth");
        LocalNotifications.Register(channel);
        Initialized = true;
        Log<NotificationManager>.Info("Finished requesting android notification auth");
    }

    // ---- Counting notifications ----

    /// <summary>Counts the notifications that arrived before this manager subscribed to them.</summary>
    void CountAppStartNotifs()
    {
        if (_appManager.PackageProvider is not { } kit) return;
        foreach (var (kind, notif) in kit.AppStartNotifs)
        {
            if (notif.Id == -1)
            {
                Log<NotificationManager>.Info("Skipping appstart notif with id -1: " + notif.Text);
                continue;
            }
            Log<NotificationManager>.Info("Processing appstart notif: {0}", notif.Id);
            Count(notif, kind);
        }
        kit.ClearAppStartNotifs();
    }

    public void ProcessUnpauseNotifs() => ProcessLastClickedNotif();

    /// <summary>
    /// Counts the reminder with which the player opened the game, as received and as clicked. The device reports it again later, but it is
    /// counted only once.
    /// </summary>
    void ProcessLastClickedNotif()
    {
        if (LocalNotifications.LastOpened is not { } opened) return;
        Count(opened, CachedNotifType.Received);
        Count(opened, CachedNotifType.Clicked);
    }

    void OnReceived(object? sender, NotificationsReceivedEventArgs e)
    {
        foreach (var notif in e.ReceivedNotifications)
        {
            Log<NotificationManager>.Info("NotifReceived: {0} {1}", notif.Id, notif.Title);
            Count(notif, CachedNotifType.Received);
        }
    }

    void OnClicked(object? sender, NotificationClickedEventArgs e)
    {
        Log<NotificationManager>.Info("NotifClicked: {0} {1}", e.ClickedNotification.Id, e.ClickedNotification.Title);
        Count(e.ClickedNotification, CachedNotifType.Clicked);
    }

    void OnLocalReceived(SentNotification notif) => Count(notif, CachedNotifType.Received);

    void Count(NotificationData notif, CachedNotifType kind)
    {
        if (!IsNew(notif.Id, kind, notif.Title, notif.Text)) return;
        Count(notif.IsPushNotification ? PushNotifTrackingPrefix : LocalNotifTrackingPrefix, kind,
            notif.UserData.GetValueOrDefault(PnCampaignId, ""), notif.UserData.GetValueOrDefault(PnTemplateId, ""), notif.Text);
    }

    void Count(SentNotification sent, CachedNotifType kind)
    {
        var notif = sent.Notification;
        if (!IsNew(sent.Id, kind, notif.Title, notif.Text)) return;
        Log<NotificationManager>.Info($"Android Notification: {kind} ID: {sent.Id} CH: {sent.Channel} T: {notif.Title} TX: {notif.Text} D: {notif.Data}");
        Count(LocalNotifTrackingPrefix, kind, "", "", notif.Text);
    }

    /// <summary>Whether a notification is not counted yet. The same one can be reported several times.</summary>
    bool IsNew(int id, CachedNotifType kind, string? title, string? text) => handledNotifInfo.Add(FormattableString.Invariant($"{id}_{kind}_{title}_{text}"));

    static void Count(string prefix, CachedNotifType kind, string campaign, string template, string? text)
    {
        var name = prefix + (kind == CachedNotifType.Clicked ? "_tapped" : "_viewed");
        Log<NotificationManager>.Info($"Tracking notif available? {AppManager.IsDataServiceAvailable} K: {name} P: {campaign} C: {template} F:  G: {text}");
        if (AppManager.IsDataServiceAvailable) AppManager.data.countCall(StatsCommon.Game, name, campaign, template, "", text);
    }
}
