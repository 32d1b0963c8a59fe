using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.Analytics;

/// <summary>How a change of a player's balance was paid for.</summary>
public enum GameEconomy { Free = 0, Paid = 1, MixedSpend = 2 }

/// <summary>Tells the maker what happens in the game. Every operation says whether it was reported; none throws.</summary>
public abstract class AnalyticsServiceBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Names the player's time in the game, from coming to leaving; null before and after it.</summary>
    public abstract string? SessionId { get; }

    // ---- What becomes of the game ----

    public abstract bool OnAppStarted();

    /// <summary>The player leaves for good.</summary>
    public abstract bool OnAppShutdown();

    public abstract bool OnAppPaused();
    public abstract bool OnAppResumed();

    /// <summary>To be called now and then, as long as the game runs.</summary>
    public abstract bool OnHeartBeat();

    /// <summary>The player can do something from now on.</summary>
    public virtual bool OnStartInteractive() => OnStartInteractive(null);

    /// <inheritdoc cref="OnStartInteractive()"/>
    public abstract bool OnStartInteractive(string? userData);

    /// <summary>The player has to wait from now on.</summary>
    public abstract bool OnStopInteractive();

    public abstract bool OnCrash(string? crashInfo);

    /// <summary>One session ends here, and the next one begins.</summary>
    public abstract bool OnRenewSession(bool isOffline);

    public virtual bool SetOfflineStatus(bool isOffline) => true;

    public virtual bool DoTrackFrameTime(GamePhase phase, double frameTimeInMs) => DoTrackFrameTime(phase, null, frameTimeInMs);

    /// <summary>To be called with every frame.</summary>
    /// <param name="userData">Tells times in the same phase apart.</param>
    public abstract bool DoTrackFrameTime(GamePhase phase, string? userData, double frameTimeInMs);

    // ---- What the player does ----

    public virtual bool Count(string? counter, string?[]? parameters) => Count(counter, 1, parameters!);

    /// <param name="counter">What is counted.</param>
    /// <param name="value">How much it counts.</param>
    /// <param name="parameters">Kingdom, phylum, class, family and genus of the count, as far as it has them.</param>
    public abstract bool Count(string? counter, int value, params string?[] parameters);

    public virtual bool OnGameAction(string? gameAction) => OnGameAction(gameAction, 1, []);
    public virtual bool OnGameAction(string? gameAction, string?[]? parameters) => OnGameAction(gameAction, 1, parameters!);

    /// <param name="parameters">Phylum, class, family and genus of the action, as far as it has them.</param>
    public abstract bool OnGameAction(string? gameAction, int value, params string?[] parameters);

    public abstract bool OnLevelUp(string? level);

    /// <summary>The player has been led through the beginning.</summary>
    public abstract bool OnFtueCompleted();

    public abstract bool OnTutorialCompleted(string? tutorialName);

    /// <param name="currency">The item whose balance changed.</param>
    /// <param name="categoryAndFeaturePath">What it was for: "shop/bundles/coins/", with "@feature" behind it if there is one.</param>
    /// <param name="gameEconomy">How it was paid for.</param>
    /// <param name="amount">Above 0 for a gain, below for a spend.</param>
    /// <param name="balanceAfter">What the player has now.</param>
    /// <param name="paidAmountIfMixedSpend">The paid part, for a mixed spend only.</param>
    public abstract bool OnGameEconomyAction(
        string? currency, string? categoryAndFeaturePath, GameEconomy gameEconomy, double amount, double balanceAfter, double? paidAmountIfMixedSpend = null);

    /// <param name="localCurrency">Three letters, such as "EUR".</param>
    /// <param name="gameCurrency">What was bought.</param>
    public abstract bool OnSuccessfulPurchase(
        TransactionInfo transactionInfo, string? localCurrency, double priceInLocalCurrency, string? gameCurrency, double amountOfGameCurrencyPurchased, double priceInUSD);

    // ---- Who the player is ----

    public abstract bool OnUserAuthenticated(Snid snid);
    public abstract bool OnUserRegistered(Snid snid);

    public virtual bool OnSetGameLanguage(string? gameLocale) => OnSetGameLanguage(gameLocale, "");

    /// <param name="localeType">What of the game is in that language; empty for its texts.</param>
    public abstract bool OnSetGameLanguage(string? inGameLocale, string? localeType);

    // ---- Messages to the player ----

    public abstract bool OnLocalNotificationScheduled(string? templateName, string? notificationId, DateTime utcDeliveryTime);
    public abstract bool OnLocalNotificationCanceled(string? templateName, string? notificationId);
    public abstract bool OnLocalNotificationClicked(string? templateName, string? notificationId);
    public abstract bool OnPushNotificationClicked(string? sendKey);

    /// <summary>Reports an event of the caller's own making.</summary>
    public abstract Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent);

    protected abstract void Dispose(bool disposing);
}
