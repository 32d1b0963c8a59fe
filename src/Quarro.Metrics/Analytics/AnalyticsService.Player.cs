/*
 * Sends what is known of the player and the device to the track service, and reports changes of
 * the game's language and the handling of notifications. Each public operation first checks its
 * preconditions, then works inside Run, which catches exceptions and ends with a heartbeat.
 * Signing in sets off a chain of reports; flags and times, some in the preferences and some in
 * memory, govern how soon a report is repeated. Sampling decides whether language and notification
 * data are sent, but the hooks are raised either way. The game must have started before any of
 * these operations is accepted.
 */
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Metrics.QTrack;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;
using Taxonomy = Quarro.Qdk.Services.Track.Taxonomy;

namespace Quarro.Metrics.Analytics;

// Reports the player's account, device and language, and notifications to the player.
public sealed partial class AnalyticsService
{
    const string installed = "installed";
    const string languageTime = "language_utc_timestamp";
    const string demographicTime = "demographic";
    const string notificationTime = "notification";
    const string localNotifications = "local_notif";

    /// <summary>
    /// Null until OnUserAuthenticated; a value here makes a second call fail and gives Network its
    /// name.
    /// </summary>
    Snid? authenticatedSnid;
    /// <summary>
    /// Kept in memory, so a restart of the game reports a visit again. The zero value lies so far
    /// back that the first call of LogVisit is due.
    /// </summary>
    DateTime lastVisit = zeroUtcValue;
    bool isSkuLogged;

    string Network => authenticatedSnid?.Name() ?? "";

    // ---- Signing in ----

    /// <summary>Can only be called once while the game runs.</summary>
    public override bool OnUserAuthenticated(Snid snid)
    {
        // The single & evaluates both checks, so that each failing one is reported and not just
        // the first.
        if (!(IsReady() & Preconditions.True(authenticatedSnid is null, "OnUserAuthenticated() has been called twice."))) return false;

        Log<AnalyticsService>.Trace("Analytics Service: OnUserAuthenticated('{0}')", snid.Name());
        return Run(() =>
        {
            // Must be set before the reports below, because LogInstalled and LogVisit read it
            // through Network.
            authenticatedSnid = snid;
            LogInstalled();
            LogVisit();
            LogIfDue(languageTime, Settings.BetweenLanguageLogTimeSpan, LogOSLanguage);
            LogIfDue(demographicTime, Settings.BetweenDemographicLogTimeSpan, LogDemographic);
            LogSku();
            LogIfDue(notificationTime, Settings.BetweenNotificationLogTimeSpan, LogNotifications);
            LogDevice();
            // An exception in a report above skips the rest of the list, including this hook, and
            // makes the operation return false.
            hooks.RaiseUserAuthenticated(snid);
        });
    }

    /// <summary>
    /// The flag is set by the callback after success, not here, so a failed report is tried again
    /// at the next sign-in. An install time that is not set goes out as null, not as a date in the
    /// year 1.
    /// </summary>
    void LogInstalled()
    {
        if (Preferences.GetInt(GetPrefsKey(installed), 0) != 0) return;

        var (time, network) = (GetTime(installedTime), Network);
        Track.LogInstall(network, null, null, null, time == zeroUtcValue ? null : time).Callback(Callback.GetAction("LogInstall", network, MarkInstallLogged));
    }

    /// <summary>Saves at once; otherwise, a game that is killed would report the install again.</summary>
    void MarkInstallLogged()
    {
        Preferences.SetInt(GetPrefsKey(installed), 1);
        Preferences.Save();
    }

    /// <summary>
    /// Called at sign-in and at each resume, so it limits itself. Duration() makes the difference
    /// positive; otherwise, a clock that was set back would block visits until the old time is
    /// reached again.
    /// </summary>
    void LogVisit()
    {
        var now = SharedState.UtcNow;
        if ((now - lastVisit).Duration() < Settings.BetweenVisitLogTimeSpan) return;

        var network = Network;
        Track.LogVisit(wasInteractive, channel: network).Callback(Callback.GetAction("LogVisit", network));
        // Noted at once, whether or not the report succeeds.
        lastVisit = now;
    }

