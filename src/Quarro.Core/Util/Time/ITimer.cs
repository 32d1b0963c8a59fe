namespace Quarro.Core.Util;

/// <summary>Runs an action once, after a delay.</summary>
public interface ITimer
{
    void Cancel();

    /// <summary>Starts again from the beginning, with a new delay.</summary>
    void RestartWithTime(TimeSpan newTime);
}
