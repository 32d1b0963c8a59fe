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
}
