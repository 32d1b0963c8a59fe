using Quarro.Core.QLogger;

namespace Quarro.Metrics.UserAcquisition;

/// <summary>The settings of the attribution library, and the tokens of the events it receives. Created by its <see cref="Builder"/>.</summary>
public sealed class AdjustSettings(string? appToken, long secretID, long info1, long info2, long info3, long info4)
{
    Dictionary<string, string?> events = [];

    public string? AppToken { get; } = appToken;

    // The secret that proves that an install is genuine. It consists of all five numbers, or is not set.
    public long SecretID { get; } = secretID;
    public long Info1 { get; } = info1;
    public long Info2 { get; } = info2;
    public long Info3 { get; } = info3;
    public long Info4 { get; } = info4;

    public bool EventBufferingEnabled { get; set; }

    /// <summary>Whether purchases are verified. If so, unsuccessful outcomes are reported, too, and need tokens.</summary>
    public bool UsingPurchaseVerification { get; set; }

    public bool SendInBackground { get; set; }

    /// <summary>Replaces the attribution library; null uses the library.</summary>
    public AdjustWrapperBase? AdjustWrapperOverride { get; set; }

    /// <summary>The number of events that can be queued until the tracking session starts.</summary>
    public int MaxEventQueueSize { get; set; }

    // Settings that only have an effect on iOS.
    public bool DisableAdjustIfIDFAUnavailable { get; set; }
    public TimeSpan TrackingPermissionInterval { get; set; }
    public bool DisableAdjustSkAdNetwork { get; private set; } = true;

    /// <summary>Whether every event is also sent to the maker's event tracking.</summary>
    public bool EnableQTrackAdjustEvents { get; private set; }

    public string? GetEventToken(string eventName) => events.GetValueOrDefault(eventName);

    public bool HasEventDefinition(string eventName) => events.ContainsKey(eventName);

    public sealed class Builder(string? appToken) : EventTokens
    {
        public string? AppToken = appToken;
        public long SecretID;
        public long Info1;
        public long Info2;
        public long Info3;
        public long Info4;
        public bool EventBufferingEnabled;
        public bool UsingPurchaseVerification;
        public bool SendInBackground;
        public AdjustWrapperBase? AdjustWrapperOverride;
        public bool DisableAdjustSkAdNetwork = true;
        public int MaxEventQueueSize = 500;
        public bool EnableQTrackAdjustEvents;
        public bool DisableAdjustIfIDFAUnavailable;
        public TimeSpan TrackingPermissionInterval = TimeSpan.FromSeconds(5);

        public Builder(
            string? appToken, long secretID, long info1, long info2, long info3, long info4, bool disableAdjustSkAdNetwork = true,
            bool enableQTrackAdjustEvents = false) : this(appToken)
        {
            SecretID = secretID;
            Info1 = info1;
            Info2 = info2;
            Info3 = info3;
            Info4 = info4;
            DisableAdjustSkAdNetwork = disableAdjustSkAdNetwork;
            EnableQTrackAdjustEvents = enableQTrackAdjustEvents;
        }

        public override void AddEvent(string eventName, string? token) => events[eventName] = token;

        /// <summary>Adds an event that the game defines itself.</summary>
        public void AddCustomEvent(string eventName, string? token)
        {
            if (!IsPredefined(eventName)) AddEvent(eventName, token);
            else
                Log<AdjustSettings>.Error(
                    "Event {0} conflicts with a predefined Tracker event. Please specify the event token for this event through the provided property.", eventName);
        }

        /// <summary>
        /// Creates the settings without checking them: errors are logged when the tracking session starts. Events that are added later also
        /// appear in the settings.
        /// </summary>
        public AdjustSettings Build()
        {
            Log<AdjustSettings>.Trace("Building the AdjustSettings");
            return new(AppToken, SecretID, Info1, Info2, Info3, Info4)
            {
                EventBufferingEnabled = EventBufferingEnabled,
                UsingPurchaseVerification = UsingPurchaseVerification,
                SendInBackground = SendInBackground,
                AdjustWrapperOverride = AdjustWrapperOverride,
                MaxEventQueueSize = MaxEventQueueSize,
                DisableAdjustIfIDFAUnavailable = DisableAdjustIfIDFAUnavailable,
                TrackingPermissionInterval = TrackingPermissionInterval,
                DisableAdjustSkAdNetwork = DisableAdjustSkAdNetwork,
                EnableQTrackAdjustEvents = EnableQTrackAdjustEvents,
                events = events,
            };
        }
    }
}
