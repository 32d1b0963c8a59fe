using Quarro.Core.QLogger;
using Quarro.Metrics.UserAcquisition.ExternalFacades;

namespace Quarro.Metrics.UserAcquisition;

/// <summary>The older settings of the attribution library, in which the token of an event can only be set once.</summary>
public sealed class AdjustOptions(string? appToken, TrackServiceBase? trackService) : EventTokens
{
    public string? AppToken = appToken;
    public TrackServiceBase? TrackService = trackService;
    public bool EventBufferingEnabled;
    public bool UsingPurchaseVerification;
    public bool SendInBackground;

    public AdjustOptions(string? appToken) : this(appToken, null) { }

    public string? PurchaseNotVerified { get => PurchaseNotVerifiedToken; set => PurchaseNotVerifiedToken = value; }

    public override void AddEvent(string eventName, string? token)
    {
        if (events.TryAdd(eventName, token)) return;
        Log<AdjustOptions>.Error(
            "Event \"{0}\" has already been defined with token \"{1}\". Event tokens can only be set once. The event will keep its already configured definition.",
            eventName, events[eventName]);
    }

    /// <summary>Adds an event that the game defines itself.</summary>
    public AdjustOptions AddCustomEvent(string eventName, string? token)
    {
        if (!IsPredefined(eventName)) AddEvent(eventName, token);
        else
            Log<AdjustOptions>.Error(
                "Event \"{0}\" conflicts with a predefined Tracker event. Please specify the event token for this event through the provided property.", eventName);
        return this;
    }

    public AdjustOptions DeepClone()
    {
        var clone = (AdjustOptions)MemberwiseClone();
        clone.events = new(events);
        return clone;
    }
}

/// <summary>Uses the attribution library with the older settings. Its events are static, and so report for the whole program.</summary>
public sealed class AdjustTracker(AdjustOptions options) : AdjustTrackerStrategy(options.TrackService, Convert(options))
{
    static readonly TrackerEvent[] converted =
    [
        TrackerEvent.AppOpen, TrackerEvent.Registration, TrackerEvent.FTUEComplete, TrackerEvent.Purchase, TrackerEvent.AdjustDeviceTracking,
        TrackerEvent.GameUpdated, TrackerEvent.TutorialComplete, TrackerEvent.LeveledUp,
    ];

    public static new event AdjustEventSuccessful? OnEventSuccess;
    public static new event AdjustEventUnsuccessful? OnEventFailure;
    public static new event AdjustAttributionChanged? OnAttributionChange;

    public static void RaiseAdjustEventSuccess(EventSuccess? success) => OnEventSuccess?.Invoke(success);
    public static void RaiseAdjustEventFailure(EventFailure? failure) => OnEventFailure?.Invoke(failure);
    public static void RaiseAdjustAttributionChanged(Attribution? attribution) => OnAttributionChange?.Invoke(attribution);

    static AdjustSettings Convert(AdjustOptions options)
    {
        var settings = new AdjustSettings.Builder(options.AppToken)
        {
            EventBufferingEnabled = options.EventBufferingEnabled,
            UsingPurchaseVerification = options.UsingPurchaseVerification,
            SendInBackground = options.SendInBackground,
        };
        foreach (var known in converted) settings.AddEvent(known, options.GetEventToken(known));
        return settings.Build();
    }
}
