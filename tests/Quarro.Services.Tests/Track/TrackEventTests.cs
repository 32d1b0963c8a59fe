/*
 * Checks how track events are built, validated, compared and written as JSON members. The builder
 * collects members one by one and returns null from Build when the event is invalid, whereas the
 * TrackEvent constructor takes finished JSON and leaves the name null if that JSON is unusable. An
 * event can also wrap a track call, and then both share one batch. The last test converts
 * ready-made event types with ToTrackEvent and compares the text that comes before their device
 * time.
 */
using Quarro.Core.Platform;
using Quarro.Core.Tests;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Services.Tests.Track;

public sealed class TrackEventTests
{
    /// <summary>
    /// Midnight, since only the date part is written, as 1990-05-17.
    /// </summary>
    static readonly DateTime day = new(1990, 5, 17, 0, 0, 0, DateTimeKind.Utc);

    /// <summary>
    /// One chain covers the ways to set a member. DatumIfSet skips the empty b and the default date
    /// j, DatumSetEmptyIfNotSet writes the null c as "", and asText puts quotes around d, e and i.
    /// The final Datum("a", null) replaces the value 1 but leaves a in first place.
    /// </summary>
    [Fact]
    public void Members_keep_the_position_at_which_they_were_first_set()
    {
        var builder = new TrackEventBuilder("e", "1").ClientDeviceTs(9)
            .Datum("a", 1).DatumIfSet("b", "").DatumSetEmptyIfNotSet("c", null).DatumIfSet("d", 2L, asText: true).DatumIfSet("e", true, asText: true).DatumIfSet("f", 0.5)
            .DatumIfSet("g", (Snid?)Snid.Quarro).DatumIfSet("h", (Qid?)new Qid(3)).DatumIfSet("i", (Pid?)new Pid(4), asText: true).DatumIfSet("j", default(DateTime))
            .DatumIfSet("k", day).DatumIfSet("l", (ClientId?)ClientId.PC).Datum("a", null);
        // The device time comes last although it was set first.
        Assert.Equal("""
            "a":null,"c":"","d":"2","e":"true","f":0.5,"g":18,"h":3,"i":"4","k":"1990-05-17","l":273,"clientDeviceTs":9
            """, builder.Build()!.SerializeData());
        // The builder can be used again after Build. A datum named clientDeviceTs does not
        // displace the time given to ClientDeviceTs, so the data still ends with 9. An event
        // without a batch has the index -1. The expected text starts with a space, later trimmed,
        // because a quote directly after the three opening quotes would be read as part of the
        // delimiter.
        Assert.True(builder.Datum("clientDeviceTs", 1).HighPriority().Build() is { HighPriority: true, EventVersion: "1", BatchIndex: -1 } again
            && again.SerializeData().EndsWith(""" "clientDeviceTs":9""".TrimStart(), StringComparison.Ordinal));
    }

    [Fact]
    public void Invalid_events_are_logged_and_not_created()
    {
        using var log = new CapturedLog();
        Assert.Null(new TrackEventBuilder("e", "1").Build());
        Assert.Null(new TrackEventBuilder("", "1").Datum("a", 1).Build());
        foreach (var data in new[] { "", "{", "[]", "{\"a\"", "{\"a\":x}" }) Assert.Null(new TrackEvent("e", "1", data, false).EventName);
        // Keeps the text after the last ". " of each line. The event without data logs one
        // complaint, the one without a name logs two, and each of the five unusable texts logs
        // one.
        Assert.Equal(["track data is valid", "eventName", "track data is valid", .. Enumerable.Repeat("serializedData is valid", 5)],
            log.Messages.Select(static line => line[(line.LastIndexOf(". ", StringComparison.Ordinal) + 2)..]));
        // Empty braces are valid here and leave empty data, because the outer braces are removed.
        Assert.Equal("", new TrackEvent("e", "1", "{}", false).SerializeData());
    }

