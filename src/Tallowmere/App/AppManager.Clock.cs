using System.Collections;
using System.Globalization;
using Quarro.Core.QLogger;
using Tallowmere.Progress;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App;

/// <summary>The game's clock, which determines when days begin and end, and what happens on a new day. Developers can offset it.</summary>
public partial class AppManager
{
    const string lastDateKey = "day.lastDate";   // when the day ends for which ads were counted last
    const int NeverRead = -1;   // no frame has this number

    public static readonly DateTime UnixEpoch = DateTime.UnixEpoch;

    static long currentUnixTimeMs;
    static int lastTimeUpdateFrame = NeverRead;

    /// <summary>The game's time in Unix milliseconds, including the developers' offset. It stays the same within a frame.</summary>
    public static long CurrentUnixTimeMs
    {
        get
        {
            if (Scene.HasCurrent && Scene.Current.Clock.Frame is var frame && frame != lastTimeUpdateFrame)
                (lastTimeUpdateFrame, currentUnixTimeMs) = (frame, DateTimeToUnixTimeStamp(TimeStamp.Now.ToDateTime()) + PlayerState.TimeOffsetInS * 1000);
            return currentUnixTimeMs;
        }
    }

    /// <summary>Discards the cached time, so that the clock offset of a player who was just loaded applies at once.</summary>
    internal static void InvalidateCachedTime() => lastTimeUpdateFrame = NeverRead;

    public static long CurrentUnixTimeSec => CurrentUnixTimeMs / 1000;

    public static TimeStamp NowTimeStamp => new(TimeUtils.UnixTimeStampToDateTime(CurrentUnixTimeMs));

    public static long DateTimeToUnixTimeStamp(DateTime time) => TimeUtils.DateTimeToUnixTimeStamp(time);

    // ---- The developers' time offset ----

    public void OffsetTime(int day, int hour, int minute, int second) => SetOffset(PlayerState.TimeOffsetInS + day * 86400 + hour * 3600 + minute * 60 + second);

    public void ResetOffset() => SetOffset(0);

    /// <summary>Sets the clock's offset, which is saved with the player.</summary>
    void SetOffset(long seconds)
    {
        PlayerState.TimeOffsetInS = seconds;
        if (Context.IsLoaded) Context.ShouldSave = true;
        StartRoutine(CheckDayInNextFrame());
    }

    /// <summary>Checks for a new day in the next frame, because the old time may still be cached for this one.</summary>
    IEnumerator CheckDayInNextFrame()
    {
        yield return null;
        CheckDay();
    }

    // ---- Days ----

    /// <summary>When the next day begins, in Unix milliseconds.</summary>
    public long GetResetTime()
    {
        var now = TimeUtils.UnixTimeStampToDateTime(CurrentUnixTimeMs);
        var reset = now.AddHours((getPlayer()?.ResetHour ?? 0) - now.Hour).AddMinutes(-now.Minute).AddSeconds(-now.Second);
        return DateTimeToUnixTimeStamp(reset <= now ? reset.AddDays(1) : reset);
    }

    /// <summary>When the next day begins.</summary>
    public DateTime GetDate() => TimeUtils.UnixTimeStampToDateTime(GetResetTime());

    /// <summary>Whether the player's day is over. The day is saved with the player, so it is the same on all their computers.</summary>
    public bool CheckDate()
    {
        Context.Player?.Quests.CorrectRefreshTime();
        return Context.Player is { Quests.IsDayOver: true };
    }

    /// <summary>Starts the player's next day, also during play: resets the daily counters and replaces the quests.</summary>
    public void NewDay()
    {
        Log<AppManager>.Info("HEY ITS A NEW DAY");
        RenewAds();
        Context.Player?.ResetDayCounters();
        Context.Player?.Quests.UpdateQuests(refresh: true);
    }

    void CheckDay()
    {
        if (CheckDate()) NewDay();
        else RenewAds();   // the player's day may have begun on another computer
    }

    /// <summary>Resets the daily limits of ads. They are counted per computer, not per player.</summary>
    void RenewAds()
    {
        if (Preferences.Current.GetString(lastDateKey) == DateText()) return;
        Preferences.Current.SetString(lastDateKey, DateText());
        AdManager.OnNewDayRefresh();
    }

    string DateText() => GetDate().ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);
}
