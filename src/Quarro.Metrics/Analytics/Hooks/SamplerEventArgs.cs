/*
 * Lets listeners decide, record by record, whether something is tracked. The raiser passes its
 * initial decision as tracked, and the listeners can overwrite Tracked on the object they receive.
 * The other properties are the data to decide by. They can be set as well, so a listener that
 * changes one also changes what later listeners of the same object see.
 */
namespace Quarro.Metrics.Analytics;

/// <summary>The arguments of the sampler's events.</summary>
public abstract class SamplerBaseEventArgs(bool tracked) : EventArgs
{
    /// <summary>Whether the record is sent. The last listener that sets it decides.</summary>
    public bool Tracked { get; set; } = tracked;
}

public class GameLanguageSamplerEventArgs(bool tracked) : SamplerBaseEventArgs(tracked);

public class LevelUpSamplerEventArgs(bool tracked) : SamplerBaseEventArgs(tracked);

public class FtueCompletedSamplerEventArgs(bool tracked) : SamplerBaseEventArgs(tracked);

public class TutorialCompletedSamplerEventArgs(bool tracked, string? tutorialName) : SamplerBaseEventArgs(tracked)
{
    public string? TutorialName { get; set; } = tutorialName;
}

/// <summary>
/// Holds no count value, so the decision can depend only on the counter and its parameters.
/// </summary>
public class CountSamplerEventArgs(bool tracked, string? counter, string?[] parameters) : SamplerBaseEventArgs(tracked)
{
    public string? Counter { get; set; } = counter;
    /// <summary>
    /// Refers to the array passed in, so changing an element through that array affects its other
    /// users too.
    /// </summary>
    public IEnumerable<string?> Parameters { get; set; } = parameters;
}

public class GameActionSamplerEventArgs(bool tracked, string? gameAction, string?[] parameters) : SamplerBaseEventArgs(tracked)
{
    public string? GameAction { get; set; } = gameAction;
    public IEnumerable<string?> Parameters { get; set; } = parameters;
}

public class LocalNotificationSamplerEventArgs(bool tracked, string? templateName) : SamplerBaseEventArgs(tracked)
{
    public string? TemplateName { get; set; } = templateName;
}

public class PushNotificationSamplerEventArgs(bool tracked) : SamplerBaseEventArgs(tracked);

public class GameEconomyActionSamplerEventArgs(bool tracked, string? currency, string? categoryAndFeaturePath) : SamplerBaseEventArgs(tracked)
{
    public string? Currency { get; set; } = currency;
    public string? CategoryAndFeaturePath { get; set; } = categoryAndFeaturePath;
}

/// <summary>
/// Holds no frame time, so a listener chooses by phase and user data, not by how slow the frame
/// was.
/// </summary>
public class TrackFrameTimeSamplerEventArgs(bool tracked, GamePhase gamePhase, string? userData) : SamplerBaseEventArgs(tracked)
{
    public GamePhase GamePhase { get; set; } = gamePhase;
    public string? UserData { get; set; } = userData;
}

/// <summary>
/// Holds no duration, for the same reason as with frame times.
/// </summary>
public class RecordedEventSamplerEventArgs(bool tracked, GamePhase gamePhase, string? userData, string? eventName) : SamplerBaseEventArgs(tracked)
{
    public GamePhase GamePhase { get; set; } = gamePhase;
    public string? UserData { get; set; } = userData;
    public string? EventName { get; set; } = eventName;
}
