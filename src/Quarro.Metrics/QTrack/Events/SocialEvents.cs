/*
 * Defines the events for friend lists and for gifts between players. Each class maps its
 * properties to the event's fields in AddData; the gift classes share one mapping through
 * GiftEvent. QTrackGraph sends the former and QTrackSocial the latter.
 */
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

/// <summary>A change in the relationship between a player and their friends.</summary>
public class QTrackPlayerGraphAction() : CatalogEvent("message.friend_list", "1.0.1")
{
    public const string GroupInvite = "invite";
    public const string GroupBond = "bond";
    public const string ActionCreated = "created";
    public const string ActionAccepted = "accepted";
    public const string ActionViewed = "viewed";
    public const string ActionDeleted = "deleted";

    public Pid Sender;
    public string? Action;

    public Pid[]? Recipients { get; set; }
    public string? Group { get; set; }

    /// <summary>
    /// What happened goes to "overrideFamily" and the kind of relationship to "overrideKingdom",
    /// the latter only if Group is set.
    /// </summary>
    protected override TrackEventBuilder AddData(TrackEventBuilder data) => data
        .Datum("fromPlayerId", Sender).Datum("targetPlayerIds", Recipients).Datum("overrideFamily", Action).Datum("channel", "game_client")
        .DatumIfSet("overrideKingdom", Group);
}

/// <summary>A gift between players.</summary>
public abstract class GiftEvent() : CatalogEvent("social.gifts", "1.0.1")
{
    public const string RelationshipTypeFriend = "friend";
    public const string RelationshipTypeGuild = "guild";
    public const string RelationshipTypeAlly = "ally";
    public const string RelationshipTypeNone = "none";

    public string? RelationshipType { get; set; }
    public string? Gift { get; set; }
    public long Amount { get; set; }

    protected override TrackEventBuilder AddData(TrackEventBuilder data) =>
        data.Datum("action", "gift").Datum("kingdom", RelationshipType).Datum("phylum", Gift).Datum("amount", Amount);
}

/// <summary>
/// The two gift classes inherit the same event name and fields. They differ only in type, which
/// selects the overload of QTrackSocial.LogEvent and the name in the trace log.
/// </summary>
public class QTrackInAppGiftingEvent : GiftEvent;

public class QTrackPlayerGiftAction : GiftEvent;
