namespace Quarro.Core.Util;

/// <summary>Runs an action once, after a delay.</summary>
public interface ITimer
{
    void Cancel();

    /// <summary>Restarts the timer with a new delay.</summary>
    void RestartWithTime(TimeSpan newTime);
}
