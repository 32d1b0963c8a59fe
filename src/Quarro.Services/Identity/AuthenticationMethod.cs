namespace Quarro.Qdk.Services.Identity;

/// <summary>The kinds of login. <see cref="IdentityServiceUtils"/> has the names that the service uses for them.</summary>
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

/// <summary>The purpose for which a code is sent by email.</summary>
public enum AuthContext { Create, Recover, SecurityChallenge, ChangeEmail, Verify }

/// <summary>What a verification email contains: a code to type, or a link to follow.</summary>
public enum VerificationMethod { Code, Link }

/// <summary>The kinds of advertising id that are sent with a new account.</summary>
public enum AdvertisementIdentitifer { Idfa, Idfv, AndroidId, GoogleAdvertisingId }