    /// <summary>Reports data that rarely change, unless the last successful report was less than <paramref name="between"/> ago.</summary>
    void LogIfDue(string timeKey, TimeSpan between, Action<Action> log)
    {
        var now = DateTimeToTimestampUtc(SharedState.UtcNow);
        // A missing key reads as 0, which makes the first report due. With a span of 86400 seconds
        // and a stored 1000000, a call at 1086399 is skipped and one at 1086400 is sent. The cast
        // to long keeps the subtraction from overflowing, and Math.Abs covers a clock that was set
        // back.
        if (Math.Abs((long)now - Preferences.GetInt(GetPrefsKey(timeKey), 0)) < (long)between.TotalSeconds) return;
        // The callback stores the time of this call, not that of the reply. After a failure
        // nothing is stored, and the report stays due.
        log(() => Preferences.SetInt(GetPrefsKey(timeKey), now));
    }

    /// <summary>
    /// Reports the locale of the device under "os_locale"; the one set in the game goes out under
    /// "game_locale" from OnSetGameLanguage.
    /// </summary>
    void LogOSLanguage(Action onSuccess)
    {
        var locale = DeviceInfo.LocaleCode;
        Track.LogLanguage(locale, taxonomy: new("os_locale"), isChanged: false).Callback(Callback.GetAction("LogLanguage", locale, onSuccess));
    }

    /// <summary>
    /// The arguments are passed by position, so their order must match the parameters of
    /// Track.LogDemographic.
    /// </summary>
    void LogDemographic(Action onSuccess)
    {
        var who = Settings.Demographic!;
        Track.LogDemographic(
                who.Age, who.FirstName, who.LastName, who.UserName, TrackEnums.StringToGender(who.Gender), who.Email, who.Locale, who.Timezone, who.AgeMax,
                who.AgeMin, who.Birthdate, who.City, who.State, who.Country, who.Zipcode, who.Ip, who.IpCountry, who.Phone, who.PictureURL, who.EmailStatus,
                who.Education)
            .Callback(Callback.GetAction("Demographic", "", onSuccess));
    }

    void LogSku()
    {
        // The flag lives in this instance and is not stored, so a restart of the game sends the
        // data again.
        if (isSkuLogged) return;
        SendCount("sku", 1, new(
            Settings.AppVersion, DeviceInfo.OperatingSystem, SharedState.CachedDeviceModel, SharedState.CachedCarrierName, DeviceInfo.ConnectionType), SharedState.SessionId);
        isSkuLogged = true;
    }

    void LogNotifications(Action onSuccess) => SendCount("notification", 1, new(
        "game", "push_notif", "all", Choose(DeviceInfo.AreRemoteNotificationsEnabled, "enabled", "disabled"),
        Choose(DeviceInfo.AreNotificationsDisplayed, "displayed", "hidden")), SharedState.SessionId, onSuccess: onSuccess);

    /// <summary>
    /// Has no check of its own for an earlier report, so it runs at every accepted sign-in.
    /// </summary>
    void LogDevice()
    {
        LogDeviceIdentifier("Android_id", DeviceInfo.AndroidId);
        LogDeviceIdentifier("Google_aid", DeviceInfo.GoogleAdvertisingId);
        // The size is sent as text, such as "1080*1920", in the invariant culture, so that the
        // device's language cannot change the format. The cast drops any fraction of the density.
        LogAssociate("screen_details", "", new(
            clazz: FormattableString.Invariant($"{DeviceInfo.ScreenWidth}*{DeviceInfo.ScreenHeight}"),
            family: ((int)DeviceInfo.ScreenDpi).ToString(CultureInfo.InvariantCulture)));
        SendCount("device_name", 1, new(genus: DeviceInfo.DeviceName), SharedState.SessionId);
    }

