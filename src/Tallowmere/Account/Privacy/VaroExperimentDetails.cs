namespace Tallowmere.Account.Privacy;

/// <summary>Maps the variants of the privacy experiment to the player's choice about the sale of their data.</summary>
public static class VaroExperimentDetails
{
    /// <summary>Whether the player has allowed the sale of their data.</summary>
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
