namespace Tallowmere.Account.Privacy;

/// <summary>What the variants of the privacy experiment mean.</summary>
public static class VaroExperimentDetails
{
    /// <summary>Whether players have allowed that their data is sold.</summary>
    public enum PlayerCCPAStatus { OptedIn, OptedOut, None }

    public static readonly IReadOnlyDictionary<string, PlayerCCPAStatus> CCPALabels = new Dictionary<string, PlayerCCPAStatus>
    {
        ["OptedIn"] = PlayerCCPAStatus.OptedIn,
        ["InCaNoStatus"] = PlayerCCPAStatus.OptedIn,
        ["OptedOut"] = PlayerCCPAStatus.OptedOut,
        ["control"] = PlayerCCPAStatus.None,
        ["holdout"] = PlayerCCPAStatus.None,
    };
}
