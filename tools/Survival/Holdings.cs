using System.Globalization;
using Tallowmere.Progress;

namespace Survival;

/// <summary>The numbers of changes, rewards and items of a player at one moment. Only <paramref name="Held"/> can decrease.</summary>
/// <param name="Sid">The number of changes to the player's state.</param>
/// <param name="Won">The number of items that were ever added.</param>
/// <param name="Spent">The number of items that were ever removed.</param>
/// <param name="Claimed">The number of daily rewards.</param>
/// <param name="Collected">The number of quests whose rewards were collected.</param>
/// <param name="Held">The number of items in the inventory.</param>
public readonly record struct Holdings(long Sid, int Won, int Spent, int Claimed, int Collected, int Held)
{
    public const string WonKey = "survival_won";
    public const string SpentKey = "survival_spent";
    public const string ClaimedKey = "survival_claimed";
    public const string CollectedKey = "survival_collected";

    public static Holdings Of(PlayerState player) => new(player.Sid,
        player.GetCounter(WonKey), player.GetCounter(SpentKey), player.GetCounter(ClaimedKey), player.GetCounter(CollectedKey), Count(player));

    public static int Count(PlayerState player) => player.Inventory.Sum(static item => item.Amount);

    /// <summary>Reads the text that <see cref="ToString"/> has written.</summary>
    public static Holdings Parse(string text) =>
        Array.ConvertAll(text.Split(", "), static part => long.Parse(part[..part.IndexOf(' ')], CultureInfo.InvariantCulture)) is [var sid, var won, var spent, var claimed, var collected, var held]
            ? new(sid, (int)won, (int)spent, (int)claimed, (int)collected, (int)held) : throw new FormatException(text);

    /// <summary>Whether these numbers are possible after earlier ones, which means that nothing was lost.</summary>
    public bool Follows(Holdings earlier) =>
        Held == Won - Spent && Sid >= earlier.Sid && Won >= earlier.Won && Spent >= earlier.Spent && Claimed >= earlier.Claimed && Collected >= earlier.Collected;

    public override string ToString() => FormattableString.Invariant($"{Sid} changes, {Won} won, {Spent} spent, {Claimed} claimed, {Collected} collected, {Held} held");
}
