using Newtonsoft.Json;

namespace Tallowmere.Progress.Config;

/// <summary>When players are asked for permission to track them.</summary>
public enum ATTPopupLocation { Never, Loading, Level }

/// <summary>A company's legal documents and support addresses, and when it asks for permission to track players.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class CompanyData
{
    [JsonProperty("privacyPolicyUrl")] public string? PrivacyPolicyUrl { get; set; }

    [JsonProperty("termsOfServiceUrl")] public string? TermsOfServiceUrl { get; set; }

    [JsonProperty("subscriptionDisclaimerUrl")] public string? SubscriptionDisclaimerUrl { get; set; }

    [JsonProperty("supportUrl")] public string? SupportUrl { get; set; }

    [JsonProperty("supportEmailAddress")] public string? SupportEmailAddress { get; set; }

    [JsonProperty("attPopupLocation")] public ATTPopupLocation ATTPopupLocation { get; set; }

    /// <summary>The seconds after which a player who was asked for that permission can be asked again; below 1 for never.</summary>
    [JsonProperty("attPopupDeclineDelaySeconds")] public int ATTPopupDeclineDelaySeconds { get; set; }
}
