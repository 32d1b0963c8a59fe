using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

// Events about players: their origin, visits, sign-ins and languages.

/// <summary>Reports the id by which the attribution library identifies the player's device.</summary>
public class QTrackAdjustAttributionEvent() : CatalogEvent("count.adjust_attribution")
{
    public string? AdjustId { get; set; }

    protected override TrackEventBuilder AddData(TrackEventBuilder data) => data.Datum("counter", "adjust_id").Datum("kingdom", AdjustId);
}

/// <summary>The player has seen the terms of service, or accepted them.</summary>
public class QTrackTermsOfServiceAction() : CatalogEvent("count.terms_of_service")
{
    public string? Action { get; set; }

    protected override TrackEventBuilder AddData(TrackEventBuilder data) => data.Datum("counter", "TOS").Datum("kingdom", Action);
}

/// <summary>The player has started the game or returned to it.</summary>
public class QTrackPlayerActiveEvent() : CatalogEvent("visit.player_active")
{
    public bool Active { get; set; }
    public string? SNUId { get; set; }

    protected override TrackEventBuilder AddData(TrackEventBuilder data) => data.Datum("SNUid", SNUId).Datum("isActive", Active);
}

/// <summary>The player has signed in for the first time with this network on this kind of device.</summary>
public class QTrackPlayerAuthEvent() : CatalogEvent("install.player_auth")
{
    public const string ChannelPn = "pn";
    public const string ChannelEmail = "email";
    public const string ChannelA2U = "a2u";
    public const string ChannelSms = "sms";
    public const string ChannelFacebook = "facebook";
    public const string ChannelTwitter = "twitter";
    public const string ChannelFeed = "feed";
    public const string ChannelQisGameAccount = "QisGameAccount";

    public long ClientId { get; set; }
    public string? Channel { get; set; }

    protected override TrackEventBuilder AddData(TrackEventBuilder data) => data.Datum("clientId", ClientId).Datum("channel", Channel);
}

public class QTrackDeviceLocaleEvent() : CatalogEvent("count.device_locale")
{
    public string? Locale { get; set; }

    protected override TrackEventBuilder AddData(TrackEventBuilder data) =>
        data.Datum("counter", "locale").Datum("kingdom", Locale).Datum("phylum", "device_platform_lang");
}

public class QTrackGameLocaleEvent() : CatalogEvent("count.game_locale")
{
    public const string LocaleTypeGameUiLang = "game_ui_lang";
    public const string LocaleTypeGameBoardLang = "gameboard_lang";

    public string? LocaleType { get; set; }
    public string? Locale { get; set; }

    protected override TrackEventBuilder AddData(TrackEventBuilder data) => data.Datum("counter", "locale").Datum("kingdom", Locale).Datum("phylum", LocaleType);
}
