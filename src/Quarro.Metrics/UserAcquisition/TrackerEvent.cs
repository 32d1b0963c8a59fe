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
    public const string
        QID = "QID", AppLoadId = "AppLoadID", EventName = "event_name", TransactionId = "transaction_id", AdjustDeviceTrackingEventName = "adjust_device_tracking",
        ClientDeviceTs = "client_device_ts", SDKVersion = "UASDKVersion", RegistrationMethod = "registrar", NewLevel = "newLevel",
        TutorialIdentifier = "tutorialIdentifier", GameId = "game_id";
}
