using Tallowmere.App;

namespace Tallowmere.Ads;

/// <summary>Decides when an ad is shown, and what it is worth.</summary>
public abstract class AdManager : BaseManager
{
    /// <summary>Told when an ad ends that a player watched for a reward.</summary>
    public abstract event Action<RewardedAdContext>? RewardedAdComplete;

    /// <summary>So many levels lie between two ads.</summary>
    public abstract void OnLevelAttempted();

    /// <summary>The daily caps begin again.</summary>
    public abstract void OnNewDayRefresh();

    /// <summary>An ad for which the player gets something.</summary>
    public sealed class RewardedAdContext
    {
        /// <summary>What it is watched for.</summary>
        public string? Name { get; init; }

        /// <summary>Whether it was watched to its end.</summary>
        public bool IsSuccessful { get; set; }

        /// <summary>What whoever asked for it wants to have back.</summary>
        public object? Data { get; init; }
    }
}
