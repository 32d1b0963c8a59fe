using System.Collections;
using System.Globalization;
using Quarro.Core.QLogger;
using Tallowmere.Progress;
using Tallowmere.Progress.Config;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App;

/// <summary>The game's clock, by which days begin and end, and what a new day brings. Developers can move it.</summary>
public partial class AppManager
{
    const string lastDateKey = "day.lastDate";
    const int NeverRead = -1;   // no frame has this number

    public static readonly DateTime UnixEpoch = DateTime.UnixEpoch;

    static long currentUnixTimeMs;
    static int lastTimeUpdateFrame = NeverRead;

    /// <summary>The same for the whole frame.</summary>
    public static long CurrentUnixTimeMs
    {
        get
        {
            if (Scene.HasCurrent && Scene.Current.Clock.Frame is var frame && frame != lastTimeUpdateFrame)
                (lastTimeUpdateFrame, currentUnixTimeMs) = (frame, DateTimeToUnixTimeStamp(TimeStamp.Now.ToDateTime()) + PlayerState.TimeOffsetInS * 1000);
            return currentUnixTimeMs;
        }
    }

    /// <summary>For a player who comes with a clock of their own, by which their day and their rewards go from the first moment.</summary>
    internal static void ReadClockAnew() => lastTimeUpdateFrame = NeverRead;

    public static long CurrentUnixTimeSec => CurrentUnixTimeMs / 1000;

    public static TimeStamp NowTimeStamp => new(TimeUtils.UnixTimeStampToDateTime(CurrentUnixTimeMs));

    public static long DateTimeToUnixTimeStamp(DateTime time) => TimeUtils.DateTimeToUnixTimeStamp(time);

    // ---- Moving it ----

    public void OffsetTime(int day, int hour, int minute, int second) => SetOffset(PlayerState.TimeOffsetInS + day * 86400 + hour * 3600 + minute * 60 + second);

    public void ResetOffset() => SetOffset(0);

    /// <summary>The clock is saved with the player.</summary>
    void SetOffset(long seconds)
    {
        PlayerState.TimeOffsetInS = seconds;
        if (Context.IsLoaded) Context.ShouldSave = true;
        StartRoutine(CheckDayInNextFrame());
    }

    /// <summary>In this frame the clock may have been read, and shows the old time.</summary>
    IEnumerator CheckDayInNextFrame()
    {
        yield return null;
        CheckDay();
    }

    // ---- Days ----

    /// <summary>When the next day begins.</summary>
    public long GetResetTime()
    {
        var now = TimeUtils.UnixTimeStampToDateTime(CurrentUnixTimeMs);
        var reset = now.AddHours((getPlayer()?.ResetHour ?? 0) - now.Hour).AddMinutes(-now.Minute).AddSeconds(-now.Second);
        return DateTimeToUnixTimeStamp(reset <= now ? reset.AddDays(1) : reset);
    }

    /// <inheritdoc cref="GetResetTime"/>
    public DateTime GetDate() => TimeUtils.UnixTimeStampToDateTime(GetResetTime());

    /// <summary>Whether the player's day is over. It goes along with them from one computer to another.</summary>
    public bool CheckDate()
    {
        Context.Player?.Quests.KeepInReach();
        return Context.Player is { Quests.IsDayOver: true };
    }

    /// <summary>Begins the player's next day, also in the middle of play.</summary>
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

    /// <summary>How many ads may be seen in a day goes by the computer, not by the player.</summary>
    void RenewAds()
    {
        if (Preferences.Current.GetString(lastDateKey) == DateText()) return;
        Preferences.Current.SetString(lastDateKey, DateText());
        AdManager.OnNewDayRefresh();
    }

    string DateText() => GetDate().ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);

    // ---- Tuning ----

    /// <summary>The numbers by which the game is tuned. Without them everybody goes by numbers of their own.</summary>
    public TuningData? TuningData => GetTuningModelData();

    public TuningData? GetTuningModelData()
    {
        if (ModelDatabase.TryGetModel<TuningData>(TuningData.ModelKey, out var found)) return found;
        Log<AppManager>.Error("Tried to retrieve TuningData from ModelDatabase but it was not available - falling back on defaults.");
        return null;
    }
}
