namespace Quarro.Metrics.UserAcquisition;

/// <summary>
/// The predefined events of user acquisition, which are reported under these names. Every game has to define tokens for the events with positive
/// numbers.
/// </summary>
public enum TrackerEvent
{
    TutorialComplete = -1000,
    LeveledUp = -999,
    AppOpen = 1,
    Registration = 2,
    FTUEComplete = 3,
    GameUpdated = 4,
    Purchase = 5,
    PurchaseFailed = 6,
    PurchaseUnknown = 7,
    PurchaseNotVerified = 8,
    AdjustDeviceTracking = 9,
}

public enum TrackerEnvironment { Sandbox, Production }

public enum TrackerLogLevel { Verbose = 1, Debug, Info, Warning, Error, Assert }

/// <summary>The networks with which players register, for games that do not use <c>Snid</c>.</summary>
public enum RegistrationMethod
{
    Facebook = 1,
    Twitter = 13,
    Quarro = 18,
    Email = 19,
    GooglePlay = 21,
    Google = 21,
    Anonymous = 24,
    WindowsPhone = 33,
    AppleGameCenter = 36,
    GameCenter = 36,
    Steam = 37,
    AmazonGameCircle = 38,
    QuarroMarrowby = 104,
}

/// <summary>The names of the parameters of events.</summary>
public static class TrackerParameterKeys
{
    public const string QID = "QID";
    public const string AppLoadId = "AppLoadID";
    public const string EventName = "event_name";
    public const string TransactionId = "transaction_id";
    public const string AdjustDeviceTrackingEventName = "adjust_device_tracking";
    public const string ClientDeviceTs = "client_device_ts";
    public const string SDKVersion = "UASDKVersion";
    public const string RegistrationMethod = "registrar";
    public const string NewLevel = "newLevel";
    public const string TutorialIdentifier = "tutorialIdentifier";
    public const string GameId = "game_id";
}
