using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance;

public static class ComplianceUtils
{
    /// <summary>What the address of the privacy portal begins with; the app id follows.</summary>
    public static string PortalUrl { get; set; } = "https://privacy.quarro.example/portal/#/app/";

    /// <summary>The address at which the portal signs a player in at once.</summary>
    /// <param name="appId">The game's id at the maker's services.</param>
    /// <param name="playerId">The player.</param>
    /// <param name="pin">The player's PIN.</param>
    /// <param name="path">The page to open; null for the first.</param>
    public static string PortalUrlAutoLogin(string appId, string playerId, string pin, string? path)
    {
        if (path is not null && !path.StartsWith('/')) path = "/" + path;
        return $"{PortalUrl}{appId}/player/{playerId}{path}?playerPin={pin}";
    }

    /// <inheritdoc cref="PortalUrlAutoLogin(string, string, string, string)"/>
    public static string PortalUrlAutoLogin(int appId, Pid playerId, string pin, string? path) =>
        PortalUrlAutoLogin(FormattableString.Invariant($"{appId}"), playerId.ToString(), pin, path);
}
