using System.Globalization;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Tallowmere.App.Kit;

namespace Tallowmere.Account.Privacy;

/// <summary>The state of a player's request about their data, and its date. With "delete", the player can no longer play.</summary>
public sealed class ComplianceState(string status, DateTime timestamp)
{
    const string statusKey = "gdpr_request_status.status", dateKey = "gdpr_request_status.stat_date";

    public string Status { get; } = status;

    /// <summary>When the state changed, in UTC.</summary>
    public DateTime Timestamp { get; } = timestamp;

    /// <summary>The player whose request it is. Null if the state was read from their saved game.</summary>
    public Pid? Player { get; init; }

    /// <summary>Requests the state from the maker's services; null if the player has made no request.</summary>
    /// <exception cref="InvalidOperationException">No player is signed in, or the request fails.</exception>
    public static async Task<ComplianceState?> Get(ServiceClientBase serviceClient)
    {
        if (!serviceClient.HasUserAuth) throw new InvalidOperationException("ComplianceState.Get called without userAuth");

        var player = serviceClient.Session?.PlayerId;   // before the request, because the services may end the session of a deleted player with its answer
        var answer = await UserAttributes.Get(serviceClient, statusKey, dateKey);
        if (!answer.IsSuccessful) throw new InvalidOperationException($"ComplianceState.Get failed to get results: {answer.ErrorValue}");

        var known = answer.SuccessValue;
        return CollectionsUtil.GetString(known, statusKey, null) is { Length: > 0 } status
            && long.TryParse(CollectionsUtil.GetString(known, dateKey, null), NumberStyles.Integer, CultureInfo.InvariantCulture, out var date)
            ? new(status, TimeUtil.MillisecondsTimestampToDateTime(date)) { Player = player } : null;
    }

    public override string ToString() => FormattableString.Invariant($"[Status:{Status}, Timestamp:{Timestamp:u}]");
}
