namespace Quarro.Qdk.Services.Common;

/// <summary>The networks through which a user can be known. Services receive the number; names with the same number mean the same network.</summary>
public enum Snid
{
    Facebook = 1,
    Twitter = 13,
    Quarro = 18,
    Email = 19,
    GooglePlus = 21,
    GooglePlay = 21,
    Google = 21,
    Anonymous = 24,
    WindowsPhone = 33,
    AppleGameCenter = 36,
    GameCenter = 36,
    Steam = 37,
    AmazonGameCircle = 38,
    GoogleGames = 39,
    EmailLogin = 40,
    QuarroLogin = 40,
    QisGameAccount = 47,
    QuarroAccountDraft6 = 47,
    QuarroIdentityService = 47,
    QisUserAccount = 51,
    SignInWithApple = 54,
    Line = 56,
    QuarroMarrowby = 104,
}

/// <summary>
/// The names under which networks are sent and stored. If several names have the same number, the table determines which one is used; it must
/// not change.
/// </summary>
public static class SnidNames
{
    static readonly Dictionary<Snid, string> names = new()
    {
        [Snid.GooglePlay] = nameof(Snid.GooglePlay),
        [Snid.AppleGameCenter] = nameof(Snid.AppleGameCenter),
        [Snid.QuarroLogin] = nameof(Snid.QuarroLogin),
        [Snid.QisGameAccount] = nameof(Snid.QisGameAccount),
    };

    public static string Name(this Snid snid) => names.GetValueOrDefault(snid) ?? snid.ToString();
}
