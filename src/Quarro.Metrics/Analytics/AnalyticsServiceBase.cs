using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.Analytics;

/// <summary>Whether a change of the player's balance concerns free currency, paid currency or both.</summary>
public enum GameEconomy { Free = 0, Paid = 1, MixedSpend = 2 }

/// <summary>Reports to the maker what happens in the game. The methods return whether that succeeded; none throws.</summary>
public abstract class AnalyticsServiceBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>The id of the player's current session; null if there is none.</summary>
    public abstract string? SessionId { get; }

    // ---- The life cycle of the game ----

    public abstract bool OnAppStarted();

    /// <summary>Called when the player quits the game.</summary>
    public abstract bool OnAppShutdown();

    public abstract bool OnAppPaused();
    public abstract bool OnAppResumed();

    /// <summary>To be called regularly while the game runs.</summary>
    public abstract bool OnHeartBeat();

    /// <summary>Called when loading has ended and the player can do something.</summary>
    public virtual bool OnStartInteractive() => OnStartInteractive(null);

    /// <inheritdoc cref="OnStartInteractive()"/>
    public abstract bool OnStartInteractive(string? userData);

    /// <summary>Called when the player has to wait again.</summary>
    public abstract bool OnStopInteractive();

    public abstract bool OnCrash(string? crashInfo);

    /// <summary>Ends the current session and starts a new one.</summary>
    public abstract bool OnRenewSession(bool isOffline);

    public virtual bool SetOfflineStatus(bool isOffline) => true;

    public virtual bool DoTrackFrameTime(GamePhase phase, double frameTimeInMs) => DoTrackFrameTime(phase, null, frameTimeInMs);

    /// <summary>Records the duration of a frame. To be called in every frame.</summary>
    /// <param name="userData">Distinguishes frame times of the same phase; may be null.</param>
    public abstract bool DoTrackFrameTime(GamePhase phase, string? userData, double frameTimeInMs);

    // ---- What the player does ----

    public virtual bool Count(string? counter, string?[]? parameters) => Count(counter, 1, parameters!);

    /// <param name="counter">The name of the counter.</param>
    /// <param name="value">The amount that is counted.</param>
    /// <param name="parameters">Kingdom, phylum, class, family and genus of the count, as far as it has them.</param>
    public abstract bool Count(string? counter, int value, params string?[] parameters);

    public virtual bool OnGameAction(string? gameAction) => OnGameAction(gameAction, 1, []);
    public virtual bool OnGameAction(string? gameAction, string?[]? parameters) => OnGameAction(gameAction, 1, parameters!);

    /// <param name="parameters">Phylum, class, family and genus of the action, as far as it has them.</param>
    public abstract bool OnGameAction(string? gameAction, int value, params string?[] parameters);

    public abstract bool OnLevelUp(string? level);

    /// <summary>Called when the player has completed the introduction to the game (the "first-time user experience").</summary>
    public abstract bool OnFtueCompleted();

    public abstract bool OnTutorialCompleted(string? tutorialName);

    /// <param name="currency">The item whose balance changed.</param>
    /// <param name="categoryAndFeaturePath">The purpose as a path, such as "shop/bundles/coins/", optionally followed by "@feature".</param>
    /// <param name="gameEconomy">Whether the amount was free, paid or mixed.</param>
    /// <param name="amount">Above 0 for a gain, below for a spend.</param>
    /// <param name="balanceAfter">The player's balance after the change.</param>
    /// <param name="paidAmountIfMixedSpend">The paid part, for a mixed spend only.</param>
    public abstract bool OnGameEconomyAction(
        string? currency, string? categoryAndFeaturePath, GameEconomy gameEconomy, double amount, double balanceAfter, double? paidAmountIfMixedSpend = null);

    /// <param name="localCurrency">Three letters, such as "EUR".</param>
    /// <param name="gameCurrency">The game currency that was bought.</param>
    public abstract bool OnSuccessfulPurchase(
        TransactionInfo transactionInfo, string? localCurrency, double priceInLocalCurrency, string? gameCurrency, double amountOfGameCurrencyPurchased, double priceInUSD);

    // ---- Who the player is ----

    public abstract bool OnUserAuthenticated(Snid snid);
    public abstract bool OnUserRegistered(Snid snid);

    public virtual bool OnSetGameLanguage(string? gameLocale) => OnSetGameLanguage(gameLocale, "");

    /// <param name="localeType">What is in that language, for example the board; empty for the game's texts.</param>
    public abstract bool OnSetGameLanguage(string? inGameLocale, string? localeType);

    // ---- Messages to the player ----

    public abstract bool OnLocalNotificationScheduled(string? templateName, string? notificationId, DateTime utcDeliveryTime);
    public abstract bool OnLocalNotificationCanceled(string? templateName, string? notificationId);
    public abstract bool OnLocalNotificationClicked(string? templateName, string? notificationId);
    public abstract bool OnPushNotificationClicked(string? sendKey);

    /// <summary>Reports an event that the caller has built.</summary>
    public abstract Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent);

    protected abstract void Dispose(bool disposing);
}