    void LogDeviceIdentifier(string category, string identifier)
    {
        // The meaning is inverted: the field says whether tracking is limited, so an enabled
        // setting gives "false".
        var isTrackingLimited = Choose(DeviceInfo.IsAdTrackingEnabled, "false", "true");
        LogAssociate("unique_device_identifier", identifier, new(isTrackingLimited, ClientVersion, Settings.Environment.ToString(), category, "Client"));
    }

    void LogAssociate(string attribute, string value, Taxonomy taxonomy) =>
        Track.LogAssociate(attribute, value, taxonomy).Callback(Callback.GetAction("LogAssociate", attribute));

    /// <summary>
    /// A state that is neither True nor False is reported as "unknown" instead of being taken for a
    /// no.
    /// </summary>
    static string Choose(TriState state, string ifTrue, string ifFalse) => state switch { TriState.True => ifTrue, TriState.False => ifFalse, _ => "unknown" };

    // ---- Language ----

    public override bool OnSetGameLanguage(string? inGameLocale, string? localeType)
    {
        if (!(IsReady() & Preconditions.False(string.IsNullOrEmpty(inGameLocale), "OnSetGameLanguage() has been called with an empty or null inGameLocale.")))
            return false;

        Log<AnalyticsService>.Trace("Analytics Service: OnSetGameLanguage('{0}')", inGameLocale);
        return Run(() =>
        {
            if (sampler.ShouldTrackGameLanguage())
            {
                // Overwrites the captured parameter, so that the count and the event below carry
                // the same default type.
                if (string.IsNullOrEmpty(localeType)) localeType = QTrackGameLocaleEvent.LocaleTypeGameUiLang;
                // One change is reported in three forms: a language call, a count and an event.
                // Unlike the other counts here, this one is sent without the session id.
                Track.LogLanguage(inGameLocale, taxonomy: new("game_locale"), isChanged: true).Callback(Callback.GetAction("LogLanguage", inGameLocale));
                SendCount("locale", 1, new(inGameLocale, localeType), null);
                LogEvent(new QTrackGameLocaleEvent { LocaleType = localeType, Locale = inGameLocale }.ToTrackEvent()!);
            }
            hooks.RaiseSetGameLanguage(inGameLocale);
        });
    }

    // ---- Messages ----

    public override bool OnLocalNotificationScheduled(string? templateName, string? notificationId, DateTime utcDeliveryTime)
    {
        // Comparing two DateTime values ignores their kind, so the kind is tested as well; a local
        // time could otherwise pass or fail by its offset from UTC.
        if (!(IsReady() & IsNamed(templateName, notificationId, nameof(OnLocalNotificationScheduled))
              & Preconditions.True(utcDeliveryTime.Kind == DateTimeKind.Utc && utcDeliveryTime > SharedState.UtcNow,
                  "OnLocalNotificationScheduled() has been called with a deliveryTime not in the future or not UTC."))) return false;

        Log<AnalyticsService>.Trace("Analytics Service: OnLocalNotificationScheduled('{0}', '{1}', '{2}')", templateName, notificationId, utcDeliveryTime);
        return Run(() =>
        {
            if (sampler.ShouldTrackLocalNotification(templateName))
                SendLocalNotification(templateName!, notificationId!, "c:", QTrackDeviceNotificationAction.StatusScheduled, utcDeliveryTime);
            hooks.RaiseLocalNotificationScheduled(templateName, notificationId, utcDeliveryTime);
        });
    }

    public override bool OnLocalNotificationCanceled(string? templateName, string? notificationId)
    {
        if (!(IsReady() & IsNamed(templateName, notificationId, nameof(OnLocalNotificationCanceled)))) return false;

        Log<AnalyticsService>.Trace("Analytics Service: OnLocalNotificationCanceled('{0}', '{1}')", templateName, notificationId);
        return Run(() =>
        {
            if (sampler.ShouldTrackLocalNotification(templateName)) SendLocalNotification(templateName!, notificationId!, "d:", QTrackDeviceNotificationAction.StatusCancelled);
            hooks.RaiseLocalNotificationCanceled(templateName, notificationId);
        });
    }

