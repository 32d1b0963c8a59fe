using Quarro.Core.Platform;

namespace Quarro.Metrics.Analytics.Adapters;

/// <summary>The player's personal data, as far as they are available to the game.</summary>
public class Demographic
{
    public int Age { get; set; }
    public string? FirstName { get; set; }
    public string? LastName { get; set; }
    public string? UserName { get; set; }
    public string? Gender { get; set; }
    public string? Email { get; set; }
    public string? Locale { get; set; } = DeviceInfo.LocaleCode;
    public string? Timezone { get; set; }
    public int? AgeMax { get; set; }
    public int? AgeMin { get; set; }
    public DateTime? Birthdate { get; set; }
    public string? City { get; set; }
    public string? State { get; set; }
    public string? Country { get; set; }
    public string? Zipcode { get; set; }
    public string? Ip { get; set; }
    public string? IpCountry { get; set; }
    public string? Phone { get; set; }
    public string? PictureURL { get; set; }
    public bool? EmailStatus { get; set; }
    public string? Education { get; set; }
}
