using Vessel;

namespace Quarro.Metrics.UserAcquisition;

/// <summary>The configuration of the library, with the callbacks for its answers.</summary>
public sealed class AttributionConfig(string appToken, TrackerEnvironment environment)
{
    public string AppToken => appToken;
    public TrackerEnvironment Environment => environment;
    public TrackerLogLevel LogLevel { get; set; }
    public bool EventBufferingEnabled { get; set; }
    public bool SendInBackground { get; set; }
    public bool IsSkAdNetworkDisabled { get; set; }

    /// <summary>The secret that proves that an install is genuine; null for none.</summary>
    public (long Id, long Info1, long Info2, long Info3, long Info4)? AppSecret { get; set; }

    /// <summary>The name of the scene object that receives the answers.</summary>
    public string? ReceiverName { get; set; }

    public Action<EventSuccess?>? EventSuccess { get; set; }
    public Action<EventFailure?>? EventFailure { get; set; }
    public Action<Attribution?>? AttributionChanged { get; set; }
    public Action<string?>? DeferredDeepLink { get; set; }
}

/// <summary>An event for the library, which identifies it by its token.</summary>
public sealed class AttributionEvent(string token)
{
    public string Token => token;

    /// <summary>Additional data about the event, in the order in which it was added.</summary>
    public List<KeyValuePair<string, string?>> CallbackParameters { get; } = [];

    public (double Amount, string Currency)? Revenue { get; set; }
}

/// <param name="AdId">The id of the device in the library.</param>
public sealed record EventSuccess(string? Message, string? EventToken, string? AdId);

public sealed record EventFailure(string? Message, string? EventToken);

/// <summary>The library's result on which advertisement brought the player to the game. The simulated one contains only the id of the device.</summary>
public sealed record Attribution(string? AdId);

/// <summary>
/// Simulates the attribution library, which does not exist on desktops. Records events but sends nothing, answers through the scene object that
/// the configuration names, and reports one attribution per install.
/// </summary>
public static class AttributionLibrary
{
    const int mostNoted = 100;
    const string adIdKey = "attribution_device_id";
    const string attributedKey = "attribution_reported";

    static readonly Queue<AttributionEvent> noted = new();
    static readonly Dictionary<string, string?> sessionParameters = [];

    /// <summary>
    /// How the library responds to events, and whether it reports an attribution. <see cref="PlatformAnswer.Refused"/> means that an event was
    /// reported before.
    /// </summary>
    public static PlatformAnswer Answers { get; set; }

    /// <summary>The current configuration; null before the first start.</summary>
    public static AttributionConfig? Config { get; private set; }

    public static bool IsEnabled { get; set; }

    /// <summary>The latest events, up to <see cref="mostNoted"/>.</summary>
    public static IReadOnlyCollection<AttributionEvent> Events => noted;

    /// <summary>Parameters that belong to every event.</summary>
    public static IReadOnlyDictionary<string, string?> SessionParameters => sessionParameters;

    /// <summary>The id of the device in the library, which stays the same while the game is installed.</summary>
    static string AdId
    {
        get
        {
            if (Preferences.Current.GetString(adIdKey) is { Length: > 0 } known) return known;
            var made = Guid.NewGuid().ToString("N");
            Preferences.Current.SetString(adIdKey, made);
            Preferences.Current.Save();
            return made;
        }
    }

    public static void Start(AttributionConfig config)
    {
        Config = config;
        if (Answers is PlatformAnswer.Given or PlatformAnswer.Late) SimulatedPlatform.Answer(Answers, ReportAttribution);
    }

    public static void AddSessionParameter(string key, string? value) => sessionParameters[key] = value;

    public static void Track(AttributionEvent reported)
    {
        if (noted.Count == mostNoted) noted.Dequeue();
        noted.Enqueue(reported);
        var how = Answers;
        SimulatedPlatform.Answer(how, () =>
        {
            if (how is PlatformAnswer.Refused) SendAnswer(nameof(AttributionReceiver.FailEvent), new EventFailure("This unique event was tracked before.", reported.Token));
            else if (how is PlatformAnswer.Failed) SendAnswer(nameof(AttributionReceiver.FailEvent), new EventFailure("The network failed.", reported.Token));
            else SendAnswer(nameof(AttributionReceiver.ConfirmEvent), new EventSuccess("Event tracked", reported.Token, AdId));
        });
    }

    /// <summary>
    /// Simulates the device's question whether the game may track the player. Calls back with 3 for yes, 2 for no, and 0 if the player was
    /// not asked.
    /// </summary>
    public static void RequestTrackingAuthorization(Action<int> completed)
    {
        var how = Answers;
        SimulatedPlatform.Answer(how, () => completed(how switch { PlatformAnswer.Refused => 2, PlatformAnswer.Failed => 0, _ => 3 }));
    }

    static void ReportAttribution()
    {
        if (Preferences.Current.HasKey(attributedKey) || !SendAnswer(nameof(AttributionReceiver.ChangeAttribution), new Attribution(AdId))) return;
        Preferences.Current.SetInt(attributedKey, 1);
        Preferences.Current.Save();
    }

    /// <summary>Sends an answer to the scene object. Returns false if that does not exist.</summary>
    static bool SendAnswer(string operation, object answer)
    {
        if (Config?.ReceiverName is not { } name || Scene.Current.FindByName(name) is not { } receiver) return false;
        receiver.Send(operation, answer);
        return true;
    }
}

/// <summary>Receives the library's answers in the scene, and calls the configured callbacks.</summary>
public sealed class AttributionReceiver : Component
{
    public void ConfirmEvent(EventSuccess? success) => AttributionLibrary.Config?.EventSuccess?.Invoke(success);
    public void FailEvent(EventFailure? failure) => AttributionLibrary.Config?.EventFailure?.Invoke(failure);
    public void ChangeAttribution(Attribution? attribution) => AttributionLibrary.Config?.AttributionChanged?.Invoke(attribution);
    public void OpenDeepLink(string? address) => AttributionLibrary.Config?.DeferredDeepLink?.Invoke(address);
}
