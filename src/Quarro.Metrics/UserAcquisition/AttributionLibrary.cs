using Vessel;

namespace Quarro.Metrics.UserAcquisition;

/// <summary>How the library is to run, and whom it tells.</summary>
public sealed class AttributionConfig(string appToken, TrackerEnvironment environment)
{
    public string AppToken => appToken;
    public TrackerEnvironment Environment => environment;
    public TrackerLogLevel LogLevel { get; set; }
    public bool EventBufferingEnabled { get; set; }
    public bool SendInBackground { get; set; }
    public bool IsSkAdNetworkDisabled { get; set; }

    /// <summary>Null when installs need no proof.</summary>
    public (long Id, long Info1, long Info2, long Info3, long Info4)? AppSecret { get; set; }

    /// <summary>The scene object through which answers come.</summary>
    public string? ReceiverName { get; set; }

    public Action<EventSuccess?>? EventSuccess { get; set; }
    public Action<EventFailure?>? EventFailure { get; set; }
    public Action<Attribution?>? AttributionChanged { get; set; }
    public Action<string?>? DeferredDeepLink { get; set; }
}

/// <summary>Something to report, under the token that the library knows it by.</summary>
public sealed class AttributionEvent(string token)
{
    public string Token => token;

    /// <summary>In the order in which they were added.</summary>
    public List<KeyValuePair<string, string?>> CallbackParameters { get; } = [];

    public (double Amount, string Currency)? Revenue { get; set; }
}

/// <param name="AdId">The device, as the library knows it.</param>
public sealed record EventSuccess(string? Message, string? EventToken, string? AdId);

public sealed record EventFailure(string? Message, string? EventToken);

/// <summary>Who brought the player here.</summary>
public sealed record Attribution(string? AdId);

/// <summary>
/// Stands in for the attribution library, which knows no desktops: it notes what it is given, and sends nothing. It answers through the
/// scene object that was named to it, and finds out once for an install who brought the player.
/// </summary>
public static class AttributionLibrary
{
    const int mostNoted = 100;
    const string adIdKey = "attribution_device_id", attributedKey = "attribution_reported";

    static readonly Queue<AttributionEvent> noted = new();
    static readonly Dictionary<string, string?> sessionParameters = [];

    /// <summary>What becomes of events, and of the question who brought the player. <see cref="PlatformAnswer.Refused"/> events were told before.</summary>
    public static PlatformAnswer Answers { get; set; }

    /// <summary>Null before the first start.</summary>
    public static AttributionConfig? Config { get; private set; }

    public static bool IsEnabled { get; set; }

    /// <summary>The newest events.</summary>
    public static IReadOnlyCollection<AttributionEvent> Events => noted;

    /// <summary>Go with every event from now on.</summary>
    public static IReadOnlyDictionary<string, string?> SessionParameters => sessionParameters;

    /// <summary>The same for as long as the game stays installed.</summary>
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
        if (Answers is PlatformAnswer.Given or PlatformAnswer.Late) StandIn.Answer(Answers, TellAttribution);
    }

    public static void AddSessionParameter(string key, string? value) => sessionParameters[key] = value;

    public static void Track(AttributionEvent reported)
    {
        if (noted.Count == mostNoted) noted.Dequeue();
        noted.Enqueue(reported);
        var how = Answers;
        StandIn.Answer(how, () =>
        {
            if (how is PlatformAnswer.Refused) Tell(nameof(AttributionReceiver.FailEvent), new EventFailure("This unique event was tracked before.", reported.Token));
            else if (how is PlatformAnswer.Failed) Tell(nameof(AttributionReceiver.FailEvent), new EventFailure("The network failed.", reported.Token));
            else Tell(nameof(AttributionReceiver.ConfirmEvent), new EventSuccess("Event tracked", reported.Token, AdId));
        });
    }

    /// <summary>Has the device ask whether the game may follow the player. The answer is 3 for those who let it, 2 for those who do not, and 0 when nobody was asked.</summary>
    public static void RequestTrackingAuthorization(Action<int> completed)
    {
        var how = Answers;
        StandIn.Answer(how, () => completed(how switch { PlatformAnswer.Refused => 2, PlatformAnswer.Failed => 0, _ => 3 }));
    }

    static void TellAttribution()
    {
        if (Preferences.Current.HasKey(attributedKey) || !Tell(nameof(AttributionReceiver.ChangeAttribution), new Attribution(AdId))) return;
        Preferences.Current.SetInt(attributedKey, 1);
        Preferences.Current.Save();
    }

    /// <summary>Tells whether there was anybody to hear it.</summary>
    static bool Tell(string operation, object answer)
    {
        if (Config?.ReceiverName is not { } name || Scene.Current.FindByName(name) is not { } receiver) return false;
        receiver.Send(operation, answer);
        return true;
    }
}

/// <summary>Where the library's answers enter the program.</summary>
public sealed class AttributionReceiver : Component
{
    public void ConfirmEvent(EventSuccess? success) => AttributionLibrary.Config?.EventSuccess?.Invoke(success);
    public void FailEvent(EventFailure? failure) => AttributionLibrary.Config?.EventFailure?.Invoke(failure);
    public void ChangeAttribution(Attribution? attribution) => AttributionLibrary.Config?.AttributionChanged?.Invoke(attribution);
    public void OpenDeepLink(string? address) => AttributionLibrary.Config?.DeferredDeepLink?.Invoke(address);
}
