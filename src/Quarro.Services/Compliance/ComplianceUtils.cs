using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance;

public static class ComplianceUtils
{
    /// <summary>The first part of each URL of the privacy portal; the app id follows.</summary>
    public static string PortalUrl { get; set; } = "https://privacy.quarro.example/portal/#/app/";

    /// <summary>Returns the URL that opens the portal with the player signed in.</summary>
    /// <param name="appId">The game's id at the maker's services.</param>
    /// <param name="path">The page to open; null for the first page.</param>
    public static string PortalUrlAutoLogin(string appId, string playerId, string pin, string? path)
    {
        if (path is not null && !path.StartsWith('/')) path = "/" + path;
        return $"{PortalUrl}{appId}/player/{playerId}{path}?playerPin={pin}";
    }

    /// <inheritdoc cref="PortalUrlAutoLogin(string, string, string, string)"/>
    public static string PortalUrlAutoLogin(int appId, Pid playerId, string pin, string? path) =>
        PortalUrlAutoLogin(FormattableString.Invariant($"{appId}"), playerId.ToString(), pin, path);
}
