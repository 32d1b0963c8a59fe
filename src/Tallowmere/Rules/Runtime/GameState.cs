namespace Tallowmere.Rules.Runtime;

/// <summary>The state of the level in play; outside of one, an empty state that still knows the counters.</summary>
public partial class GameState : ICounterProvider
{
    static GameState? Game;

    readonly Dictionary<string, int> counters = [];

    public static GameState GetGameState() => Game ??= new();

    public int getCounter(string counterName) => counters.GetValueOrDefault(counterName);

    public void setCounter(string counterName, int newValue) => counters[counterName] = newValue;

    public void incrementCounter(string counterName, int changeValue) => setCounter(counterName, getCounter(counterName) + changeValue);

    public void deleteCounter(string counterName) => counters.Remove(counterName);

    public bool checkCounter(string counterName, string checkType, int checkValue)
    {
        var value = getCounter(counterName);
        return checkType switch
        {
            "==" => value == checkValue,
            "!=" or "<>" => value != checkValue,
            "<" => value < checkValue,
            "<=" => value <= checkValue,
            ">" => value > checkValue,
            ">=" => value >= checkValue,
            _ => false,
        };
    }
}
