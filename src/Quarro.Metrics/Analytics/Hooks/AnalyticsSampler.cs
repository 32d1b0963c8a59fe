/*
 * Answers, before a record is sent, whether it should be sent at all. Each ShouldTrack method
 * passes its event and a question object to Ask, which runs the listeners on the calling thread
 * and returns the Tracked value they leave behind. Without listeners, or after Dispose, the answer
 * is DefaultTrackNonCritical.
 */
using System.Runtime.CompilerServices;
using Quarro.Core.ErrorHandling;

namespace Quarro.Metrics.Analytics;

/// <inheritdoc/>
public sealed class AnalyticsSampler(bool trackNonCritical) : AnalyticsSamplerBase
{
    /// <summary>
    /// Once set, listeners are no longer asked, but the ShouldTrack methods still give an answer.
    /// </summary>
    bool disposed;

    /// <summary>
    /// The constructor only supplies the first value. A later change applies from the next question
    /// on.
    /// </summary>
    public override bool DefaultTrackNonCritical { get; set; } = trackNonCritical;

    public override event EventHandler<GameLanguageSamplerEventArgs>? GameLanguage;
    public override event EventHandler<LevelUpSamplerEventArgs>? LevelUp;
    public override event EventHandler<FtueCompletedSamplerEventArgs>? FtueCompleted;
    public override event EventHandler<TutorialCompletedSamplerEventArgs>? TutorialCompleted;
    public override event EventHandler<CountSamplerEventArgs>? Count;
    public override event EventHandler<GameActionSamplerEventArgs>? GameAction;
    public override event EventHandler<LocalNotificationSamplerEventArgs>? LocalNotification;
    public override event EventHandler<PushNotificationSamplerEventArgs>? PushNotification;
    public override event EventHandler<GameEconomyActionSamplerEventArgs>? GameEconomyAction;
    public override event EventHandler<TrackFrameTimeSamplerEventArgs>? TrackFrameTime;
    public override event EventHandler<RecordedEventSamplerEventArgs>? RecordedEvent;

    /// <summary>
    /// As the event is read twice, a listener that comes or goes in between can leave one argument
    /// null; Ask then falls back to the default.
    /// </summary>
    public bool ShouldTrackGameLanguage() => Ask(GameLanguage, GameLanguage is null ? null : new(DefaultTrackNonCritical));
    public bool ShouldTrackLevelUp() => Ask(LevelUp, LevelUp is null ? null : new(DefaultTrackNonCritical));
    public bool ShouldTrackFtueCompleted() => Ask(FtueCompleted, FtueCompleted is null ? null : new(DefaultTrackNonCritical));
    public bool ShouldTrackTutorialCompleted(string? tutorialName) =>
        Ask(TutorialCompleted, TutorialCompleted is null ? null : new(DefaultTrackNonCritical, tutorialName));
    /// <summary>
    /// The question holds the counter and its parameters but not the counted value, so listeners
    /// cannot decide by amount.
    /// </summary>
    public bool ShouldTrackCount(string? counter, string?[] parameters) => Ask(Count, Count is null ? null : new(DefaultTrackNonCritical, counter, parameters));
    public bool ShouldTrackGameAction(string? gameAction, string?[] parameters) =>
        Ask(GameAction, GameAction is null ? null : new(DefaultTrackNonCritical, gameAction, parameters));
    /// <summary>
    /// Only the template name is passed, so the decision is made per template and not per
    /// notification.
    /// </summary>
    public bool ShouldTrackLocalNotification(string? templateName) =>
        Ask(LocalNotification, LocalNotification is null ? null : new(DefaultTrackNonCritical, templateName));
    public bool ShouldTrackPushNotification() => Ask(PushNotification, PushNotification is null ? null : new(DefaultTrackNonCritical));
    public bool ShouldTrackGameEconomyAction(string? currency, string? categoryAndFeaturePath) =>
        Ask(GameEconomyAction, GameEconomyAction is null ? null : new(DefaultTrackNonCritical, currency, categoryAndFeaturePath));
    public bool ShouldTrackFrameTime(GamePhase gamePhase, string? userData) =>
        Ask(TrackFrameTime, TrackFrameTime is null ? null : new(DefaultTrackNonCritical, gamePhase, userData));
    /// <summary>
    /// The duration is not part of the question, so slow and fast events of one name are treated
    /// alike.
    /// </summary>
    public bool ShouldTrackRecordedEvent(GamePhase gamePhase, string? userData, string? eventName) =>
        Ask(RecordedEvent, RecordedEvent is null ? null : new(DefaultTrackNonCritical, gamePhase, userData, eventName));

    /// <summary>
    /// Leaves the listeners subscribed and the default unchanged.
    /// </summary>
    protected override void Dispose(bool disposing) => disposed = true;

    /// <param name="question">The arguments of the event; null without listeners, so that calls in every frame do not allocate.</param>
    bool Ask<T>(EventHandler<T>? listeners, T? question, [CallerMemberName] string operation = "") where T : SamplerBaseEventArgs
    {
        if (!Preconditions.False(disposed, "AnalyticsSampler was already disposed when calling {0}()", operation) || listeners is null || question is null)
            return DefaultTrackNonCritical;

        // Listeners share one question, so the last one to set Tracked wins. With a default of
        // false, a first listener that sets true and a second that sets nothing, the answer is
        // true. Exceptions are not caught here and reach the caller.
        listeners(this, question);
        return question.Tracked;
    }
}
