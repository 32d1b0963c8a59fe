using Newtonsoft.Json;
using Tallowmere.Progress;

namespace Tallowmere.Ads;

/// <summary>The configuration of ads: daily limits, slots and offers.</summary>
public class QadeAdsConfig
{
    [JsonProperty("maxPrestitialAdsPerDay")] public int MaxPrestitialAdsPerDay { get; set; }
    [JsonProperty("maxInterstitialAdsPerDay")] public int MaxInterstitialAdsPerDay { get; set; }
    [JsonProperty("maxRewardedAdsPerDay")] public int MaxRewardedAdsPerDay { get; set; }

    /// <summary>The number of levels between two interstitial ads.</summary>
    [JsonProperty("levelsPerInterstitial")] public int LevelsPerInterstitial { get; set; }

    [JsonProperty("adSlots")] public AdSlotCollection? AdSlots { get; set; }

    /// <summary>The offers for which players can watch an ad, by name.</summary>
    [JsonProperty("rewarded", DefaultValueHandling = DefaultValueHandling.Ignore)] public Dictionary<string, QadeRewardedAdConfig> Rewarded { get; set; } = [];
}

/// <summary>The ad slots for each kind of device.</summary>
public class AdSlotCollection
{
    [JsonProperty("iosPhone")] public AdSlot? iOSPhone { get; set; }
    [JsonProperty("iosTablet")] public AdSlot? iOSTablet { get; set; }
    [JsonProperty("androidPhone")] public AdSlot? AndroidPhone { get; set; }
    [JsonProperty("androidTablet")] public AdSlot? AndroidTablet { get; set; }
}

/// <summary>The id of the slot for each kind of ad.</summary>
public class AdSlot
{
    [JsonProperty("prestitial")] public string? Prestitial { get; set; }
    [JsonProperty("interstitial")] public string? Interstitial { get; set; }
    [JsonProperty("rewarded")] public string? Rewarded { get; set; }
}

/// <summary>An offer for which players can watch an ad, with its data.</summary>
public class QadeRewardedAdConfig : JsonDataDictionary
{
    /// <summary>The offer to replace the goods on a shelf of the shop.</summary>
    public const string SHOP_REFRESH = "shopRefresh";

    public const string ALLOW_COINS = "allowCoins";

    public bool Enabled => TryGetValueAs("enabled", out bool enabled) && enabled;
}
