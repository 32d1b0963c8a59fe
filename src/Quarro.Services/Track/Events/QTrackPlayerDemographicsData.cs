namespace Quarro.Qdk.Services.Track;

/// <summary>Reports the known personal data of the player, and where it was entered.</summary>
public class QTrackPlayerDemographicsData : QTrackEvent
{
    public const string GenderMale = "male";
    public const string GenderFemale = "female";
    public const string GenderOther = "other";
    public const string SourceLocationInternal = "internal";
    public const string SourceLocationExternal = "external";

    public string? FirstName { get; set; }
    public string? LastName { get; set; }
    public long Age { get; set; }
    public DateTime BirthDate { get; set; }
    public string? Gender { get; set; }
    public string? City { get; set; }
    public string? State { get; set; }
    public string? Country { get; set; }
    public string? ZipCode { get; set; }
    public string? Email { get; set; }
    public string? Phone { get; set; }
    public string? SourceAppId { get; set; }
    public string? SurfaceLocation { get; set; }
    public string? SourceLocation { get; set; }
    public string? IP { get; set; }

    /// <summary>In seconds since 1970.</summary>
    public long? ClientDeviceTs { get; set; }

    /// <summary>Returns where the data was entered, or null unless all parts of that are known.</summary>
    public string? GetChannel() =>
        string.IsNullOrEmpty(SourceAppId) || string.IsNullOrEmpty(SurfaceLocation) || string.IsNullOrEmpty(SourceLocation)
            ? null : $"{SourceAppId}_{SurfaceLocation}_{SourceLocation}";

    public override TrackEventBase? ToTrackEvent() => new TrackEventBuilder("demographic.player_demographics", "1.0.0")
        .DatumSetEmptyIfNotSet("firstName", FirstName).DatumSetEmptyIfNotSet("lastName", LastName)
        .Datum("age", Age).DatumIfSet("birthDate", BirthDate).DatumSetEmptyIfNotSet("gender", Gender)
        .DatumIfSet("city", City).DatumIfSet("state", State).DatumIfSet("country", Country).DatumIfSet("zip", ZipCode)
        .DatumIfSet("email", Email).DatumIfSet("phone", Phone)
        .DatumIfSet("channel", GetChannel()).DatumIfSet("ip", IP)
        .ClientDeviceTs(ClientDeviceTs).Build();
}
