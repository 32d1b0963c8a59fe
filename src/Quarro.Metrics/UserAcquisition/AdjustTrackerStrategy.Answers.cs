using Quarro.Core.QLogger;

namespace Quarro.Metrics.UserAcquisition;

// Handles the library's answers to events. They contain only the token, so each answer belongs to the oldest event with that token.
public partial class AdjustTrackerStrategy
{
    readonly Dictionary<string, Queue<string>> eventTokens = [];   // the guids of events without an answer, by token

    public delegate void AdjustEventSuccessful(EventSuccess? success);
    public delegate void AdjustEventUnsuccessful(EventFailure? failure);
    public delegate void AdjustAttributionChanged(Attribution? attribution);

    /// <summary>Raised with the URL of a link through which the player came to install the game.</summary>
    public static event Action<string>? OpenDeepLinkUrl;

    public event AdjustEventSuccessful? OnEventSuccess;
    public event AdjustEventUnsuccessful? OnEventFailure;

    /// <summary>Raised when the library has determined which advertisement brought the player.</summary>
    public event AdjustAttributionChanged? OnAttributionChange;

    void BeginEvent(string name, string token)
    {
        var info = new UATrackEventInfo(name, trackingSessionSettings!.QID, null, false, null);
        RaiseTrackEventStarted(info);
        if (!eventTokens.TryGetValue(token, out var guids)) eventTokens.Add(token, guids = new());
        guids.Enqueue(info.guid);
    }

    void HandleEventSuccess(EventSuccess? success)
    {
        var (message, token) = success is null
            ? ("Unknown success message. AdjustEventSuccess passed as null.", "UnknownToken. AdjustEventSuccess passed as null.")
            : (success.Message ?? "", success.EventToken ?? "");
        Log<AdjustTrackerStrategy>.Trace("Tracking for event with token \"{0}\" succeeded.", token);
        OnEventSuccess?.Invoke(success);
        EndEvent(token, message, success: true);
        AdjustTracker.RaiseAdjustEventSuccess(success);
    }

    void HandleEventFailure(EventFailure? failure)
    {
        var (message, token) = failure is null
            ? ("Unknown error message. AdjustEventFailure passed as null.", "UnknownToken. AdjustEventFailure passed as null.")
            : (failure.Message ?? "", failure.EventToken ?? "");
        if (message.Contains("unique", StringComparison.Ordinal))
            Log<AdjustTrackerStrategy>.Info("Tracking for event \"{0}\" failed because it is unique and has already been tracked.", token);
        else Log<AdjustTrackerStrategy>.Warn("Tracking for event with token \"{0}\" failed: {1}", token, message);
        OnEventFailure?.Invoke(failure);
        EndEvent(token, message, success: false);
        AdjustTracker.RaiseAdjustEventFailure(failure);
    }

    void EndEvent(string token, string message, bool success)
    {
        if (!HasEndedListeners) return;
        if (!eventTokens.TryGetValue(token, out var guids))
        {
            Log<AdjustTrackerStrategy>.Info("No event could be found for the eventToken {0} in the eventToken dictionary.", token);
            return;
        }

        var guid = guids.Dequeue();
        if (guids.Count == 0) eventTokens.Remove(token);
        RaiseTrackEventEnded(new(null, trackingSessionSettings!.QID, guid, success, message));
    }

    void HandleAttributionChanged(Attribution? attribution)
    {
        Log<AdjustTrackerStrategy>.Trace("Attribution changed.");
        OnAttributionChange?.Invoke(attribution);
        AdjustTracker.RaiseAdjustAttributionChanged(attribution);
    }

    static void HandleDeferredDeepLink(string? address)
    {
        if (string.IsNullOrEmpty(address)) Log<AdjustTrackerStrategy>.Trace("Deep link URL is empty");
        else OpenDeepLinkUrl?.Invoke(address);
    }
}
