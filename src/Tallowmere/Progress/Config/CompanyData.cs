using Newtonsoft.Json;

namespace Tallowmere.Progress.Config;

/// <summary>Where players may be asked whether the game may follow them.</summary>
public enum ATTPopupLocation { Never, Loading, Level }

/// <summary>Where a company keeps its papers, and how it is reached.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class CompanyData
{
    [JsonProperty("privacyPolicyUrl")] public string? PrivacyPolicyUrl { get; set; }

    [JsonProperty("termsOfServiceUrl")] public string? TermsOfServiceUrl { get; set; }

    [JsonProperty("subscriptionDisclaimerUrl")] public string? SubscriptionDisclaimerUrl { get; set; }

    [JsonProperty("supportUrl")] public string? SupportUrl { get; set; }

    [JsonProperty("supportEmailAddress")] public string? SupportEmailAddress { get; set; }

    [JsonProperty("attPopupLocation")] public ATTPopupLocation ATTPopupLocation { get; set; }

    /// <summary>How long a player who was asked is left alone; below 1 for ever.</summary>
    [JsonProperty("attPopupDeclineDelaySeconds")] public int ATTPopupDeclineDelaySeconds { get; set; }
}
