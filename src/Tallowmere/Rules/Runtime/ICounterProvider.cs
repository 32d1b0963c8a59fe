using Quarro.Core.QLogger;

namespace Tallowmere.Rules.Runtime;

/// <summary>Reads and writes named counters, such as "levelScore", "system.totalStars" or "day.words_spelled".</summary>
public interface ICounterProvider
{
    void incrementCounter(string counterName, int changeValue);

    void setCounter(string counterName, int newValue);

    /// <summary>Compares the counter with a value by "==", "!=", "&lt;&gt;", "&lt;", "&lt;=", "&gt;" or "&gt;=".</summary>
    bool checkCounter(string counterName, string checkType, int checkValue);

    /// <summary>Returns the value of a counter, or 0 if it was never set.</summary>
    int getCounter(string counterName);

    void deleteCounter(string counterName);

    /// <summary>
    /// Whether a counter has reached a threshold. If the counter cannot be read, logs an error and returns false, so that
    /// one wrong name in a level's record does no further harm.
    /// </summary>
    bool HasReached(string counterName, int threshold)
    {
        try { return getCounter(counterName) >= threshold; }
        catch (Exception failure)
        {
            Log<ICounterProvider>.Error($"The counter '{counterName}' cannot be read", failure);
            return false;
        }
    }
}
