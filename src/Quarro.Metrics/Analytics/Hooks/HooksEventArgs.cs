/*
 * Carries the data of analytics events to their listeners, from app life cycle and purchases to
 * notifications and telemetry. Classes with data take it in the constructor and keep it in
 * read-only fields, so one listener can't replace a value before the next one reads it; classes
 * without fields report only that something happened. Nothing is checked or converted here, so
 * nullable texts arrive as the raiser passed them. DiscardedRecordedEventArgs and
 * MissingCodeFlowEventArgs derive from a fuller class and fix some of its values, so a handler of
 * the base type can receive them too.
 */
using Quarro.Qdk.Services.Common;

namespace Quarro.Metrics.Analytics;

// The arguments of the hooks' events.

public abstract class HooksBaseEventArgs : EventArgs;

public class AppStartedEventArgs : HooksBaseEventArgs;

public class AppShutdownEventArgs : HooksBaseEventArgs;

public class AppPausedEventArgs : HooksBaseEventArgs;

public class AppResumedEventArgs : HooksBaseEventArgs;

public class UserAuthenticatedEventArgs(Snid snid) : HooksBaseEventArgs
{
    public readonly Snid Snid = snid;
}

public class SetGameLanguageEventArgs(string? inGameLanguage) : HooksBaseEventArgs
{
    public readonly string? InGameLanguage = inGameLanguage;
}

public class StartInteractiveEventArgs(string? userData) : HooksBaseEventArgs
{
    public readonly string? UserData = userData;
}

public class StopInteractiveEventArgs : HooksBaseEventArgs;

public class HeartBeatEventArgs : HooksBaseEventArgs;

/// <summary>
/// GamePhase and UserData together tell what was measured. SharedState.GetCurrentGamePhase joins
/// such a pair for reports: a phase P with the text "boss" becomes "P-boss", and with an empty text
/// just "P".
/// </summary>
public class TrackFrameTimeEventArgs(GamePhase gamePhase, string? userData, double frameTimeInMs) : HooksBaseEventArgs
{
    public readonly GamePhase GamePhase = gamePhase;
    public readonly string? UserData = userData;
    public readonly double FrameTimeInMs = frameTimeInMs;
}

/// <summary>
/// AnalyticsTelemetry passes the phase and user data of the event's key to its hooks. For an event
/// that was begun and ended, these are the values at its beginning, even if the phase has changed
/// since.
/// </summary>
public class RecordedEventArgs(GamePhase gamePhase, string? userData, string? eventName, string? eventUserData, TimeSpan duration, bool discarded = false) : HooksBaseEventArgs
{
    public readonly GamePhase GamePhase = gamePhase;
    public readonly string? UserData = userData;
    public readonly string? EventName = eventName;
    /// <summary>
    /// Belongs to the event itself, while UserData belongs to the game phase.
    /// </summary>
    public readonly string? EventUserData = eventUserData;
    public readonly TimeSpan Duration = duration;
    /// <summary>
    /// Check this before using Duration, because a discarded event has a duration of zero that was
    /// not measured and would lower an average.
    /// </summary>
    public readonly bool Discarded = discarded;
}

/// <summary>The data of a recorded event that was begun but not ended in time.</summary>
public class DiscardedRecordedEventArgs(GamePhase gamePhase, string? userData, string? eventName, string? eventUserData)
    : RecordedEventArgs(gamePhase, userData, eventName, eventUserData, TimeSpan.Zero, discarded: true);

/// <summary>
/// One class serves all outcomes of a flow, so a handler must look at State before it interprets
/// CodeFlowInfo.
/// </summary>
public class CodeFlowEventArgs(
    GamePhase gamePhase, string? userData, string? codeFlowName, string? codeFlowUserData, CodeFlowState state, string? codeFlowInfo)
    : HooksBaseEventArgs
{
    public readonly GamePhase GamePhase = gamePhase;
    public readonly string? UserData = userData;
    public readonly string? CodeFlowName = codeFlowName;
    public readonly string? CodeFlowUserData = codeFlowUserData;
    public readonly CodeFlowState State = state;
    /// <summary>
    /// Never empty for a failure reported through EndCodeFlowWithFailure, which refuses an empty
    /// text. For a success it may be null, and null is passed on here although the reports count it
    /// as an empty text.
    /// </summary>
    public readonly string? CodeFlowInfo = codeFlowInfo;
}

