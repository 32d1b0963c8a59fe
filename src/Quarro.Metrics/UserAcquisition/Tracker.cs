/*
 * Offers one tracker for the whole process through static methods. Initialize creates a UATracker,
 * which Begin stores and whose session it starts; from then on the static methods forward to it.
 * TearDown disposes of it and clears the field, and must come before another Initialize.
 * Registrations given as text are first matched to an enum, which decides whether they go out as a
 * social network or as a custom event.
 */
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Metrics.UserAcquisition;

/// <summary>A global tracker, for games that do not create the kit. Its methods return false until it is initialised.</summary>
public static class Tracker
{
    public const string CurrentVersion = UATracker.Version;

    /// <summary>
    /// The only state of this class. Begin sets it before the session starts, and TearDown clears
    /// it after disposal.
    /// </summary>
    static UATrackerBase? tracker;

    public static bool IsInitialized => tracker is not null;

    /// <summary>
    /// A call without strategies binds to the overload below, because C# prefers a method that
    /// needs no expansion of params. The options must not be null, since their preferences are read
    /// before anything else is checked.
    /// </summary>
    public static bool Initialize(InitializationOptions options, params TrackerStrategyBase?[] strategyArray)
    {
        Log<TrackerLog>.Trace("Entering Initialize. Currently the oldInitialized value of Tracker is {0}", false);
        if (!Begin(options, new UATracker(options.Preferences, strategyArray))) return false;
        Log<TrackerLog>.Trace("Finished Initialize.");
        return true;
    }

    /// <summary>Initialises the tracker without strategies, so that nothing is reported.</summary>
    public static bool Initialize(InitializationOptions options)
    {
        Log<TrackerLog>.Trace("Entering Initialize.");
        if (!Begin(options, new UATracker(options.Preferences, false, null))) return false;
        Log<TrackerLog>.Info("Initialization successful.");
        return true;
    }

    public static bool TearDown()
    {
        Log<TrackerLog>.Trace("Attempting to tear down trackers.");
        if (!IsReady("Please call Tracker.Initialize method before calling TearDown.")) return false;
        tracker!.Dispose();
        // Without this, Begin would still see a tracker and refuse the next Initialize.
        tracker = null;
        return true;
    }

    public static bool OnApplicationPaused()
    {
        Log<TrackerLog>.Trace("Attempting to handle application pause.");
        // IsReady logs the advice if there is no tracker, and the && then skips the forwarded
        // call, so the tracker is not null where it is used.
        return IsReady("Please call Tracker.Initialize method before OnApplicationPaused.") && tracker!.OnApplicationPaused();
    }

    public static bool OnApplicationResumed()
    {
        Log<TrackerLog>.Trace("Attempting to handle application resume.");
        return IsReady("Please call Tracker.Initialize method before OnApplicationResumed.") && tracker!.OnApplicationResumed();
    }

    /// <summary>
    /// Without a tracker the result is false and nothing is logged, whereas pause, resume and
    /// TearDown log an error.
    /// </summary>
    public static bool OnFTUECompleted() => tracker?.OnFTUECompleted() ?? false;
    public static bool OnLeveledUp(string? level) => tracker?.OnLeveledUp(level) ?? false;
    /// <summary>
    /// The invariant culture makes the text independent of the device's language: level 12 is
    /// reported as "12".
    /// </summary>
    public static bool OnLeveledUp(int level) => OnLeveledUp(level.ToString(CultureInfo.InvariantCulture));
    public static bool OnTutorialCompleted(string? tutorialIdentifier) => tracker?.OnTutorialCompleted(tutorialIdentifier) ?? false;
    public static bool OnGameUpdated() => tracker?.OnGameUpdated() ?? false;
    public static bool TrackPurchase(string? currencyCode, double revenue) => TrackPurchase(currencyCode, revenue, null);

    public static bool TrackPurchase(string? currencyCode, double revenue, TransactionInfo? transactionInfo) =>
        tracker?.TrackPurchase(currencyCode, revenue, transactionInfo) ?? false;

    /// <summary>
    /// Hands the decimal on as it is, so that no precision is lost here by a conversion to double.
    /// </summary>
    public static bool TrackPurchase(string? currencyCode, decimal revenue, TransactionInfo? transactionInfo) =>
        tracker?.TrackPurchase(currencyCode, revenue, transactionInfo) ?? false;

    public static bool TrackPurchase(string? transactionId) => tracker?.TrackPurchase(transactionId) ?? false;

    public static bool TrackCustomEvent(string? eventName, IEnumerable<KeyValuePair<string, string?>>? parameters) =>
        tracker?.TrackCustomEvent(eventName, parameters) ?? false;

    public static bool TrackCustomEvent(
        string? eventName, string? currencyCode, double revenue, TransactionInfo? transactionInfo, IEnumerable<KeyValuePair<string, string?>>? parameters)
    {
        // The name is checked before the tracker, so an empty one logs an error even before
        // initialisation. The overload without revenue passes its name on unchecked.
        if (!string.IsNullOrEmpty(eventName)) return tracker?.TrackCustomEvent(eventName, currencyCode, revenue, transactionInfo, parameters) ?? false;
        Log<TrackerLog>.Error("TrackCustomEvent call failed. Please provide a valid event name.");
        return false;
    }

    public static bool HasEventDefinition(string? eventName) => tracker?.HasEventDefinition(eventName) ?? false;

    public static bool OnRegistration(Snid snid) => tracker?.OnRegistration(snid) ?? false;

