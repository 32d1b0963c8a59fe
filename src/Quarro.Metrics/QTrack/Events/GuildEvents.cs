/*
 * Defines the analytics events for guilds, one class for each event name, which it passes to its
 * base constructor. Classes for a single action derive from QTrackGuildEvent and fix the action by
 * overriding Kingdom; those that cover several derive from QTrackGuildActionEvent and offer Action
 * constants to choose from. Classes with data of their own add them in AddMoreData under general
 * keys: "family" holds the target player and "class" the roll-up status, while the meaning of
 * "genus" depends on the event. The caller fills in the properties before the event is converted
 * for sending.
 */
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

// ---- The guild itself ----

public class QTrackGuildCreateEvent() : QTrackGuildEvent("guild_create")
{
    /// <summary>
    /// The property is a plain string and is not checked against these constants. They are part of
    /// the reported data, so changing one changes what is sent.
    /// </summary>
    public const string InviteStatusOpen = "open";
    public const string InviteStatusClose = "close";
    public const string InviteStatusSecret = "secret";

    public string? InviteStatus { get; set; }

    private protected override string? Kingdom => "create_guild";
    /// <summary>
    /// AddMoreData returns nothing, here and in the other classes, and so relies on Datum changing
    /// the builder that was passed in. Here "genus" carries the invite status, but in the member
    /// events it is a count or a role.
    /// </summary>
    private protected override void AddMoreData(TrackEventBuilder data) => data.Datum("genus", InviteStatus);
}

public class QTrackGuildDeleteEvent() : QTrackGuildEvent("guild_delete")
{
    private protected override string? Kingdom => "delete_guild";
}

/// <summary>
/// Kingdom is not overridden, because the event covers two actions: a change of attributes and one
/// of metadata are both reported as "guild_update" and differ only in the action.
/// </summary>
public class QTrackGuildUpdateEvent() : QTrackGuildActionEvent("guild_update")
{
    public const string ActionUpdateAttribute = "update_guild_attribute";
    public const string ActionUpdateMeta = "update_guild_meta";
}

public class QTrackGuildUpdateCurrencyEvent() : QTrackGuildEvent("guild_update_currency")
{
    /// <summary>
    /// QTrackGuildPlayerUpdateCurrencyEvent repeats these two values, so a change here has to be
    /// made there as well.
    /// </summary>
    public const string RollUpStatusRollUp = "roll-up";
    public const string RollUpStatusNonRollUp = "nonRoll-up";

    public string? RollUpStatus { get; set; }

    private protected override string? Kingdom => "update_guild_currency";
    private protected override void AddMoreData(TrackEventBuilder data) => data.Datum("class", RollUpStatus);
}

// ---- Its members ----

public class QTrackGuildInvitePlayerEvent() : QTrackGuildActionEvent("guild_invite_player")
{
    public const string ActionInvite = "invite_player";
    public const string ActionCancelInvite = "cancel_invite_player";

    public Pid TargetPlayer;

    /// <summary>
    /// The target is the player who is invited or whose invitation is withdrawn; the action tells
    /// which.
    /// </summary>
    private protected override void AddMoreData(TrackEventBuilder data) => data.Datum("family", TargetPlayer);
}

/// <summary>
/// The event name has no "guild" in it, unlike the class name. One class reports both directions: a
/// player who joins as "add_member" and one who is removed as "kick_out".
/// </summary>
public class QTrackGuildMemberAddKickEvent() : QTrackGuildActionEvent("member_add_kick")
{
    public const string ActionAddMember = "add_member";
    public const string ActionKickOut = "kick_out";

    public Pid TargetPlayer;

    /// <summary>
    /// Supplied by the caller and not derived from the action. It is not nullable, so 0 is reported
    /// if it is left unset.
    /// </summary>
    public long MemberCount { get; set; }

    /// <summary>
    /// The player comes before the count, as in the other events that have both. Data are sent in
    /// the order in which they are added, so keep it.
    /// </summary>
    private protected override void AddMoreData(TrackEventBuilder data) => data.Datum("family", TargetPlayer).Datum("genus", MemberCount);
}

public class QTrackGuildMemberBanEvent() : QTrackGuildActionEvent("member_ban")
{
    public const string ActionBanPlayer = "ban_player";
    public const string ActionUnbanPlayer = "unban_player";

    public Pid TargetPlayer;

    private protected override void AddMoreData(TrackEventBuilder data) => data.Datum("family", TargetPlayer);
}

/// <summary>
/// Has no target player, unlike the kick in QTrackGuildMemberAddKickEvent; its only datum of its
/// own is the member count.
/// </summary>
public class QTrackGuildMemberLeaveEvent() : QTrackGuildEvent("member_leave")
{
    public long MemberCount { get; set; }

