using Quarro.Core.QLogger;

namespace Tallowmere.Rules.Runtime;

/// <summary>Where named counters are read and written: "levelScore", "system.totalStars", "day.words_spelled".</summary>
public interface ICounterProvider
{
    void incrementCounter(string counterName, int changeValue);

    void setCounter(string counterName, int newValue);

    /// <summary>Compares the counter with a value by "==", "!=", "&lt;&gt;", "&lt;", "&lt;=", "&gt;" or "&gt;=".</summary>
    bool checkCounter(string counterName, string checkType, int checkValue);

    /// <summary>0 for a counter that was never set.</summary>
    int getCounter(string counterName);

    void deleteCounter(string counterName);

    /// <summary>Whether a counter has come so far. One that cannot be read has not, so that a slip in a level's record costs no more than itself.</summary>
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
