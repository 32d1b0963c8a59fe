using System.Runtime.CompilerServices;
using Vessel;

namespace Quarro.Ads.Engine;

/// <summary>
/// Receives the messages of the native library, which calls a method by name for each kind of message. Forwards each message to the class that it
/// concerns.
/// </summary>
public sealed class NativeMessageReceiver : Component
{
    public void OnSessionStartSuccess(string text) => Pass(text, AdsRunner.NativeMessageType.SessionStartSuccess, AdsRunner.RaiseEventForNativeMessage);
    public void OnSessionStartFailure(string text) => Pass(text, AdsRunner.NativeMessageType.SessionStartFailure, AdsRunner.RaiseEventForNativeMessage);
    public void OnMediatorSdkInitializationFinished(string text) => Pass(text, AdsRunner.NativeMessageType.MediatorSdkInitializationFinished, AdsRunner.RaiseEventForNativeMessage);
    public void OnRequestIDFATrackingAuthorizationCompletion(string text) => Pass(text, AdsRunner.NativeMessageType.RequestIDFATrackingAuthorizationCompletion, AdsRunner.RaiseEventForNativeMessage);

    public void OnBannerAdDisplayed(string text) => Pass(text, BannerAd.NativeMessageType.AdDisplayed, BannerAd.RaiseEventForNativeMessage);
    public void OnBannerAdClicked(string text) => Pass(text, BannerAd.NativeMessageType.AdClicked, BannerAd.RaiseEventForNativeMessage);
    public void OnBannerAdFailedToDisplay(string text) => Pass(text, BannerAd.NativeMessageType.AdFailedToDisplay, BannerAd.RaiseEventForNativeMessage);
    public void OnBannerAdFailedMemoryThreshold(string text) => Pass(text, BannerAd.NativeMessageType.AdFailedMemoryThreshold, BannerAd.RaiseEventForNativeMessage);

    public void OnInterstitialAdLoaded(string text) => Pass(text, InterstitialAd.NativeMessageType.AdLoaded, InterstitialAd.RaiseEventForNativeMessage);
    public void OnInterstitialAdDisplayed(string text) => Pass(text, InterstitialAd.NativeMessageType.AdDisplayed, InterstitialAd.RaiseEventForNativeMessage);
    public void OnInterstitialAdClicked(string text) => Pass(text, InterstitialAd.NativeMessageType.AdClicked, InterstitialAd.RaiseEventForNativeMessage);
    public void OnInterstitialAdDismissed(string text) => Pass(text, InterstitialAd.NativeMessageType.AdDismissed, InterstitialAd.RaiseEventForNativeMessage);
    public void OnInterstitialAdSkipped(string text) => Pass(text, InterstitialAd.NativeMessageType.AdSkipped, InterstitialAd.RaiseEventForNativeMessage);
    public void OnInterstitialAdFailedToDisplay(string text) => Pass(text, InterstitialAd.NativeMessageType.AdFailedToDisplay, InterstitialAd.RaiseEventForNativeMessage);
    public void OnInterstitialAdFailedToLoad(string text) => Pass(text, InterstitialAd.NativeMessageType.AdFailedToLoad, InterstitialAd.RaiseEventForNativeMessage);
    public void OnInterstitialAdFailedMemoryThreshold(string text) => Pass(text, InterstitialAd.NativeMessageType.AdFailedMemoryThreshold, InterstitialAd.RaiseEventForNativeMessage);