    private protected override string? Kingdom => "leave_guild";
    private protected override void AddMoreData(TrackEventBuilder data) => data.Datum("genus", MemberCount);
}

public class QTrackGuildMemberRoleEvent() : QTrackGuildActionEvent("member_role")
{
    public const string ActionAddRole = "add_role";
    public const string ActionRemoveRole = "remove_role";

    public Pid TargetPlayer;

    public string? TargetPlayerRole { get; set; }
    public long? TargetPlayerRank { get; set; }

    /// <summary>
    /// Role and rank are joined into the one "genus" datum by the inherited RoleAndRank; either may
    /// be null.
    /// </summary>
    private protected override void AddMoreData(TrackEventBuilder data) =>
        data.Datum("family", TargetPlayer).Datum("genus", RoleAndRank(TargetPlayerRole, TargetPlayerRank));
}

/// <summary>
/// Reports the answer to a player's request, with that player as the target. An accepted request
/// also carries the member count, which QTrackGuildRequestDeclineEvent leaves out.
/// </summary>
public class QTrackGuildRequestAcceptEvent() : QTrackGuildEvent("guild_request_accept")
{
    public Pid TargetPlayer;

    public long MemberCount { get; set; }

    private protected override string? Kingdom => "accept_request";
    private protected override void AddMoreData(TrackEventBuilder data) => data.Datum("family", TargetPlayer).Datum("genus", MemberCount);
}

public class QTrackGuildRequestDeclineEvent() : QTrackGuildEvent("guild_request_decline")
{
    public Pid TargetPlayer;

    private protected override string? Kingdom => "decline_request";
    private protected override void AddMoreData(TrackEventBuilder data) => data.Datum("family", TargetPlayer);
}

// ---- Players who want to join ----

public class QTrackGuildPlayerInviteAcceptEvent() : QTrackGuildEvent("player_invite_accept")
{
    /// <summary>
    /// Only the fixed action sets this event apart; it adds no data of its own, and neither do the
    /// decline and join events that follow.
    /// </summary>
    private protected override string? Kingdom => "accept_invite";
}

public class QTrackGuildPlayerInviteDeclineEvent() : QTrackGuildEvent("player_invite_decline")
{
    private protected override string? Kingdom => "decline_invite";
}

public class QTrackGuildPlayerInviteJoinEvent() : QTrackGuildEvent("player_invite_join")
{
    private protected override string? Kingdom => "join";
}

/// <summary>
/// Covers both making a request to join and withdrawing it, so the caller has to choose the action.
/// </summary>
public class QTrackGuildPlayerInviteRequestEvent() : QTrackGuildActionEvent("player_invite_request")
{
    public const string ActionJoinRequest = "request_to_join";
    public const string ActionCancelJoinRequest = "cancel_request_to_join";
}

// ---- Players in the guild service ----

public class QTrackGuildPlayerSystemBanEvent() : QTrackGuildActionEvent("player_system_ban")
{
    /// <summary>
    /// These values are capitalized, unlike the other actions here; keep the spelling, since it is
    /// what gets reported.
    /// </summary>
    public const string ActionSystemBan = "System_Ban";
    public const string ActionSystemUnban = "System_Unban";

    /// <summary>
    /// Fixes the acting role to the system, so a caller cannot report a player's role for this
    /// event.
    /// </summary>
    private protected override string? ActingRole => RoleSystem;
}

public class QTrackGuildPlayerUpdateCurrencyEvent() : QTrackGuildActionEvent("player_update_currency")
{
    public const string ActionUpdatePlayerCurrency = "update_player_currency";
    /// <summary>
    /// Tells a change of the player's currency within the guild from one of the player's own
    /// currency above; both are sent under the same event name.
    /// </summary>
    public const string ActionUpdatePlayerGuildCurrency = "update_playerGuild_currency";
    public const string RollUpStatusRollUp = "roll-up";
    public const string RollUpStatusNonRollUp = "nonRoll-up";

    public string? RollUpStatus { get; set; }

    private protected override void AddMoreData(TrackEventBuilder data) => data.Datum("class", RollUpStatus);
}

/// <summary>
/// One event for four kinds of change: metadata or attributes, each either of the player or of the
/// player in the guild. Only the action tells them apart, as the class adds no data.
/// </summary>
public class QTrackGuildPlayerUpdateEvent() : QTrackGuildActionEvent("player_update")
{
    public const string ActionUpdatePlayerMeta = "update_player_meta";
    public const string ActionUpdatePlayerAttributes = "update_player_attributes";
    public const string ActionUpdatePlayerGuildAttribute = "update_playerGuild_attribute";
    public const string ActionUpdatePlayerGuildMeta = "update_playerGuild_meta";
}
