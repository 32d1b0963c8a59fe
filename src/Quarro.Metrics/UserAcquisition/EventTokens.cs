/*
 * Maps event names to the tokens by which the attribution library knows them. The named properties
 * and the overloads that take a TrackerEvent use the enum member's name as the key, so predefined
 * events and the game's own share one dictionary. Reads go straight to that dictionary, while the
 * setters write through the abstract AddEvent, which leaves it to the derived class what to
 * accept.
 */
namespace Quarro.Metrics.UserAcquisition;

/// <summary>The tokens by which the attribution library identifies events, with the names of the events as keys.</summary>
public abstract class EventTokens
{
    /// <summary>
    /// Uses the default comparer, so case matters: "Purchase" finds the token that PurchaseToken
    /// set, "purchase" does not.
    /// </summary>
    public Dictionary<string, string?> events = [];

    public string? AppOpenToken { get => GetEventToken(TrackerEvent.AppOpen); set => AddEvent(TrackerEvent.AppOpen, value); }
    public string? RegistrationToken { get => GetEventToken(TrackerEvent.Registration); set => AddEvent(TrackerEvent.Registration, value); }
    public string? FTUECompleteToken { get => GetEventToken(TrackerEvent.FTUEComplete); set => AddEvent(TrackerEvent.FTUEComplete, value); }
    public string? PurchaseToken { get => GetEventToken(TrackerEvent.Purchase); set => AddEvent(TrackerEvent.Purchase, value); }
    public string? PurchaseFailedToken { get => GetEventToken(TrackerEvent.PurchaseFailed); set => AddEvent(TrackerEvent.PurchaseFailed, value); }
    public string? PurchaseUnknownToken { get => GetEventToken(TrackerEvent.PurchaseUnknown); set => AddEvent(TrackerEvent.PurchaseUnknown, value); }
    public string? PurchaseNotVerifiedToken { get => GetEventToken(TrackerEvent.PurchaseNotVerified); set => AddEvent(TrackerEvent.PurchaseNotVerified, value); }
    public string? AdjustDeviceTrackingToken { get => GetEventToken(TrackerEvent.AdjustDeviceTracking); set => AddEvent(TrackerEvent.AdjustDeviceTracking, value); }
    public string? GameUpdatedToken { get => GetEventToken(TrackerEvent.GameUpdated); set => AddEvent(TrackerEvent.GameUpdated, value); }
    public string? TutorialCompleteToken { get => GetEventToken(TrackerEvent.TutorialComplete); set => AddEvent(TrackerEvent.TutorialComplete, value); }
    public string? LeveledUpToken { get => GetEventToken(TrackerEvent.LeveledUp); set => AddEvent(TrackerEvent.LeveledUp, value); }

    public string? GetEventToken(TrackerEvent trackerEvent) => GetEventToken(trackerEvent.ToString());

    /// <summary>
    /// Returns null both for an unknown name and for a name stored with a null token;
    /// HasEventDefinition tells the two apart. The name itself must not be null, since the
    /// dictionary throws on a null key.
    /// </summary>
    public string? GetEventToken(string eventName) => events.GetValueOrDefault(eventName);

    /// <summary>
    /// Looks only at the key, so an event whose token is null still counts as defined.
    /// </summary>
    public bool HasEventDefinition(string eventName) => events.ContainsKey(eventName);

    public void AddEvent(TrackerEvent trackerEvent, string? token) => AddEvent(trackerEvent.ToString(), token);

    /// <summary>
    /// The property setters arrive here too, with predefined names, so an implementation that
    /// refuses names by IsPredefined would also refuse the setters.
    /// </summary>
    public abstract void AddEvent(string eventName, string? token);

    /// <summary>Whether the name belongs to a predefined event, so that the game cannot use it for its own.</summary>
    private protected static bool IsPredefined(string eventName) => Enum.GetNames<TrackerEvent>().Contains(eventName);
}