    [Fact]
    public void Events_are_equal_when_their_name_version_and_data_are()
    {
        // The events a and same differ in the last constructor argument and, after the next line,
        // in their batch. Neither may affect equality or the hash code, while the version does.
        TrackEvent a = new("e", "1", "{\"a\":1}", false), same = new("e", "1", "{\"a\":1}", true), other = new("e", "2", "{\"a\":1}", false);
        same.BatchUuidAndIndex("U", 3);
        Assert.True(a == same && a != other && a.GetHashCode() == same.GetHashCode() && a != null);

        var call = new JsonTrackCallFactory().CreateLevelTrack(3)!;
        var wrapped = new TrackEvent(call);
        // Setting the batch on the event also sets it on the wrapped call, which the next line
        // reads from the call itself. A wrapped call has an empty version.
        wrapped.BatchUuidAndIndex("U", 3);
        Assert.Equal(("level", "", "U", 3), (wrapped.EventName, wrapped.EventVersion, call.BatchUuid, call.BatchIndex));
        Assert.Equal(call.SerializeData(), wrapped.SerializeData());
    }

    /// <summary>
    /// Only the full word is recognised, so the abbreviation "f" gives Unknown, as does null.
    /// </summary>
    [Theory]
    [InlineData("FEMALE", Gender.Female)]
    [InlineData("male", Gender.Male)]
    [InlineData("f", Gender.Unknown)]
    [InlineData(null, Gender.Unknown)]
    public void Genders_are_read_in_any_case(string? text, Gender gender) => Assert.Equal(gender, TrackEnums.StringToGender(text));

    [Fact]
    public void Events_that_only_some_devices_send_are_serialised_with_their_members()
    {
        // The first two differ only in the constructor argument, which decides whether the action
        // is written as kingdom or as phylum.
        QTrackEvent[] events =
        [
            new QTrackColdAppLoadId(true) { ColdAppLoadId = 4, Action = "a" }, new QTrackColdAppLoadId { ColdAppLoadId = 4, Action = "a" }, new QTrackWarmAppLoadId { Action = "a" },
            new QTrackIdfa { Idfa = "i" },
            new QTrackIosAdNetworkAttributionRegistration { AppInstallTs = 5, ClientDeviceTs = 9 },
            new QTrackIosAppAdCv { InstallTime = 5, ConversionValue = 6, ClientDeviceTs = 9 },
            new QTrackIosAppTrackingTransparencyConsentUpdate { AppInstallTs = 5, ClientDeviceTs = 9, Surface = QTrackIosAppTrackingTransparencyEvent.SurfaceInApp },
            new QTrackPlayerDemographicsData { FirstName = "A", BirthDate = day, SourceAppId = "7", SurfaceLocation = "s", ClientDeviceTs = 9 },
        ];
        // Each text is cut before the device time, which is the current time for events that don't
        // set it. What follows the cut is not compared. An event without that member would make
        // the range negative and throw, so each one listed here must contain it after at least one
        // other member.
        Assert.Equal(
        [
            "count.cold_app_load_id 'counter':'cold_app_load_id','value':4,'kingdom':'a'", "count.cold_app_load_id 'counter':'cold_app_load_id','value':4,'phylum':'a'",
            "count.warm_app_load_id 'counter':'warm_app_load_id','phylum':'a'", "count.idfa 'counter':'idfa','value':1,'kingdom':'i'",
            "count.ios_adnetwork_attribution_registration 'counter':'count.ios_adnetwork_attribution_registration','class':'5'",
            "count.ios_app_ad_cv 'counter':'count.ios_app_ad_cv','class':'5','value':6",
            "count.ios_att_consent_update 'counter':'count.ios_att_consent_update','kingdom':null,'phylum':'in_app','class':'5'",
            "demographic.player_demographics 'firstName':'A','lastName':'','age':0,'birthDate':'1990-05-17','gender':''",
        ], events.Select(static item => item.ToTrackEvent()!).Select(static item =>
            $"{item.EventName} {item.SerializeData()[..item.SerializeData().IndexOf(",\"clientDeviceTs\"", StringComparison.Ordinal)].Replace('"', '\'')}"));
    }
}
