using System.Globalization;
using Newtonsoft.Json;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Progress.Items;
using Tallowmere.Util;

namespace Tallowmere.Progress.LoginReward;

/// <summary>
/// The player's daily rewards, which form a loop of several days. Each day that passes on the game's clock earns the next reward, which then waits to
/// be collected. If the player stays away for two days, the loop starts again.
/// </summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerLoginRewardSystem : PlayerSystem
{
    /// <summary>The clock counts as close to a remembered time if they differ by at most this much.</summary>
    static readonly TimeSpan nearness = TimeSpan.FromDays(2);

    PlayerLoginRewardSettings? settings;

    /// <summary>The <see cref="LastClaimTime"/> before the clock was set back; zero if it was not.</summary>
    [JsonProperty("claimTimeAhead")] TimeStamp claimTimeAhead;

    /// <summary>The index of the next day to be earned, from 0.</summary>
    [JsonProperty("nextEarnedDayIndex")]
    public int NextEarnedIntervalIndex { get; private set; }

    /// <summary>When the loop began. The first day is earned one interval later.</summary>
    [JsonProperty("originTime")]
    public TimeStamp OriginTime { get; private set; }

    /// <summary>The days of the loop.</summary>
    [JsonProperty("rewards")]
    public List<LoginDayReward>? Rewards { get; private set; }

    /// <summary>The items that the player collected last; null if there are none since the start of the game.</summary>
    public ItemArray? LastEarnedLoginRewards { get; private set; }

    public PlayerLoginRewardSettings? Settings =>
        settings ??= ModelDatabase.TryGetModel<PlayerLoginRewardSettings>(Player.Config?.LoginRewardsTableId?.eTID, out var found) ? found : null;

    // ---- Times ----

    /// <summary>The time until the next day is earned, at least zero.</summary>
    public TimeSpan TimeRemaining => Settings is null ? TimeSpan.Zero : Max(LastClaimTime + Interval - AppManager.NowTimeStamp, TimeSpan.Zero);

    /// <summary>When the latest day was earned; before the first one, when the loop began.</summary>
    public TimeStamp LastClaimTime => Settings is null ? TimeStamp.Zero : OriginTime + Interval * NextEarnedIntervalIndex;

    public TimeStamp ExpirationTime => Settings is null ? TimeStamp.Zero : LastClaimTime + Interval * 2;

    public TimeSpan TimeBeforeExpire => Max(ExpirationTime - AppManager.NowTimeStamp, TimeSpan.Zero);

    /// <summary>Whether the player stayed away so long that the loop must start again.</summary>
    public bool IsExpired => TimeBeforeExpire <= TimeSpan.Zero;

    TimeSpan Interval => TimeSpan.FromSeconds(Settings?.IntervalDurationSeconds ?? 0);

    bool IsFullyEarned => NextEarnedIntervalIndex >= (Rewards?.Count ?? 0);

    // ---- Lifecycle ----

    protected override void OnPostInitialize(bool firstTime)
    {
        if (Settings is null) return;
        CorrectClaimTime();
        if (Rewards is null || IsExpired) Begin(AppManager.NowTimeStamp - Interval);
        ScheduleLocalNotification();
    }

    public override void Update()
    {
        if (settings is not null) CorrectClaimTime();
    }

    /// <summary>
    /// Moves the times of the loop back if the clock was set back, because the next day would otherwise not be earned before the old date. Restores
    /// them if the clock then returns close to the old time: an empty battery may have reset it for a moment.
    /// </summary>
    void CorrectClaimTime()
    {
        var (now, last) = (AppManager.NowTimeStamp, LastClaimTime);
        var next = last;
        if (last > now)
        {
            if (claimTimeAhead == TimeStamp.Zero || last - now > nearness) claimTimeAhead = last;
            next = now;
        }
        else if (claimTimeAhead != TimeStamp.Zero && claimTimeAhead <= now && now - claimTimeAhead <= nearness) (next, claimTimeAhead) = (claimTimeAhead, TimeStamp.Zero);
        if (next == last) return;
        OriginTime += next - last;
        Player.MarkRenewed();
    }

    void Begin(TimeStamp origin)
    {
        (OriginTime, NextEarnedIntervalIndex) = (origin, 0);
        RerollSavedRewards();
    }

    /// <summary>Creates the days of a new loop, and draws the contents of their chests.</summary>
    public void RerollSavedRewards()
    {
        Rewards = [];
        for (var day = 0; day < Settings?.LoginRewardLoop.Count; day++)
        {
            var items = new ItemArray();
            foreach (var entry in Settings.GetIntervalRewards(day))
            {
                if (entry.Item is ChestItem) items.AddRange(PlayerInventorySystem.RollChestRewards((ItemAmount<ChestItem>)entry));
                else items.Add(entry);
            }
            Rewards.Add(new() { Items = items });
        }
    }

    // ---- Earning and collecting ----

    /// <summary>Marks all days that have been earned by now as collectible.</summary>
    public void RefreshRewardsLocalSim()
    {
        if (Settings is null) return;
        if (Rewards is null) RerollSavedRewards();
        while (!IsFullyEarned && TimeRemaining <= TimeSpan.Zero)
        {
            Rewards![NextEarnedIntervalIndex++].CollectStatus = LoginRewardCollectStatus.Collectible;
            Player.MarkRenewed();
        }
    }

    public bool GetHasCollectibleRewards() => Rewards?.Exists(static day => day.CollectStatus == LoginRewardCollectStatus.Collectible) == true;

    public ItemArray GetRewardsForIntervalIndex(int index, PlayerLoginRewardSettings? settings = null) => (settings ?? Settings)?.GetIntervalRewards(index) ?? [];

    /// <summary>
    /// Collects the days among the given ones that are collectible. Returns false if that gave no items. Also returns
    /// false if a day has been earned that <see cref="RefreshRewardsLocalSim"/> has not marked yet.
    /// </summary>
    public bool TryClaimReward(List<LoginDayReward> rewards)
    {
        if (Settings is null || !IsFullyEarned && AppManager.CurrentUnixTimeSec - LastClaimTime.TotalSeconds > Settings.IntervalDurationSeconds) return false;

        var days = rewards.FindAll(static day => day.CollectStatus == LoginRewardCollectStatus.Collectible);
        if (days.Count == 0) return false;

        var earned = new ItemArray();
        foreach (var day in days)
        {
            earned.AddRange(day.Items.Where(static entry => entry is { Item: not null, Amount: > 0 }));   // the current content may lack an item
            day.CollectStatus = LoginRewardCollectStatus.Collected;
        }
        if (earned.Count > 0) Give(earned);
        if (IsFullyEarned && !GetHasCollectibleRewards()) Begin(AppManager.NowTimeStamp - (Interval - TimeRemaining));   // also after a day without items
        ScheduleLocalNotification();
        Player.MarkChanged();
        return earned.Count > 0;
    }

    void Give(ItemArray earned)
    {
        var number = (NextEarnedIntervalIndex + 1).ToString(CultureInfo.InvariantCulture);
        LastEarnedLoginRewards = earned;
        Player.Inventory.AddItems(earned, "dailyReward", "", number);
        foreach (var entry in earned) AppManager.data.countCall(StatsCommon.DailyRewards, "daily_rewards_collected", entry.Amount, entry.ToString(), number);
    }

    /// <summary>Schedules a notification for the time at which the next day is earned.</summary>
    public void ScheduleLocalNotification()
    {
        if (IsFullyEarned) return;

        var remaining = TimeRemaining;
        Log<PlayerLoginRewardSystem>.Info("Trying to schedule login reward notif with {0} seconds remaining", remaining.TotalSeconds);
        if (remaining <= TimeSpan.Zero) return;
        var texts = AppManager.singleton.LocalizationManager;
        AppManager.singleton.NotificationManager.ScheduleNotification(new()
        {
            Title = texts.Localize("login_reward_notif_title"),
            Text = texts.Localize("login_reward_notif_text"),
            DateTime = (TimeStamp.Clock.GetLocalNow().DateTime + remaining).ToString(CultureInfo.InvariantCulture),
            UniqueCategory = "loginReward",
        });
    }

    static TimeSpan Max(TimeSpan a, TimeSpan b) => a > b ? a : b;
}