    public override bool OnLocalNotificationClicked(string? templateName, string? notificationId)
    {
        if (!(IsReady() & IsNamed(templateName, notificationId, nameof(OnLocalNotificationClicked)))) return false;

        Log<AnalyticsService>.Trace("Analytics Service: LocalNotificationClicked('{0}', '{1}')", templateName, notificationId);
        return Run(() =>
        {
            // A click goes through LogMessageClick instead of SendLocalNotification, but with the
            // same taxonomy and followed by the same kind of event.
            if (sampler.ShouldTrackLocalNotification(templateName))
            {
                Track.LogMessageClick(overrideChannel: localNotifications, clickType1: "click", overrideTaxonomy: GetLocalNotificationTaxonomy(templateName!, notificationId!))
                    .Callback(Callback.GetAction("LogMessageClick", localNotifications));
                LogNotificationEvent(templateName!, notificationId!, QTrackDeviceNotificationAction.StatusClicked);
            }
            hooks.RaiseLocalNotificationClicked(templateName, notificationId);
        });
    }

    public override bool OnPushNotificationClicked(string? sendKey)
    {
        if (!(IsReady() & Preconditions.False(string.IsNullOrEmpty(sendKey), "OnPushNotificationClicked() has been called with an empty or null sendKey."))) return false;

        Log<AnalyticsService>.Trace("Analytics Service: OnPushNotificationClicked('{0}')", sendKey);
        return Run(() =>
        {
            if (sampler.ShouldTrackPushNotification())
                Track.LogMessageClickSendKey(sendKey, "click").Callback(Callback.GetAction("LogMessageClickSendKey", ""));
            hooks.RaisePushNotificationClicked(sendKey);
        });
    }

    /// <summary>
    /// The callers rely on this check when they later use ! on both texts.
    /// </summary>
    static bool IsNamed(string? templateName, string? notificationId, string operation) => Preconditions.False(
        string.IsNullOrEmpty(templateName) || string.IsNullOrEmpty(notificationId), "{0}() has been called with an empty or null templateName or notificationId.", operation);

    /// <summary>
    /// Sends one change of state twice: as a message whose status has the prefix, and as an event
    /// with the plain status. The delivery time is given for scheduling and stays null for a
    /// cancellation.
    /// </summary>
    void SendLocalNotification(string templateName, string notificationId, string statusPrefix, string status, DateTime? deliveryTime = null)
    {
        // Without a session the message still goes out, with an empty list of recipients.
        Qid[] recipients = serviceClient.Session is { } session ? [session.Qid] : [];
        Track.LogMessage(
                recipients, localNotifications, overrideFromTime: deliveryTime, overrideTaxonomy: GetLocalNotificationTaxonomy(templateName, notificationId),
                status: statusPrefix + status)
            .Callback(Callback.GetAction("LogMessage", localNotifications));
        LogNotificationEvent(templateName, notificationId, status);
    }

    void LogNotificationEvent(string templateName, string notificationId, string status)
    {
        // Read once, so that the player id and the channel come from the same session. Without a
        // session the sender is the default value and the channel is null.
        var session = serviceClient.Session;
        LogEvent(new QTrackScheduledNotificationAction
        {
            Sender = session?.PlayerId ?? default,
            Status = status,
            SourceChannel = session?.Snid.Name(),
            TemplateName = templateName,
            TemplateId = notificationId,
        }.ToTrackEvent()!);
    }

    /// <summary>
    /// The name "daily" and the id "42" give the family "daily|42".
    /// </summary>
    static Taxonomy GetLocalNotificationTaxonomy(string templateName, string notificationId) => new("game_client", family: $"{templateName}|{notificationId}");
}
