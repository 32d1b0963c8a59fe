using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

/// <summary>An event about a notification to a player, such as that it was sent or clicked.</summary>
public abstract class QTrackDeviceNotificationAction(string eventName) : CatalogEvent(eventName)
{
    public const string
        ChannelPn = "pn", ChannelEmail = "email", ChannelA2U = "a2u", ChannelSms = "sms", ChannelFacebook = "facebook", ChannelTwitter = "twitter",
        ChannelFeed = "feed";

    public const string
        StatusSent = "sent", StatusFailed = "failed", StatusReceived = "received", StatusOpened = "opened", StatusClicked = "clicked",
        StatusCancelled = "canceled", StatusScheduled = "scheduled";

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
