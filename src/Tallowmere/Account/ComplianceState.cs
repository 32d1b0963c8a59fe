using System.Globalization;

namespace Tallowmere.Account;

/// <summary>What became of a player's request about their data, and when: "delete" closes the game to them.</summary>
public sealed class ComplianceState(string status, DateTime timestamp)
{
    public string Status { get; } = status;

    /// <summary>UTC.</summary>
    public DateTime Timestamp { get; } = timestamp;

    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"[Status:{Status}, Timestamp:{Timestamp:u}]");
}
