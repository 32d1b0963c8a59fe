namespace Quarro.Qdk.Services.Identity;

/// <summary>The kinds of login. Their names on the wire are in <see cref="IdentityServiceUtils"/>.</summary>
public enum AuthenticationMethod
{
    QuarroSso = 0,
    QuarroEmailUnverified = 1,
    QuarroEmailAuthCode = 2,
    QuarroEmailPassword = 3,
    QuarroPhone = 4,
    Facebook = 5,
    AppleGameCenter = 6,
    GooglePlayGames = 7,
    LegacyAnon = 8,
    SignInWithApple = 9,
}

/// <summary>How a player can answer a security challenge.</summary>
public enum SecurityLoginType { QuarroEmailAuth, QuarroEmailPassword, Facebook, Captcha }

/// <summary>What a mailed code is wanted for.</summary>
public enum AuthContext { Create, Recover, SecurityChallenge, ChangeEmail, Verify }

/// <summary>What a mail holds: a code to type, or a link to follow.</summary>
public enum VerificationMethod { Code, Link }

/// <summary>The kinds of advertising id that go with a new account.</summary>
public enum AdvertisementIdentitifer { Idfa, Idfv, AndroidId, GoogleAdvertisingId }
