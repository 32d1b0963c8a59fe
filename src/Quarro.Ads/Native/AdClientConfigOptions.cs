using static Quarro.Ads.Engine.NativeInterface;

namespace Quarro.Ads.Engine;

/// <summary>The settings of the native library. They are write-only, because the library stores them.</summary>
public sealed class AdClientConfigOptions
{
    public NativeHandle Handle { get; } = CreateClientConfigOptions();

    public bool DevelopmentModeEnabled { set => SetDevelopmentModeEnabled(Handle, value); }

    /// <summary>Whether banners load while they are hidden.</summary>
    public bool BannerHiddenLoadEnabled { set => SetBannerHiddenLoadEnabled(Handle, value); }

    public bool StandInAdLoadEnabled { set => SetStandInAdLoadEnabled(Handle, value); }

    /// <summary>Whether banners adapt when the screen is rotated.</summary>
    public bool AdaptiveBannerRotateEnabled { set => SetAdaptiveRotateEnabled(Handle, value); }

    /// <summary>Whether interstitials keep loading.</summary>
    public bool ContinueLoadingI12Enabled { set => SetContinueLoadingEnabled(Handle, value); }

    public bool MopubTracingEnabled { set => SetMopubTracingEnabled(Handle, value); }
    public bool MoatEnabled { set => SetMoatEnabled(Handle, value); }
    public bool AmazonPrebidEnabled { set => SetAmazonPrebidEnabled(Handle, value); }
    public bool MoPubDebugLogEnabled { set => SetMoPubDebugLogEnabled(Handle, value); }
    public bool AutomatedInAppPurchaseTrackingEnabled { set => SetAutomatedInAppPurchaseTrackingEnabled(Handle, value); }
}
