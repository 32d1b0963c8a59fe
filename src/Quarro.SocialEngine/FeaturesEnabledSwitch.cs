using System.Reflection;

namespace Quarro.SocialEngine.Core;

/// <summary>
/// Selects the packages that the kit builds. Set the switches before it is built: a package that is switched off later continues to exist, but receives
/// no more events of the application. The switches of packages that only other games have are never read.
/// </summary>
public static class FeaturesEnabledSwitch
{
    public static bool AnalyticsEnabled = true;
    public static bool QTrackEnabled = true;
    public static bool UserAcquisitionEnabled = true;
    public static bool LogEnabled = true;
    public static bool AuthenticationEnabled = true;
    public static bool AuthenticationFacebookEnabled = true;
    public static bool AuthenticationGooglePlayGamesEnabled;
    public static bool AuthenticationAppleGameCenterEnabled;
    public static bool AuthenticationSignInWithAppleEnabled = true;
    public static bool AuthenticationCaptchaEnabled;
    public static bool GraphEnabled;
    public static bool IdentityEnabled = true;
    public static bool ChatEnabled;
    public static bool NameEnabled;
    public static bool ProfileEnabled;
    public static bool ParleyEnabled = true;
    public static bool LoginEnabled;
    public static bool PaymentsEnabled = true;
    public static bool TrackEnabled = true;
    public static bool VesselAdsEnabled;
    public static bool LeaderboardEnabled = true;
    public static bool ConversationEnabled;
    public static bool StorageEnabled = true;
    public static bool GuildsEnabled;
    public static bool MessagingEnabled = true;
    public static bool NotificationsEnabled = true;
    public static bool MediaEnabled;
    public static bool CsReportEnabled;
    public static bool VaroEnabled = true;   // the experiment service
    public static bool ProfanityFilterEnabled;
    public static bool FinderEnabled;
    public static bool ComplianceEnabled = true;
    public static bool QadeEnabled = true;
    public static bool CommonEnabled = true;

    public static void DisableAll()
    {
        foreach (var feature in typeof(FeaturesEnabledSwitch).GetFields(BindingFlags.Public | BindingFlags.Static)) feature.SetValue(null, false);
    }
}
