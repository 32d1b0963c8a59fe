using System.Globalization;
using Tallowmere.Progress;

namespace Survival;

/// <summary>What a player has at one moment. All but the last only grow.</summary>
/// <param name="Sid">How often they have changed.</param>
/// <param name="Held">All items that they have.</param>
public readonly record struct Holdings(long Sid, int Won, int Spent, int Claimed, int Collected, int Held)
{
    public const string WonKey = "survival_won", SpentKey = "survival_spent", ClaimedKey = "survival_claimed", CollectedKey = "survival_collected";

    public static Holdings Of(PlayerState player) => new(player.Sid,
        player.GetCounter(WonKey), player.GetCounter(SpentKey), player.GetCounter(ClaimedKey), player.GetCounter(CollectedKey), Count(player));

    public static int Count(PlayerState player) => player.Inventory.Sum(static item => item.Amount);

    public static Holdings Parse(string text) =>
        Array.ConvertAll(text.Split(", "), static part => long.Parse(part[..part.IndexOf(' ')], CultureInfo.InvariantCulture)) is [var sid, var won, var spent, var claimed, var collected, var held]
            ? new(sid, (int)won, (int)spent, (int)claimed, (int)collected, (int)held) : throw new FormatException(text);

    /// <summary>Whether nothing is missing of what was there at an earlier moment.</summary>
    public bool Follows(Holdings earlier) =>
        Held == Won - Spent && Sid >= earlier.Sid && Won >= earlier.Won && Spent >= earlier.Spent && Claimed >= earlier.Claimed && Collected >= earlier.Collected;

    public override string ToString() => FormattableString.Invariant($"{Sid} changes, {Won} won, {Spent} spent, {Claimed} claimed, {Collected} collected, {Held} held");
}
