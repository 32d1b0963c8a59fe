using Newtonsoft.Json;
using Tallowmere.Progress;

namespace Tallowmere.Ads;

/// <summary>How many ads a player sees in a day, and where they come from.</summary>
public class QadeAdsConfig
{
    [JsonProperty("maxPrestitialAdsPerDay")] public int MaxPrestitialAdsPerDay { get; set; }
    [JsonProperty("maxInterstitialAdsPerDay")] public int MaxInterstitialAdsPerDay { get; set; }
    [JsonProperty("maxRewardedAdsPerDay")] public int MaxRewardedAdsPerDay { get; set; }

    /// <summary>Levels that lie between two ads.</summary>
    [JsonProperty("levelsPerInterstitial")] public int LevelsPerInterstitial { get; set; }

    [JsonProperty("adSlots")] public AdSlotCollection? AdSlots { get; set; }

    /// <summary>What ads can be watched for.</summary>
    [JsonProperty("rewarded", DefaultValueHandling = DefaultValueHandling.Ignore)] public Dictionary<string, QadeRewardedAdConfig> Rewarded { get; set; } = [];
}

/// <summary>The slots of each kind of device.</summary>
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

/// <summary>Something that an ad can be watched for, with whatever belongs to it.</summary>
public class QadeRewardedAdConfig : JsonDataDictionary
{
    /// <summary>New goods on a shelf of the shop.</summary>
    public const string SHOP_REFRESH = "shopRefresh";

    public const string ALLOW_COINS = "allowCoins";

    public bool Enabled => TryGetValueAs("enabled", out bool enabled) && enabled;
}