    /// <param name="snid">The exact name of a value of <see cref="Snid"/> or <see cref="RegistrationMethod"/>.</param>
    public static bool OnRegistration(string? snid)
    {
        Log<TrackerLog>.Trace("Attempting to track registration for {0} (string).", snid);
        // Snid is tried first, so a name that exists in both enums counts as a social network and
        // goes to the typed overload.
        if (TryParse<Snid>(snid, out var network)) return OnRegistration(network);
        if (TryParse<RegistrationMethod>(snid, out _))
        {
            // The nameof gives the same text as TrackerEvent.Registration.ToString(), the key
            // under which EventTokens keeps the registration token. The method's name travels as a
            // parameter.
            var success = TrackCustomEvent(nameof(TrackerEvent.Registration), [new(TrackerParameterKeys.RegistrationMethod, snid)]);
            if (success) Log<TrackerLog>.Info("OnRegistration call successful.");
            else Log<TrackerLog>.Error("OnRegistration call failed.");
            return success;
        }
        Log<TrackerLog>.Error("{0} is not a valid social network ID. Registration will not be tracked.", snid);
        return false;
    }

    /// <summary>
    /// Compares with the exact names first, because Enum.TryParse alone would also accept numbers
    /// such as "3" and lists separated by commas. Case matters, and on failure the value is the
    /// enum's default.
    /// </summary>
    static bool TryParse<T>(string? name, out T value) where T : struct, Enum
    {
        value = default;
        if (string.IsNullOrEmpty(name)) Log<TrackerLog>.Error("Conversion to {0} failed: SnId is null or empty.", typeof(T).Name);
        else if (!Enum.GetNames<T>().Contains(name)) Log<TrackerLog>.Error("Conversion to {0} failed: {1} is an invalid registration method.", typeof(T).Name, name);
        else return Enum.TryParse(name, out value);
        return false;
    }

    /// <summary>
    /// Refuses a second start and leaves the running tracker in place, so new options take effect
    /// only after TearDown.
    /// </summary>
    static bool Begin(InitializationOptions options, UATracker begun)
    {
        if (tracker is not null)
        {
            Log<TrackerLog>.Error("Tracker is already initialized. Please call Tracker.TearDown to initialize it again with new initialization parameters.");
            return false;
        }
        // Set before the session starts, so that code running during the start already finds
        // IsInitialized true.
        tracker = begun;
        // SessionStartSettings checks these values itself and keeps its defaults if one is missing
        // or invalid. The true below therefore means that a tracker is in place, not that the
        // settings were accepted.
        tracker.StartTrackingSession(new SessionStartSettings.Builder(options.QID, options.GameID, options.Environment, options.GameBundleVersion).Build());
        return true;
    }

    static bool IsReady(string advice)
    {
        if (tracker is null) Log<TrackerLog>.Error("Tracker not initialized. " + advice);
        return tracker is not null;
    }
}

/// <summary>The type under whose name <see cref="Tracker"/> logs.</summary>
public sealed class TrackerLog;

/// <summary>The options with which <see cref="Tracker"/> is initialised.</summary>
public sealed class InitializationOptions
{
    public string? QID;
    public string? GameID;
    public TrackerEnvironment Environment;
    public TrackerLogLevel LogLevel = TrackerLogLevel.Info;
    public string? AndroidID;
    public string? GameBundleVersion;
    /// <summary>
    /// Null unless a caller sets it or uses the constructor that takes it; Initialize passes it to
    /// UATracker either way.
    /// </summary>
    public PreferencesBase? Preferences;

    /// <summary>
    /// Checks nothing and leaves GameBundleVersion null. SessionStartSettings requires that value,
    /// so set the field before Tracker.Initialize.
    /// </summary>
    public InitializationOptions(string? qid, string? gameID, TrackerEnvironment environment) =>
        (QID, GameID, Environment, AndroidID) = (qid, gameID, environment, DeviceInfo.AndroidId);

    public InitializationOptions(string? qid, string? gameId, TrackerEnvironment environment, string? gameBundleVersion)
    {
        // The single & runs all the checks, where && would stop at the first missing argument. If
        // one fails, none of the fields below is set, not even the environment.
        if (Preconditions.NotNull(qid, "qid") & Preconditions.NotNull(gameId, "gameId") & Preconditions.NotNull(gameBundleVersion, "gameBundleVersion"))
        {
            QID = qid;
            GameID = gameId;
            Environment = environment;
            GameBundleVersion = gameBundleVersion;
            AndroidID = DeviceInfo.AndroidId;
        }
    }

    public InitializationOptions(string? qid, string? gameId, TrackerEnvironment environment, string? gameBundleVersion, PreferencesBase? preferences)
    {
        // Here the preferences are required as well: if only they are null, the valid ids are
        // dropped too and QID stays null.
        if (Preconditions.NotNull(qid, "qid") & Preconditions.NotNull(gameId, "gameId") & Preconditions.NotNull(gameBundleVersion, "gameBundleVersion")
            & Preconditions.NotNull(preferences, "preferences"))
        {
            QID = qid;
            GameID = gameId;
            Environment = environment;
            GameBundleVersion = gameBundleVersion;
            Preferences = preferences;
        }
    }

    /// <summary>Returns a copy without <see cref="AndroidID"/>.</summary>
    public InitializationOptions DeepClone()
    {
        // MemberwiseClone copies the fields alone, so both objects share the same Preferences.
        // Clearing the id on the clone leaves this object's id in place.
        var clone = (InitializationOptions)MemberwiseClone();
        clone.AndroidID = null;
        return clone;
    }
}