    public void OnPrestitialAdLoaded(string text) => Pass(text, PrestitialAd.NativeMessageType.AdLoaded, PrestitialAd.RaiseEventForNativeMessage);
    public void OnPrestitialAdDisplayed(string text) => Pass(text, PrestitialAd.NativeMessageType.AdDisplayed, PrestitialAd.RaiseEventForNativeMessage);
    public void OnPrestitialAdClicked(string text) => Pass(text, PrestitialAd.NativeMessageType.AdClicked, PrestitialAd.RaiseEventForNativeMessage);
    public void OnPrestitialAdDismissed(string text) => Pass(text, PrestitialAd.NativeMessageType.AdDismissed, PrestitialAd.RaiseEventForNativeMessage);
    public void OnPrestitialAdSkipped(string text) => Pass(text, PrestitialAd.NativeMessageType.AdSkipped, PrestitialAd.RaiseEventForNativeMessage);
    public void OnPrestitialAdFailedToDisplay(string text) => Pass(text, PrestitialAd.NativeMessageType.AdFailedToDisplay, PrestitialAd.RaiseEventForNativeMessage);
    public void OnPrestitialAdFailedToLoad(string text) => Pass(text, PrestitialAd.NativeMessageType.AdFailedToLoad, PrestitialAd.RaiseEventForNativeMessage);
    public void OnPrestitialAdFailedMemoryThreshold(string text) => Pass(text, PrestitialAd.NativeMessageType.AdFailedMemoryThreshold, PrestitialAd.RaiseEventForNativeMessage);

    public void OnRewardedAdLoaded(string text) => Pass(text, RewardedAd.NativeMessageType.AdLoaded, RewardedAd.RaiseEventForNativeMessage);
    public void OnRewardedAdDisplayed(string text) => Pass(text, RewardedAd.NativeMessageType.AdDisplayed, RewardedAd.RaiseEventForNativeMessage);
    public void OnRewardedAdClicked(string text) => Pass(text, RewardedAd.NativeMessageType.AdClicked, RewardedAd.RaiseEventForNativeMessage);
    public void OnRewardedAdDismissed(string text) => Pass(text, RewardedAd.NativeMessageType.AdDismissed, RewardedAd.RaiseEventForNativeMessage);
    public void OnRewardedAdFailedToDisplay(string text) => Pass(text, RewardedAd.NativeMessageType.AdFailedToDisplay, RewardedAd.RaiseEventForNativeMessage);
    public void OnRewardedAdFailedToLoad(string text) => Pass(text, RewardedAd.NativeMessageType.AdFailedToLoad, RewardedAd.RaiseEventForNativeMessage);
    public void OnRewardedAdFailedMemoryThreshold(string text) => Pass(text, RewardedAd.NativeMessageType.AdFailedMemoryThreshold, RewardedAd.RaiseEventForNativeMessage);

    public void OnCreditAvailable(string text) => Pass(text, Credit.NativeMessageType.CreditAvailable, Credit.RaiseEventForNativeMessage);
    public void OnValidationSuccess(string text) => Pass(text, Credit.NativeMessageType.ValidationSuccess, Credit.RaiseEventWithParameterForNativeMessage);
    public void OnValidationFailure(string text) => Pass(text, Credit.NativeMessageType.ValidationFailure, Credit.RaiseEventWithParameterForNativeMessage);

    public void OnCustomContentLoaded(string text) => Pass(text, CustomContentLoader.NativeMessageType.ContentLoaded, CustomContentLoader.RaiseEventForNativeMessage);
    public void OnCustomContentFailedToLoad(string text) => Pass(text, CustomContentLoader.NativeMessageType.ContentFailedToLoad, CustomContentLoader.RaiseEventForNativeMessage);
    public void OnHandledClick(string text) => Pass(text, CustomContentLoader.NativeMessageType.HandledClick, CustomContentLoader.RaiseEventForNativeMessage);
    public void OnFailedHandleClick(string text) => Pass(text, CustomContentLoader.NativeMessageType.FailedHandleClick, CustomContentLoader.RaiseEventForNativeMessage);

    /// <summary>Forwards a message. If its format is wrong, a warning is logged without the text, which may contain the value of a reward.</summary>
    static void Pass<T>(string text, T type, Action<string, T> owner, [CallerMemberName] string kind = "")
    {
        try { owner(text, type); }
        catch (NativeMessageException flaw) { EngineLog.Warning($"A message of the ad library is ignored. Kind: {kind}. Reason: {flaw.Message}."); }
    }
}
