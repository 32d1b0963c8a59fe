using Quarro.Authentication.Facebook;
using Quarro.Authentication.Impl;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Vessel;

namespace Quarro.Authentication;

/// <summary>Connects the authentication package to the engine.</summary>
public static class VesselAuthentication
{
    /// <summary>The key of a preference that exists while a user account is signed in, even if its value cannot be decrypted.</summary>
    public const string SsoTokensKey = SsoTokenStorePreferences.DefaultPreferencesKey + "_" + DesktopSsoTokens.KeySuffix;

    /// <summary>Registers the types that the package creates by name. Call it before the authentication package is created.</summary>
    /// <param name="preferences">Stores the logins that games share, encrypted.</param>
    public static void Register(PreferencesBase preferences)
    {
        TypeRegistry.Register<FacebookWrapper>();
        DesktopSsoTokens.Preferences = ProtectedPreferences.Protect(preferences);
        Java.Register(SsoTokenStoreAndroid.StoreClass, typeof(DesktopSsoTokens));
        Java.Register(SsoTokenStoreAndroid.TokenClass, typeof(DesktopSsoTokens.Token));
    }
}
