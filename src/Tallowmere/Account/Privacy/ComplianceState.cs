using System.Globalization;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Tallowmere.App.Kit;

namespace Tallowmere.Account.Privacy;

/// <summary>What became of a player's request about their data, and when: "delete" closes the game to them.</summary>
public sealed class ComplianceState(string status, DateTime timestamp)
{
    const string statusKey = "gdpr_request_status.status", dateKey = "gdpr_request_status.stat_date";

    public string Status { get; } = status;

    /// <summary>UTC.</summary>
    public DateTime Timestamp { get; } = timestamp;

    /// <summary>Asks the maker; null for a player without a request.</summary>
    /// <exception cref="InvalidOperationException">Nobody is signed in, or the maker does not answer.</exception>
    public static async Task<ComplianceState?> Get(ServiceClientBase serviceClient)
    {
        if (!serviceClient.HasUserAuth) throw new InvalidOperationException("ComplianceState.Get called without userAuth");

        var answer = await UserAttributes.Get(serviceClient, statusKey, dateKey);
        if (!answer.IsSuccessful) throw new InvalidOperationException($"ComplianceState.Get failed to get results: {answer.ErrorValue}");

        var known = answer.SuccessValue;
        return CollectionsUtil.GetString(known, statusKey, null) is { Length: > 0 } status
            && long.TryParse(CollectionsUtil.GetString(known, dateKey, null), NumberStyles.Integer, CultureInfo.InvariantCulture, out var date)
            ? new(status, TimeUtil.MillisecondsTimestampToDateTime(date)) : null;
    }

    public override string ToString() => FormattableString.Invariant($"[Status:{Status}, Timestamp:{Timestamp:u}]");
}
