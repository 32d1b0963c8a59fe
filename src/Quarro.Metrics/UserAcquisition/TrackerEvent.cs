namespace Quarro.Metrics.UserAcquisition;

/// <summary>The moments that matter to those who bring players here. Their names are sent. Those above 0 every game has to know.</summary>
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

/// <summary>Where a player has registered, for games that know no networks.</summary>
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

/// <summary>What the facts that go with an event are called.</summary>
public static class TrackerParameterKeys
{
    public const string
        QID = "QID", AppLoadId = "AppLoadID", EventName = "event_name", TransactionId = "transaction_id", AdjustDeviceTrackingEventName = "adjust_device_tracking",
        ClientDeviceTs = "client_device_ts", SDKVersion = "UASDKVersion", RegistrationMethod = "registrar", NewLevel = "newLevel",
        TutorialIdentifier = "tutorialIdentifier", GameId = "game_id";
}