/// <summary>
/// The info is null because the flow timed out and no caller ended it with a text.
/// </summary>
public class MissingCodeFlowEventArgs(GamePhase gamePhase, string? userData, string? codeFlowName, string? codeFlowUserData)
    : CodeFlowEventArgs(gamePhase, userData, codeFlowName, codeFlowUserData, CodeFlowState.Missing, null);

/// <summary>
/// Holds two separate amounts, the price and the game currency bought, each with its own currency
/// name. The price in USD is supplied by the raiser, not calculated from the local price.
/// </summary>
public class SuccessfulPurchaseEventArgs(
    TransactionInfo transactionInfo, string? localCurrency, double priceInLocalCurrency, string? gameCurrency, double amountOfGameCurrencyPurchased, double priceInUSD)
    : HooksBaseEventArgs
{
    public readonly TransactionInfo TransactionInfo = transactionInfo;
    public readonly string? LocalCurrency = localCurrency;
    public readonly double PriceInLocalCurrency = priceInLocalCurrency;
    public readonly string? GameCurrency = gameCurrency;
    public readonly double AmountOfGameCurrencyPurchased = amountOfGameCurrencyPurchased;
    public readonly double PriceInUSD = priceInUSD;
}

public class RenewSessionEventArgs(bool isOffline) : HooksBaseEventArgs
{
    public readonly bool IsOffline = isOffline;
}

public class CrashEventArgs(string? crashInfo) : HooksBaseEventArgs
{
    public readonly string? CrashInfo = crashInfo;
}

public class LevelUpEventArgs(string? level) : HooksBaseEventArgs
{
    public readonly string? Level = level;
}

public class FtueCompletedEventArgs : HooksBaseEventArgs;

public class TutorialCompletedEventArgs(string? tutorialName) : HooksBaseEventArgs
{
    public readonly string? TutorialName = tutorialName;
}

public class UserRegisteredEventArgs(Snid snid) : HooksBaseEventArgs
{
    public readonly Snid Snid = snid;
}

public class CountEventArgs(string? counter, int value, string?[] parameters) : HooksBaseEventArgs
{
    public readonly string? Counter = counter;
    public readonly int Value = value;
    /// <summary>
    /// Refers to the array given to the constructor, not to a copy, so later changes to that array
    /// are visible to listeners.
    /// </summary>
    public readonly IEnumerable<string?> Parameters = parameters;
}

public class GameActionEventArgs(string? gameAction, int value, string?[] parameters) : HooksBaseEventArgs
{
    public readonly string? GameAction = gameAction;
    public readonly int Value = value;
    /// <summary>
    /// Shares the raiser's array, as in CountEventArgs.
    /// </summary>
    public readonly IEnumerable<string?> Parameters = parameters;
}

public class LocalNotificationScheduledEventArgs(string? templateName, string? notificationId, DateTime utcDeliveryTime) : HooksBaseEventArgs
{
    public readonly string? TemplateName = templateName;
    public readonly string? NotificationId = notificationId;
    /// <summary>
    /// Stored without conversion or a check of its Kind, so the raiser must supply UTC.
    /// </summary>
    public readonly DateTime UtcDeliveryTime = utcDeliveryTime;
}

public class LocalNotificationCanceledEventArgs(string? templateName, string? notificationId) : HooksBaseEventArgs
{
    public readonly string? TemplateName = templateName;
    public readonly string? NotificationId = notificationId;
}

public class LocalNotificationClickedEventArgs(string? templateName, string? notificationId) : HooksBaseEventArgs
{
    public readonly string? TemplateName = templateName;
    public readonly string? NotificationId = notificationId;
}

public class PushNotificationClickedEventArgs(string? sendKey) : HooksBaseEventArgs
{
    public readonly string? SendKey = sendKey;
}

public class GameEconomyActionEventArgs(
    string? currency, string? categoryAndFeaturePath, GameEconomy gameEconomy, double amount, double balanceAfter, double? paidAmountIfMixedSpend)
    : HooksBaseEventArgs
{
    public readonly string? Currency = currency;
    public readonly string? CategoryAndFeaturePath = categoryAndFeaturePath;
    public readonly GameEconomy GameEconomy = gameEconomy;
    public readonly double Amount = amount;
    public readonly double BalanceAfter = balanceAfter;
    /// <summary>
    /// Null means that no paid amount was given, which a handler can tell apart from an amount of
    /// 0.
    /// </summary>
    public readonly double? PaidAmountIfMixedSpend = paidAmountIfMixedSpend;
}
