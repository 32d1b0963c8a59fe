using Quarro.Authentication.Facebook;
using Quarro.Authentication.Impl;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Vessel;

namespace Quarro.Authentication;

/// <summary>Ties signing in to the engine.</summary>
public static class VesselAuthentication
{
    /// <summary>The preference that exists while somebody with an address is signed in, even if it cannot be decrypted.</summary>
    public const string SsoTokensKey = SsoTokenStorePreferences.DefaultPreferencesKey + "_" + DesktopSsoTokens.KeySuffix;

    /// <summary>Makes known what others find by name. To be called before the authentication package is built.</summary>
    /// <param name="preferences">Where the sign-ins that games share are kept, encrypted.</param>
    public static void Register(PreferencesBase preferences)
    {
        TypeRegistry.Register<FacebookWrapper>();
        DesktopSsoTokens.Preferences = ProtectedPreferences.Protect(preferences);
        Java.Register(SsoTokenStoreAndroid.StoreClass, typeof(DesktopSsoTokens));
        Java.Register(SsoTokenStoreAndroid.TokenClass, typeof(DesktopSsoTokens.Token));
    }
}
