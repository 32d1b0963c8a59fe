namespace Quarro.Metrics.Analytics;

/// <summary>
/// Decides whether records that are not critical are sent. Listeners may change the default by setting <see
/// cref="SamplerBaseEventArgs.Tracked"/>.
/// </summary>
public abstract class AnalyticsSamplerBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Whether records that are not critical are sent when no listener decides.</summary>
    public abstract bool DefaultTrackNonCritical { get; set; }

    public abstract event EventHandler<GameLanguageSamplerEventArgs>? GameLanguage;
    public abstract event EventHandler<LevelUpSamplerEventArgs>? LevelUp;
    public abstract event EventHandler<FtueCompletedSamplerEventArgs>? FtueCompleted;
    public abstract event EventHandler<TutorialCompletedSamplerEventArgs>? TutorialCompleted;
    public abstract event EventHandler<CountSamplerEventArgs>? Count;
    public abstract event EventHandler<GameActionSamplerEventArgs>? GameAction;
    public abstract event EventHandler<LocalNotificationSamplerEventArgs>? LocalNotification;
    public abstract event EventHandler<PushNotificationSamplerEventArgs>? PushNotification;
    public abstract event EventHandler<GameEconomyActionSamplerEventArgs>? GameEconomyAction;
    public abstract event EventHandler<TrackFrameTimeSamplerEventArgs>? TrackFrameTime;
    public abstract event EventHandler<RecordedEventSamplerEventArgs>? RecordedEvent;

    protected abstract void Dispose(bool disposing);
}
