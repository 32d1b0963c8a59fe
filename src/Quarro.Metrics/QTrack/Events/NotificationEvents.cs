/*
 * Defines the events that report a notification as scheduled or as raised locally. The base class
 * holds what both kinds share, the sender, channel and status, but writes none of it: each
 * subclass passes its event name up and adds the fields in its own AddData. The game fills in the
 * properties and hands the object to QTrackMessaging.LogEvent. Channel and status are plain
 * strings, which are not checked against the constants here.
 */
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

/// <summary>An event about a notification to a player, such as that it was sent or clicked.</summary>
public abstract class QTrackDeviceNotificationAction(string eventName) : CatalogEvent(eventName)
{
    public const string ChannelPn = "pn";
    public const string ChannelEmail = "email";
    public const string ChannelA2U = "a2u";
    public const string ChannelSms = "sms";
    public const string ChannelFacebook = "facebook";
    public const string ChannelTwitter = "twitter";
    public const string ChannelFeed = "feed";

    public const string StatusSent = "sent";
    public const string StatusFailed = "failed";
    public const string StatusReceived = "received";
    public const string StatusOpened = "opened";
    public const string StatusClicked = "clicked";
    /// <summary>
    /// The value has one "l", unlike the name, so text compared with it must have one too.
    /// </summary>
    public const string StatusCancelled = "canceled";
    public const string StatusScheduled = "scheduled";

    public Pid Sender { get; set; }
    public string? SourceChannel { get; set; }
    public string? Status { get; set; }
}

public class QTrackScheduledNotificationAction() : QTrackDeviceNotificationAction("message.messaging_notification_scheduled")
{
    public string? TemplateId { get; set; }
    public string? TemplateName { get; set; }
    public string? CampaignId { get; set; }
    public string? CampaignName { get; set; }
    public string? InstanceId { get; set; }
    public string? SendKey { get; set; }

    /// <summary>
    /// Id and name are joined by a colon: template "12" named "Gift" gives "12:Gift". A null part
    /// becomes empty text, so with neither set the field is ":" and not null.
    /// </summary>
    protected override TrackEventBuilder AddData(TrackEventBuilder data) => data
        .Datum("fromPlayerId", Sender).Datum("channel", SourceChannel)
        .Datum("overrideFamily", $"{TemplateId}:{TemplateName}").Datum("overrideClass", $"{CampaignId}:{CampaignName}").Datum("overrideGenus", InstanceId)
        .Datum("overrideKingdom", "scheduled").Datum("status", Status).DatumIfSet("sendKey", SendKey);
}

public class QTrackLocalNotificationAction() : QTrackDeviceNotificationAction("message.messaging_notification_local")
{
    protected override TrackEventBuilder AddData(TrackEventBuilder data) =>
        data.Datum("fromPlayerId", Sender).Datum("channel", SourceChannel).Datum("overrideKingdom", "local").Datum("status", Status);
}
