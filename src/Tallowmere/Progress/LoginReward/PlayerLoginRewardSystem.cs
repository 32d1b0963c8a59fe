using System.Globalization;
using Newtonsoft.Json;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Progress.Items;
using Tallowmere.Util;

namespace Tallowmere.Progress.LoginReward;

/// <summary>
/// Rewards the player for coming back: one day of the loop after the other is earned by the game's clock, and waits to be
/// collected. Who stays away for two days begins anew.
/// </summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerLoginRewardSystem : PlayerSystem
{
    /// <summary>The largest difference at which the clock still counts as near a remembered claim time.</summary>
    static readonly TimeSpan nearness = TimeSpan.FromDays(2);

    PlayerLoginRewardSettings? settings;

    /// <summary>What <see cref="LastClaimTime"/> was before the clock was set back; zero if it was not.</summary>
    [JsonProperty("claimTimeAhead")] TimeStamp claimTimeAhead;

    /// <summary>The next day to be earned, counted from 0; those before it have been.</summary>
    [JsonProperty("nextEarnedDayIndex")]
    public int NextEarnedIntervalIndex { get; private set; }

    /// <summary>When the loop began. Its first day is earned one interval later.</summary>
    [JsonProperty("originTime")]
    public TimeStamp OriginTime { get; private set; }

    /// <summary>The days of the loop.</summary>
    [JsonProperty("rewards")]
    public List<LoginDayReward>? Rewards { get; private set; }

    /// <summary>What the player has collected last.</summary>
    public ItemArray? LastEarnedLoginRewards { get; private set; }

    public PlayerLoginRewardSettings? Settings =>
        settings ??= ModelDatabase.TryGetModel<PlayerLoginRewardSettings>(Player.Config?.LoginRewardsTableId?.eTID, out var found) ? found : null;

    // ---- Times ----

    /// <summary>Until the next day is earned.</summary>
    public TimeSpan TimeRemaining => Settings is null ? TimeSpan.Zero : Max(LastClaimTime + Interval - AppManager.NowTimeStamp, TimeSpan.Zero);

    /// <summary>When the last day was earned, or the loop began.</summary>
    public TimeStamp LastClaimTime => Settings is null ? TimeStamp.Zero : OriginTime + Interval * NextEarnedIntervalIndex;

    public TimeStamp ExpirationTime => Settings is null ? TimeStamp.Zero : LastClaimTime + Interval * 2;

    public TimeSpan TimeBeforeExpire => Max(ExpirationTime - AppManager.NowTimeStamp, TimeSpan.Zero);

    /// <summary>Whether the player stayed away too long to go on with the loop.</summary>
    public bool IsExpired => TimeBeforeExpire <= TimeSpan.Zero;

    TimeSpan Interval => TimeSpan.FromSeconds(Settings?.IntervalDurationSeconds ?? 0);

    bool IsFullyEarned => NextEarnedIntervalIndex >= (Rewards?.Count ?? 0);

    // ---- Life ----

    protected override void OnPostInitialize(bool firstTime)
    {
        if (Settings is null) return;
        KeepInReach();
        if (Rewards is null || IsExpired) Begin(AppManager.NowTimeStamp - Interval);
        ScheduleLocalNotification();
    }

    public override void Update()
    {
        if (settings is not null) KeepInReach();
    }

    /// <summary>
    /// When the clock was set back, moves the loop back with it, or the next day would wait until its date comes. Once the clock is near the
    /// old time again, that one holds: an empty battery may have reset the clock for a moment.
    /// </summary>
    void KeepInReach()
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
        Player.MarkChanged();
    }

    void Begin(TimeStamp origin)
    {
        (OriginTime, NextEarnedIntervalIndex) = (origin, 0);
        RerollSavedRewards();
    }

    /// <summary>Fills the days of a new loop. What is in their chests is decided now.</summary>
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

    /// <summary>Lets the player collect each day that has been earned by now.</summary>
    public void RefreshRewardsLocalSim()
    {
        if (Settings is null) return;
        if (Rewards is null) RerollSavedRewards();
        while (!IsFullyEarned && TimeRemaining <= TimeSpan.Zero)
        {
            Rewards![NextEarnedIntervalIndex++].CollectStatus = LoginRewardCollectStatus.Collectible;
            Player.MarkChanged();
        }
    }

    public bool GetHasCollectibleRewards() => Rewards?.Exists(static day => day.CollectStatus == LoginRewardCollectStatus.Collectible) == true;

    public ItemArray GetRewardsForIntervalIndex(int index, PlayerLoginRewardSettings? settings = null) => (settings ?? Settings)?.GetIntervalRewards(index) ?? [];

    /// <summary>
    /// Collects the days among the given ones that can be. Not while one has been earned that <see cref="RefreshRewardsLocalSim"/>
    /// has not seen yet.
    /// </summary>
    public bool TryClaimReward(List<LoginDayReward> rewards)
    {
        if (Settings is null || !IsFullyEarned && AppManager.CurrentUnixTimeSec - LastClaimTime.TotalSeconds > Settings.IntervalDurationSeconds) return false;

        var days = rewards.FindAll(static day => day.CollectStatus == LoginRewardCollectStatus.Collectible);
        if (days.Count == 0) return false;

        var earned = new ItemArray();
        foreach (var day in days)
        {
            earned.AddRange(day.Items.Where(static entry => entry is { Item: not null, Amount: > 0 }));   // content may have changed since
            day.CollectStatus = LoginRewardCollectStatus.Collected;
        }
        if (earned.Count > 0) Give(earned);
        if (IsFullyEarned && !GetHasCollectibleRewards()) Begin(AppManager.NowTimeStamp - (Interval - TimeRemaining));   // also after a day that gave nothing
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

    /// <summary>Reminds the player when the next day is earned.</summary>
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
